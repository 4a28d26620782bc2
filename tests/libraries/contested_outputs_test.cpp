#include "build/remarks/finders.h"
#include "chip/parts/probe.h"
#include "libraries/hmi/hmi_program.h"

/// A slow task keeps a motor on, and another one switches it off while a guard is open. Tasks take
/// turns, so the motor would go on and off with whatever acts before both have had theirs. An
/// interrupt comes between them as well.
TEST(ContestedOutputs, AreToldWhereTheyGoOnAndOff) {
    const QString copy = u"MBBB MARCHA_N, MOTOR"_s, stop = u"RSBB REJA_N, MOTOR"_s,
                  speed = u"MKDW 1200, [TIM2_CANAL0H]"_s,
                  stopPulses = u"MKBDW REJA_N, 0, [TIM2_CANAL0H]"_s,
                  low = u"LTFKB G, 20, B0; RSBB B0, MOTOR"_s,
                  order = u"STBB MARCHA_N, B0; MBBB B0, MOTOR"_s, state = u"MKKF 1, F"_s;
    const struct {
        QString task, otherTask;
        bool isContested = false;
        int writer = row::normalGroup; ///< of the motor's port
        QString stateBlocks = u"MKKF 1, F"_s;
        bool isInterrupt = false; ///< instead of the other task
    } cases[] = {
        {copy, stop, true},
        {copy, stop, true, row::fastGroup},
        {copy, stop, false, row::slowGroup},
        {copy + u"; "_s + stop, u"MKKF 1, G"_s},
        {copy, u"JPBA REJA_N; RSBB TRUE, MOTOR; LPAA"_s, true},
        {copy + u"; "_s + stop, stop},
        {u"MBBB B1, MOTOR; "_s + stop, u"STBB REJA_N, MOTOR"_s, true},
        {copy + u"; MBBB REJA_N, MOTOR"_s, u"STBB REJA_N, MOTOR"_s}, // only the copy above is lost
        {speed, stopPulses, true, row::slowGroup},
        {speed + u"; "_s + stopPulses, u"MKKF 1, G"_s},
        {u"JPBA B1; MKDW 600, [TIM2_CANAL0H]; LEAA; "_s + speed + u"; LPAA"_s, stopPulses, true},
        {u"SEMA [CICLO]"_s, stop, true, row::normalGroup, u"STBB TRUE, MOTOR"_s},
        // Who gives way, or only switches on now and then, does no harm.
        {u"STBB B1, MOTOR"_s, stop},
        {u"MBBB MOTOR, B0; STBB [ARRANQUE], B0; MBBB B0, MOTOR"_s, stop},
        {order, stop, true},
        {u"STBB MARCHA_N, B0; RSBB REJA_N, B0; MBBB B0, MOTOR"_s, stop},
        {u"SEMA [CICLO]"_s, stop + u"; CEBMM REJA_N, [CICLO], QUIETO"_s, false, row::normalGroup,
         u"STBB TRUE, MOTOR"_s},
        {copy, u"RSBB [ARRANQUE], MOTOR"_s},
        {copy, stop, true, row::normalGroup, state, true},
        {copy, u"EQFKB F, 5, MOTOR"_s, true, row::normalGroup, state, true},
        {copy + u"; "_s + stop, stop, false, row::normalGroup, state, true},
        // Another stop that goes by the same pressure does not work when it is low.
        {copy + u"; GTFKB G, 200, B1; RSBB B1, MOTOR"_s, low, true},
        {copy + u"; GTFKB G, 200, B1; RSBB B1, MOTOR"_s, low, true, row::normalGroup, state, true},
        {copy + u"; LTFKB G, 20, B1; RSBB B1, MOTOR"_s, low},
        {copy + u"; LTFKB G, 30, B1; RSBB B1, MOTOR"_s, low},
        {u"GTFKB G, 200, B1; ANBCB MARCHA_N, B1, MOTOR"_s, low, true},
        {u"STBB B1, MOTOR"_s, u"RSBB TRUE, MOTOR"_s, false, row::normalGroup, state, true},
    };
    for (const auto &[task, otherTask, isContested, writer, stateBlocks, isInterrupt] : cases) {
        SCOPED_TRACE(task + u" | "_s + otherTask);
        HmiProgram program({});
        program.set(timerAt(2, isInterrupt ? u"50"_s : u"1000"_s) + channelAs(2, 0, Channel::Pwm)
                    + Settings{{{group::frequency, row::slowGroup}, u"20"_s},
                               {{group::inputPorts, row::normalGroup}, u"D"_s},
                               {{group::outputPorts, writer}, u"B"_s},
                               {{pinCell::d0, row::inputLevels}, u"MARCHA"_s},
                               {{pinCell::d0 + 1, row::inputLevels}, u"REJA"_s},
                               {{pinCell::b0, row::outputs}, u"MOTOR"_s},
                               {{0, row::slowTasks}, u"POTENCIA"_s},
                               {{1, row::slowTasks}, u"SEGURIDAD"_s},
                               {cell::coldStartFlag, u"ARRANQUE"_s},
                               {sequenceNameCell(0), u"CICLO"_s}});
        program.sistema.Interface(0, 0, u"GIRA"_s);
        program.sistema.Interface(1, 0, u"QUIETO"_s);
        program.draw(task, segment::slowTasks);
        if (!isInterrupt)
            program.draw(otherTask, segment::slowTasks + 1);
        program.draw(stateBlocks, segment::firstState(0));
        if (isInterrupt) {
            program.draw(otherTask, segment::routines);
            program.set({{cell::timer2OverflowInterrupt, u"RUTINA"_s}});
        }
        TestChip chip = program.chip();
        EXPECT_EQ(!findContestedOutput(program.bench.workbench.build).isEmpty(), isContested);

        chip.pin("D0").set(true);
        chip.pin("D1").set(true);
        chip.run(500ms);
        const gp32::Probe motor(chip.pin("B0")), pulses(chip.pin("D6"));
        chip.run(500ms);
        EXPECT_EQ(motor.rises() + pulses.rises() > 0, isContested);
    }
}
