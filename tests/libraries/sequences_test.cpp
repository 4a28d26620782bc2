#include "libraries/chip_program.h"
#include "model/program/segments.h"

#include <gtest/gtest.h>

TEST(Sequences, goFromStateToState) {
    for (const QChar form : u"IRSC"_s) {
        ChipProgram program;
        program.set({{{group::inputPorts, row::fastGroup}, u"A"_s},
                     {{0, row::inputLevels}, u"MARCHA"_s},
                     {{1, row::inputLevels}, u"PARO"_s},
                     {{group::sequences, row::fastGroup}, u"MOTOR"_s},
                     {{group::sequences + 1, row::fastGroup}, u"PUERTA"_s},
                     {cell::stateForms, u"%1,%1,I,I,I,I,I,I,"_s.arg(form)}});
        program.sistema.Interface(0, 0, u"QUIETO"_s);
        program.sistema.Interface(1, 0, u"GIRANDO"_s);
        program.sistema.Interface(0, 1, u"CERRADA"_s);
        for (const QString &name : {u"QUIETOS"_s, u"GIROS"_s, u"ARRANQUES"_s, u"CERRADAS"_s})
            program.variable(name);
        program.add(segment::fastTask(0), {runSequence(u"MOTOR"_s), runSequence(u"PUERTA"_s)});
        program.add(
            segment::firstState(0),
            {increment(u"QUIETOS"_s), changeStateIf(u"MARCHA_R"_s, u"MOTOR"_s, u"GIRANDO"_s)});
        const bool hasFlags = form == u'I' || form == u'R';
        program.add(segment::firstState(0) + 1,
                    {increment(u"GIROS"_s),
                     countWhile(hasFlags ? u"[INICIO_MOTOR]"_s : u"MARCHA_R"_s, u"ARRANQUES"_s),
                     changeStateIf(u"PARO_R"_s, u"MOTOR"_s, u"QUIETO"_s)});
        program.add(segment::firstState(1), {increment(u"CERRADAS"_s)});

        Simulator simulator = program.run();
        constexpr int start = 1, stop = 2;
        for (const int pins : {0, start, 0, 0, stop, 0, start, 0, 0}) {
            simulator.write(u"PORTA_"_s, {pins});
            simulator.runTo(u"LAZO_"_s);
        }
        EXPECT_EQ(simulator.byte(u"DAT00_"_s), 4) << form.toLatin1();
        EXPECT_EQ(simulator.byte(u"DAT01_"_s), 5) << form.toLatin1();
        EXPECT_EQ(simulator.byte(u"DAT02_"_s), hasFlags ? 2 : 0) << form.toLatin1();
        EXPECT_EQ(simulator.byte(u"DAT03_"_s), 9) << form.toLatin1();
    }
}

/// MOTOR_SEC_1 and MOTOR_SEC_2 are one sequence of more than 32 states.
TEST(Sequences, goOnInTheNextOne) {
    for (const QChar form : u"IRSC"_s) {
        ChipProgram program;
        program.set({{{group::sequences, row::fastGroup}, u"MOTOR_SEC_1"_s},
                     {{group::sequences + 1, row::fastGroup}, u"MOTOR_SEC_2"_s},
                     {{group::inputPorts, row::fastGroup}, u"A"_s},
                     {{0, row::inputLevels}, u"MARCHA"_s},
                     {cell::stateForms, u"%1,%1,I,I,I,I,I,I,"_s.arg(form)}});
        program.sistema.Interface(0, 0, u"QUIETO_SEC_1"_s);
        program.sistema.Interface(0, 1, u"GIRANDO_SEC_2"_s);
        program.variable(u"QUIETOS"_s);
        program.variable(u"GIROS"_s);
        program.add(segment::fastTask(0), {runSequence(u"MOTOR_SEC_1"_s)});
        program.add(segment::firstState(0),
                    {increment(u"QUIETOS"_s),
                     changeStateIf(u"MARCHA_R"_s, u"MOTOR_SEC_1"_s, u"GIRANDO_SEC_2"_s)});
        program.add(segment::firstState(1), {increment(u"GIROS"_s)});
        Simulator simulator = program.run();
        for (const int pins : {0, 1, 0, 0, 1}) {
            simulator.write(u"PORTA_"_s, {pins});
            simulator.runTo(u"LAZO_"_s);
        }
        EXPECT_EQ(simulator.byte(u"DAT00_"_s), 2) << form.toLatin1();
        EXPECT_EQ(simulator.byte(u"DAT01_"_s), 3) << form.toLatin1();
        EXPECT_EQ(simulator.address(u"ESTD0_"_s), simulator.address(u"ESTD1_"_s));
    }
}
