#include "libraries/firmware.h"

#include <gtest/gtest.h>

namespace {

constexpr int ticks = 3; ///< the time of all blocks

/// What two blocks answer from scan to scan: one whose time is a constant and one whose time is a
/// variable. In `input` each character is a scan: the input is off for "0" and "o", on for "1" and
/// "i", and the clock ticks for the digits.
std::string outputOf(const QString &operation, const std::string &input) {
    const bool isLong = operation == u"NL";
    const QString kinds = isLong ? u"WTWB"_s : u"FTFB"_s, clock = u"1,CLOCK_"_s;
    const QString time = isLong ? u"W2"_s : u"F2"_s;
    Firmware firmware;
    firmware.add(operation + u'B' + (isLong ? u"DTWB"_s : u"KTFB"_s),
                 {u"B1"_s, QString::number(ticks), clock, isLong ? u"W4"_s : u"F4"_s, u"B5"_s});
    firmware.add(operation + u'B' + kinds,
                 {u"B1"_s, time, clock, isLong ? u"W6"_s : u"F6"_s, u"B6"_s});
    RunningFirmware running(firmware);
    running.set(time, ticks);
    std::string output;
    for (const char scan : input) {
        running.set(u"B1"_s, scan == '1' || scan == 'i');
        running.scan(scan == '0' || scan == '1');
        EXPECT_EQ(running[u"B5"_s], running[u"B6"_s]);
        output += running[u"B5"_s] ? '1' : '0';
    }
    return output;
}

} // namespace

TEST(Timing, CountsTicks) {
    const struct {
        QString operation;
        std::string input, output;
    } timers[] = {
        {u"ND"_s, "0111110110111i1", "000111000000111"},
        {u"ND"_s, "0iii1i1i1i0", "00000000110"},
        {u"NL"_s, "0111110110111i1", "000111000000111"},
        {u"FD"_s, "0100010100000", "0111011111000"},
        {u"FD"_s, "1ooo0000", "11111100"},
        {u"PL"_s, "01111111011111", "00010010000100"},
        {u"NR"_s, "0111110101000110", "0111000111000111"},
        {u"SD"_s, "1000001000001", "0001110001110"},
    };
    for (const auto &timer : timers)
        EXPECT_EQ(outputOf(timer.operation, timer.input), timer.output)
            << timer.operation << ' ' << timer.input;
}

TEST(Timing, TakesATimeThatIsWorkedOut) {
    const struct {
        QString time;
        int clock = 1; ///< the block shows the first one
    } times[] = {
        {u"(MITAD)"_s},    {u"{{:(SEIS):} / !2}"_s},     {u"{{:(SEIS):} - !3}"_s},
        {u"(PAUSA)"_s, 2}, {u"{{:(PAUSA):} / !1}"_s, 2},
    };
    const QStringList constants{u"SEIS=6"_s, u"MITAD=6 / 2"_s, u"PAUSA=3....[SEGUNDO] / 2"_s};
    for (const auto &[time, clock] : times) {
        SCOPED_TRACE(time);
        Firmware firmware;
        for (int i = 0; i < constants.size(); ++i) {
            firmware.sistema.Interfaz(i, row::constants, constants[i].section(u'=', 0, 0));
            firmware.sistema.Interfaz(i, row::constants + 1, constants[i].section(u'=', 1));
        }
        firmware.add(u"NDBKTFB"_s, {u"B1"_s, time, u"1,CLOCK_"_s, u"F4"_s, u"B5"_s});
        ASSERT_EQ(firmware.failure(), std::nullopt);
        RunningFirmware running(firmware);
        running.set(u"B1"_s, 1);
        for (int tick = 1; tick <= ticks; ++tick) {
            EXPECT_EQ(running[u"B5"_s], 0);
            running.chip.write(u"CLOCK_"_s, {1 << clock});
            running.chip.runTo(u"FIN_"_s);
        }
        EXPECT_EQ(running[u"B5"_s], 1);
    }
}

TEST(Timing, OscillatesWithTheWidthThatAVariableHolds) {
    Firmware firmware;
    firmware.add(u"OSFKTFB"_s, {u"F1"_s, u"5"_s, u"1,CLOCK_"_s, u"F4"_s, u"B5"_s});
    RunningFirmware running(firmware);
    running.set(u"F1"_s, 2);
    std::string output;
    for (int scan = 0; scan < 11; ++scan) {
        running.scan(true);
        output += running[u"B5"_s] ? '1' : '0';
    }
    EXPECT_EQ(output, "10001100011");
}

TEST(Timing, CountersEnableEachOther) {
    Firmware firmware;
    firmware.add(u"RTBFKB"_s, {u"B1"_s, u"F1"_s, u"3"_s, u"B2"_s});
    firmware.add(u"RTBFKB"_s, {u"B2"_s, u"F2"_s, u"2"_s, u"B3"_s});
    RunningFirmware running(firmware);
    std::string output;
    for (int scan = 0; scan < 16; ++scan) {
        running.set(u"B1"_s, scan % 2 == 0);
        running.scan();
        output += running[u"B3"_s] ? '1' : '0';
    }
    EXPECT_EQ(output, "0000000000100000");
    EXPECT_EQ(running[u"F1"_s], 2);
}
