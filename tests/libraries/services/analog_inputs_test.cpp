#include "build/resources/converter_channel.h"
#include "libraries/services/service_program.h"

namespace {

struct Points {
    int measuredHigh, measuredLow, presentedHigh, presentedLow;

    double at(double reading) const {
        return presentedLow
               + (reading - measuredLow) * (presentedHigh - presentedLow)
                     / (measuredHigh - measuredLow);
    }
    QByteArray bytes() const {
        QByteArray words;
        for (const int value : {measuredHigh, measuredLow, presentedHigh, presentedLow})
            words.append(char(value >> 8)).append(char(value));
        return words;
    }
};

Settings analogInput(int number, const QString &variable, int format = 0, int integrations = 1,
                     const Points &points = {255, 0, 255, 0}, const QString &field = {}) {
    const ConverterChannel channel{variable,
                                   field,
                                   decimal(integrations),
                                   decimal(format),
                                   decimal(points.measuredHigh),
                                   decimal(points.measuredLow),
                                   decimal(points.presentedHigh),
                                   decimal(points.presentedLow)};
    Settings settings;
    channel.write(number, [&](int entry, int column, const QString &text) {
        settings.append({{entry, row::converter + column}, text});
    });
    return settings;
}

Settings convertedIn(int groupRow) {
    return {{{group::converter, groupRow}, u"1"_s}};
}

void setReading(TestChip &chip, int channel, int reading) {
    chip.pin(u"B%1"_s.arg(channel)).setVolts(5.0 * reading / 255);
}

} // namespace

TEST(AnalogInputs, FollowTheirLineUpToTheLimitsOfTheirFormat) {
    const struct {
        int format, integrations;
        Points points;
    } cases[] = {{0, 1, {255, 0, 255, 0}},         {0, 1, {200, 50, 100, 10}},
                 {0, 3, {130, 120, 0, 255}},       {1, 1, {255, 0, 127, -127}},
                 {1, 2, {150, 100, -40, 85}},      {2, 8, {255, 0, 2457, 0}},
                 {2, 1, {255, 0, 65535, 0}},       {2, 127, {101, 100, 65535, 1}},
                 {3, 5, {204, 51, -32767, 32767}}, {3, 1, {129, 127, 1000, -1000}}};
    for (const auto &[code, integrations, points] : cases) {
        ServiceProgram program(convertedIn(row::fastGroup)
                               + analogInput(2, u"VALOR"_s, code, integrations, points)
                               + Settings{{cell::sampler, u"9 RETARDO BUS=>80"_s}});
        program.variable(u"VALOR"_s, 2);
        program.variable(u"VECINA"_s);
        TestChip chip = program.chip();
        const ConverterFormat format = *ConverterFormat::of(decimal(code));
        for (int reading = 0; reading < 256; ++reading) {
            setReading(chip, 2, reading);
            chip.runTo(u"LAZO_"_s, 1s, 2 * integrations + 1);
            int value = format.isWord() ? chip.word(u"DAT00_"_s) : chip.byte(u"DAT00_"_s);
            if (format.isSigned())
                value = format.isWord() ? qint16(value) : qint8(value);
            ASSERT_NEAR(value,
                        std::clamp<double>(points.at(reading), format.lowest, format.highest),
                        0.5 + 1e-9)
                << "format " << code << ", " << integrations << " times " << reading;
        }
        EXPECT_EQ(chip.bytes(chip.address(u"DAT00_"_s) + 1 + format.isWord(), 1), QByteArray(1, 0));
    }
}

TEST(AnalogInputs, ScaleTheSumAndNotItsMean) {
    ServiceProgram program(convertedIn(row::fastGroup)
                           + analogInput(0, u"VALOR"_s, 2, 4, {255, 0, 1020, 0}));
    program.variable(u"VALOR"_s, 2);
    TestChip chip = program.chip();
    for (int turn = 0; turn < 12; ++turn) {
        setReading(chip, 0, turn % 4 == 0 ? 101 : 100);
        passTurn(chip);
    }
    EXPECT_EQ(chip.word(u"DAT00_"_s), 401);
}

TEST(AnalogInputs, DoNotMixAndAreThereInTheFirstTurn) {
    const struct {
        int groupRow, integrations, bus;
        bool hasRoutine;
    } cases[] = {{row::fastGroup, 1, 500'000, false},
                 {row::normalGroup, 4, 4'194'304, false},
                 {row::slowGroup, 1, 8'000'000, false},
                 {row::fastGroup, 2, 2'457'600, true}};
    for (const auto &[groupRow, integrations, bus, hasRoutine] : cases) {
        ServiceProgram program(convertedIn(groupRow) + clockOf(bus) + analogInput(0, u"UNA"_s)
                               + analogInput(3, u"OTRA"_s, 0, integrations)
                               + analogInput(7, u"LISTA"_s)
                               + Settings{{{group::frequency, row::slowGroup}, u"20"_s},
                                          {timerCell(timer::prescaler, 1), u"2"_s},
                                          {{0, row::ramVectors}, u"RELLENO"_s},
                                          {{0, row::ramVectors + 1}, u"200"_s},
                                          {{1, row::ramVectors}, u"LISTA"_s},
                                          {{1, row::ramVectors + 1}, u"2"_s}});
        for (const QString &name : {u"UNA"_s, u"OTRA"_s, u"VECES"_s})
            program.variable(name);
        if (hasRoutine) {
            program.set(routineOn(16));
            program.add(segment::routines, {increment(u"VECES"_s)});
        }
        TestChip chip = program.chip();
        const auto values = [&] {
            return QList{chip.byte(u"DAT00_"_s), chip.byte(u"DAT01_"_s), chip.byte(u"BUF01_"_s)};
        };
        const auto apply = [&](const QList<int> &readings) {
            for (int i = 0; i < 3; ++i)
                setReading(chip, QList{0, 3, 7}[i], readings[i]);
            return readings;
        };
        const QList<int> first = apply({10, 128, 250});
        chip.runTo(u"LAZO_"_s);
        EXPECT_EQ(values(), first) << bus;
        const QList<int> second = apply({255, 0, 77});
        chip.run(groupRow == row::fastGroup ? 100ms : 400ms);
        EXPECT_EQ(values(), second) << bus;
        EXPECT_NEAR(chip.byte(u"DAT02_"_s), hasRoutine ? 100 : 0, 1);
    }
}

TEST(AnalogInputs, TakeTheirPointsFromTheFlashWhenThereAreAny) {
    const Points own{255, 0, 1000, 0}, calibrated{200, 100, 5000, 3000};
    ServiceProgram program(convertedIn(row::fastGroup) + flashService
                           + arrayOf(u"PUNTOS"_s, u"8:"_s)
                           + analogInput(1, u"VALOR"_s, 2, 1, own, u"PUNTOS"_s));
    program.variable(u"VALOR"_s, 2);
    program.variable(u"NUEVOS"_s, 8);
    program.set({{{0, row::flags}, program.variable(u"BANDERAS"_s)},
                 {{1, row::flags}, u"CALIBRAR"_s},
                 {{2, row::flags}, u"DE_FABRICA"_s},
                 {cell::scalingFlag, u"DE_FABRICA"_s}});
    program.add(segment::fastTask(0),
                {flashBlock(u"CALIBRAR"_s, u"F NUEVOS"_s, u"K 8"_s, u"M PUNTOS"_s),
                 copyBit(u"[BITTMPA]"_s, u"CALIBRAR"_s)});
    TestChip chip = program.chip();
    setReading(chip, 1, 153);
    chip.run(100ms);
    EXPECT_EQ(chip.word(u"DAT00_"_s), 600);

    const auto valuesAfterWriting = [&](const Points &points) {
        chip.runTo(u"LAZO_"_s);
        chip.write(u"DAT01_"_s, points.bytes());
        chip.write(u"DAT02_"_s, {1});
        QSet<int> values;
        for (int turn = 0; turn < 100; ++turn) {
            passTurn(chip);
            values += chip.word(u"DAT00_"_s);
        }
        return values;
    };
    EXPECT_EQ(valuesAfterWriting(calibrated), QSet({600, 4060})) << "never from half a field";
    chip.write(u"DAT02_"_s, {2});
    chip.run(5ms);
    EXPECT_EQ(chip.word(u"DAT00_"_s), 600);
    for (const Points &unusable : {Points{100, 100, 1, 2}, Points{256, 0, 1, 2}}) {
        valuesAfterWriting(unusable);
        EXPECT_EQ(chip.word(u"DAT00_"_s), 600);
    }
}
