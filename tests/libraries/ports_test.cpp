#include "libraries/chip_program.h"
#include "model/program/segments.h"

#include <gmock/gmock.h>

namespace {

/// A scan group: its row, the ending of the names of its inputs, where its turn begins and where
/// its blocks are.
struct Group {
    int row;
    QString ending, begin;
    int segment;
};
const Group groups[] = {
    {row::fastGroup, u"_R"_s, u"LAZO_"_s, segment::fastTask(0)},
    {row::normalGroup, u"_N"_s, u"CICLON_"_s, segment::normalTasks},
    {row::slowGroup, u"_L"_s, u"CICLOL_"_s, segment::slowTasks},
};

constexpr int firstOfB = 8; ///< among the pins

} // namespace

TEST(Ports, ShowLevelsAndEdgesForOneTurn) {
    for (const Group &scan : groups) {
        ChipProgram program;
        program.set({{{group::frequency, row::slowGroup}, u"20"_s},
                     {{group::inputPorts, scan.row}, u"A"_s},
                     {{group::outputPorts, scan.row}, u"B"_s},
                     {{2, row::inputLevels}, u"BOTON"_s},
                     {{2, row::inputRises}, u"PULSADO"_s},
                     {{2, row::inputFalls}, u"SUELTO"_s},
                     {{firstOfB + 7, row::outputs}, u"LUZ"_s}});
        for (const QString &name : {u"ALTOS"_s, u"SUBIDAS"_s, u"BAJADAS"_s})
            program.variable(name);
        program.add(scan.segment, {countWhile(u"BOTON"_s + scan.ending, u"ALTOS"_s),
                                   countWhile(u"PULSADO"_s + scan.ending, u"SUBIDAS"_s),
                                   countWhile(u"SUELTO"_s + scan.ending, u"BAJADAS"_s),
                                   copyBit(u"BOTON"_s + scan.ending, u"LUZ"_s)});

        constexpr int pressed = 4, light = 0x80;
        Simulator simulator = program.start();
        simulator.write(u"PORTA_"_s, {pressed}); // rests high: no edge
        simulator.runTo(scan.begin);
        EXPECT_EQ(simulator.byte(u"DDRB_"_s), light);
        EXPECT_EQ(simulator.byte(u"DDRA_"_s), 0);
        const struct {
            int pin, levels, rises, falls;
        } turns[] = {{pressed, 1, 0, 0}, {0, 1, 0, 1},       {~pressed & 0xFF, 1, 0, 1},
                     {0xFF, 2, 1, 1},    {pressed, 3, 1, 1}, {0, 3, 1, 2}};
        for (const auto &[pin, levels, rises, falls] : turns) {
            simulator.write(u"PORTA_"_s, {pin});
            simulator.runTo(scan.begin);
            EXPECT_EQ(simulator.byte(u"DAT00_"_s), levels);
            EXPECT_EQ(simulator.byte(u"DAT01_"_s), rises);
            EXPECT_EQ(simulator.byte(u"DAT02_"_s), falls);
            EXPECT_EQ(simulator.byte(u"PORTB_"_s), pin & pressed ? light : 0) << scan.begin;
        }
    }
}

TEST(Ports, CountOnlyTheEdgesThatHaveNames) {
    const struct {
        int names;
        QString bit;
        int edges; ///< of 0, 1, 1, 0, 1
    } cases[] = {{row::inputRises, u"FLANCO_R"_s, 2}, {row::inputFalls, u"FLANCO_R"_s, 1}};
    for (const auto &[names, bit, edges] : cases) {
        ChipProgram program;
        program.set(
            {{{group::inputPorts, row::fastGroup}, u"D"_s}, {{23, names}, u"FLANCO"_s}}); // D0
        program.variable(u"FLANCOS"_s);
        program.add(segment::fastTask(0), {countWhile(bit, u"FLANCOS"_s)});
        Simulator simulator = program.run();
        for (const int pin : {0, 1, 1, 0, 1}) {
            simulator.write(u"PORTD_"_s, {pin});
            simulator.runTo(u"LAZO_"_s);
        }
        EXPECT_EQ(simulator.byte(u"DAT00_"_s), edges);
    }
}

TEST(Ports, AreUsedDirectlyWhenNoGroupThatRunsOwnsThem) {
    ChipProgram program;
    program.set({{{31, row::inputLevels}, u"BOTON"_s}, {{1, row::outputs}, u"LUZ"_s}}); // E0, A1
    program.set({{{group::inputPorts, row::slowGroup}, u"E"_s}, // it has no frequency
                 {{group::outputPorts, row::slowGroup}, u"A"_s}});
    program.add(segment::fastTask(0), {copyBit(u"BOTON"_s, u"LUZ"_s)});
    Simulator simulator = program.run();
    for (const int pin : {1, 0, 1}) {
        simulator.write(u"PORTE_"_s, {pin});
        simulator.runTo(u"LAZO_"_s);
        EXPECT_EQ(simulator.byte(u"PORTA_"_s), pin << 1);
    }
}

/// The user has switched the slow group off and left it its ports: a stop button would be dead.
TEST(Ports, OfAnAbsentGroupAreMissed) {
    const auto said = [](const QString &hertz, const QString &input, const QString &output) {
        ChipProgram program;
        program.set({{{group::frequency, row::slowGroup}, hertz},
                     {{group::inputPorts, row::slowGroup}, u"A"_s},
                     {{group::outputPorts, row::slowGroup}, u"B"_s},
                     {{2, row::inputLevels}, u"PARO"_s},
                     {{firstOfB, row::outputs}, u"MOTOR"_s},
                     {{firstOfB, row::pinCodes}, output}});
        program.variable(u"CUENTA"_s);
        program.add(segment::normalTasks, {countWhile(input, u"CUENTA"_s)});
        return program.build().toStdString();
    };
    ChipProgram watched;
    watched.set({{cell::lowVoltageBit, u"A1"_s}, {{group::inputPorts, row::slowGroup}, u"Z"_s}});
    watched.add(segment::normalTasks, {increment(watched.variable(u"CUENTA"_s))});
    EXPECT_THAT(watched.build().toStdString(), testing::HasSubstr("EL BAJO VOLTAJE ESTA AUSENTE"));

    const QString asItIs = u"0"_s, negated = u"1"_s;
    for (const QString &input : {u"PARO_L"_s, u"[ENTRADA_L_A]"_s})
        EXPECT_THAT(said({}, input, asItIs), testing::HasSubstr("ESTA AUSENTE"));
    EXPECT_THAT(said({}, u"MOTOR"_s, negated), testing::HasSubstr("QUE BARRA SU PUERTO (B0)"));
    EXPECT_EQ(said({}, u"MOTOR"_s, asItIs), "Compilacion Exitosa");
    EXPECT_EQ(said(u"20"_s, u"PARO_L"_s, negated), "Compilacion Exitosa");
}

TEST(Ports, TakeALevelOnceItWasReadTwice) {
    const Cell filters[] = {cell::filteredFastPorts, cell::filteredNormalPorts,
                            cell::filteredSlowPorts};
    for (int i = 0; i < 3; ++i) {
        const Group &scan = groups[i];
        ChipProgram program;
        program.set({{{group::frequency, row::slowGroup}, u"20"_s},
                     {{group::inputPorts, scan.row}, u"C"_s},
                     {filters[i], u"C"_s},
                     {{16, row::inputLevels}, u"BOTON"_s}}); // C0
        program.variable(u"ALTOS"_s);
        program.add(scan.segment, {countWhile(u"BOTON"_s + scan.ending, u"ALTOS"_s)});
        Simulator simulator = program.start();
        simulator.write(u"PORTC_"_s, {0});
        simulator.runTo(scan.begin);
        QList<int> levels;
        for (const int pin : {1, 0, 1, 1, 0, 1, 0, 0, 1}) {
            simulator.write(u"PORTC_"_s, {pin});
            simulator.write(u"DAT00_"_s, {0});
            simulator.runTo(scan.begin);
            levels += simulator.byte(u"DAT00_"_s);
        }
        EXPECT_EQ(levels, QList<int>({0, 0, 0, 1, 1, 1, 1, 0, 0})) << scan.begin;
    }
}

TEST(Ports, LetGoOfSharedPinsToReadThem) {
    ChipProgram program;
    program.set({{{group::inputPorts, row::fastGroup}, u"A"_s},
                 {{group::outputPorts, row::fastGroup}, u"A"_s},
                 {cell::sharedPorts, u"A"_s},
                 {{0, row::inputLevels}, u"BOTON"_s},
                 {{0, row::outputs}, u"LUZ"_s},
                 {{0, row::pinNatures}, u"3 E / S PULL"_s},
                 {{1, row::outputs}, u"MOTOR"_s},
                 {{1, row::pinNatures}, u"4 SALIDA"_s}});
    Simulator simulator = program.run();
    EXPECT_EQ(simulator.byte(u"PUEA_"_s), 1);
    QList<int> directions{simulator.byte(u"DDRA_"_s)};
    do {
        simulator.run(1);
        if (const int now = simulator.byte(u"DDRA_"_s); now != directions.last())
            directions += now;
    } while (simulator.pc != simulator.address(u"LAZO_"_s));
    EXPECT_EQ(directions, QList<int>({3, 2, 3}));
}

TEST(Ports, TellWhenTheSupplyFalls) {
    for (const QString &pin : {u"B3"_s, u"E1"_s}) {
        ChipProgram program;
        program.set({{cell::lowVoltageBit, pin},
                     {cell::lowVoltageFlag, u"CAIDA"_s},
                     {{group::inputPorts, row::fastGroup}, u"Z"_s}});
        program.variable(u"CAIDAS"_s);
        program.variable(u"BAJO"_s);
        program.add(segment::fastTask(0), {countWhile(u"[PULSO_CAIDA]"_s, u"CAIDAS"_s),
                                           countWhile(u"[CAIDA]"_s, u"BAJO"_s)});
        Simulator simulator = program.run();
        const QString port = u"PORT"_s + pin[0] + u'_';
        simulator.runTo(u"LAZO_"_s);
        EXPECT_EQ(simulator.word(u"DAT00_"_s), 1) << "it is low from the start, and falls not";
        simulator.write(port, {0xFF});
        simulator.runTo(u"LAZO_"_s);
        simulator.write(u"DAT00_"_s, {0, 0});
        for (const int level : {0xFF, 0, 0, 0xFF, 0, 0, 0}) {
            simulator.write(port, {level});
            simulator.runTo(u"LAZO_"_s);
        }
        EXPECT_EQ(simulator.byte(u"DAT00_"_s), 2);
        EXPECT_EQ(simulator.byte(u"DAT01_"_s), 5);
    }
}

TEST(Ports, KeepTracingBesideSharedPins) {
    ChipProgram program;
    program.variable(u"DATO"_s);
    program.set({{{group::inputPorts, row::fastGroup}, u"A"_s},
                 {{group::outputPorts, row::fastGroup}, u"A"_s},
                 {cell::sharedPorts, u"A"_s},
                 {{0, row::inputLevels}, u"BOTON"_s},
                 {{0, row::pinNatures}, u"3 E / S PULL"_s},
                 {{group::tracing, row::fastGroup}, u"1"_s},
                 {cell::tracePin, u"A3"_s},
                 {cell::firstTraced, u"DATO"_s},
                 {cell::lastTraced, u"DATO"_s}});
    Simulator simulator = program.run();
    simulator.runTo(u"LAZO_"_s);
    EXPECT_EQ(simulator.byte(u"DDRA_"_s), 0b1001);
}
