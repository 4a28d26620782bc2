#include "build/remarks/finders.h"
#include "chip/parts/probe.h"
#include "libraries/hmi/hmi_program.h"

namespace {

/// MARCHA asks for a motor, and REJA is its guard. Timer 2 has a PWM.
struct GuardedMotor : HmiProgram {
    /// `writer` is the group that brings the motor to its pin.
    explicit GuardedMotor(int writer, const QString &timer = u"1000"_s) : HmiProgram({}) {
        set(timerAt(2, timer) + channelAs(2, 0, Channel::Pwm)
            + Settings{{{group::frequency, row::slowGroup}, u"20"_s},
                       {{group::inputPorts, row::normalGroup}, u"D"_s},
                       {{group::outputPorts, writer}, u"B"_s},
                       {{pinCell::d0, row::inputLevels}, u"MARCHA"_s},
                       {{pinCell::d0 + 1, row::inputLevels}, u"REJA"_s},
                       {{pinCell::b0, row::outputs}, u"MOTOR"_s},
                       {{1, row::normalTasks}, u"OTRA"_s},
                       {{0, row::slowTasks}, u"POTENCIA"_s},
                       {{1, row::slowTasks}, u"SEGURIDAD"_s},
                       {cell::firstFastTask, u"RAPIDA"_s},
                       {cell::secondFastTask, u"VIGILA"_s},
                       {cell::coldStartFlag, u"ARRANQUE"_s},
                       {sequenceNameCell(0), u"CICLO"_s}});
        sistema.Interface(0, 0, u"GIRA"_s);
        sistema.Interface(1, 0, u"QUIETO"_s);
    }
    /// Of what is written to the motor, or to its pulses.
    bool isTold() {
        const BuildContext &build = bench.workbench.build;
        return !findContestedOutput(build).isEmpty() || !findLostOutput(build).isEmpty();
    }
    /// Its order and its stop are there, and the stop does not hold.
    bool goesOn(TestChip &chip) {
        chip.pin("D0").set(true);
        chip.pin("D1").set(true);
        chip.run(500ms);
        const gp32::Probe motor(chip.pin("B0")), pulses(chip.pin("D6"));
        chip.run(500ms);
        return motor.level() || motor.rises() + pulses.rises() > 0;
    }
};

} // namespace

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
        {u"STBB [ARRANQUE], B0; MBBB B0, MOTOR"_s,
         u"JPBA REJA_N; MKKF 0, BITS; RSBB TRUE, MOTOR; LPAA"_s}, // the order goes, too
        {u"STBB MARCHA_N, MOTOR; RSCB MARCHA_N, MOTOR"_s, stop, true},
        {u"SEMA [CICLO]"_s, stop + u"; CEBMM REJA_N, [CICLO], QUIETO"_s, false, row::normalGroup,
         u"STBB TRUE, MOTOR"_s},
        {u"SEMA [CICLO]"_s, u"RSBB B1, MOTOR"_s, false, row::normalGroup,
         u"RSBB TRUE, B1; STBB TRUE, MOTOR"_s}, // B1 is for the other states
        {u"SEMA [CICLO]"_s, u"EQFKB [ESTADO_CICLO], 1, B1; RSBB B1, MOTOR"_s, false,
         row::normalGroup, u"STBB TRUE, MOTOR"_s},
        {copy, u"RSBB [ARRANQUE], MOTOR"_s},
        {u"RSBB TRUE, MOTOR; "_s + copy, u"MKKF 1, G"_s}, // a sheet may begin with all outputs off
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
        GuardedMotor program(writer, isInterrupt ? u"50"_s : u"1000"_s);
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

/// The faster group has the last word, whoever brings the output to its pin.
TEST(ContestedOutputs, AreToldInAllGroupsWhereAStopDoesNotHold) {
    constexpr int writers[] = {row::fastGroup, row::normalGroup, row::slowGroup},
                  tasks[][2] = {{segment::fastTask(0), segment::fastTask(1)},
                                {segment::normalTasks, segment::normalTasks + 1},
                                {segment::slowTasks, segment::slowTasks + 1}};
    for (const int writer : writers)
        for (const auto &[task, laterTask] : tasks)
            for (const auto &[otherTask, lastTask] : tasks)
                for (const int stopping : {otherTask, lastTask}) {
                    if (stopping == otherTask && otherTask != task)
                        continue; // the order only counts in one group
                    const int giving = stopping == task ? laterTask : task;
                    SCOPED_TRACE(testing::Message() << giving << " " << stopping << " " << writer);
                    GuardedMotor program(writer);
                    program.draw(u"MBBB MARCHA, MOTOR"_s, giving);
                    program.draw(u"RSBB REJA, MOTOR"_s, stopping);
                    TestChip chip = program.chip();
                    EXPECT_EQ(program.isTold(), program.goesOn(chip));
                }
}

/// The lower block has the last word.
TEST(ContestedOutputs, AreToldInOneTaskWhereAStopDoesNotHold) {
    const QString stop = u"RSBB REJA_N, MOTOR"_s, states = u"SEMA [CICLO]"_s,
                  choice = u"JPBA %1; STBB TRUE, MOTOR; LEAA; RSBB TRUE, MOTOR; LPAA"_s,
                  speed = u"MKDW 1200, [TIM2_CANAL0H]"_s,
                  stopPulses = u"MKBDW REJA_N, 0, [TIM2_CANAL0H]"_s;
    for (const auto &[one, other] :
         {std::pair{stop, states},
          {u"LLBM TRUE, RUTINA"_s, u"MBBB MARCHA_N, MOTOR"_s},
          {stop, u"MBBB MARCHA_N, MOTOR"_s},
          {u"JPBA REJA_N; RSBB TRUE, MOTOR; LPAA"_s, u"MBBB MARCHA_N, MOTOR"_s},
          {stop, choice.arg(u"MARCHA_N"_s)},
          {stopPulses, speed}})
        for (const QString &task : {one + u"; "_s + other, other + u"; "_s + one}) {
            SCOPED_TRACE(task);
            GuardedMotor program(row::normalGroup);
            program.draw(task);
            program.draw(u"STBB TRUE, MOTOR"_s, segment::firstState(0));
            program.draw(task.contains(u"RUTINA") ? stop : u"MKKF 1, F"_s, segment::routines);
            TestChip chip = program.chip();
            EXPECT_EQ(program.isTold(), program.goesOn(chip));
        }
}

/// A signal's interrupt stops the motor, and the task goes on as if nothing had happened.
TEST(ContestedOutputs, AreToldWhereASignalIsForgotten) {
    const QString stop = u"RSBB TRUE, MOTOR"_s, copy = u"MBBB MARCHA_N, MOTOR"_s,
                  states = u"SEMA [CICLO]"_s;
    const struct {
        QString task, routine;
        bool isTold;
        QString state = u"STBB TRUE, MOTOR"_s;
    } cases[] = {
        {copy, stop, true},
        {copy, stop + u"; ADFKF F, 1, F"_s, true},
        {u"STBB MARCHA_N, MOTOR"_s, stop, false}, // maybe a pulse, which the signal ends
        {u"ANBBB MARCHA_N, B1, MOTOR"_s, stop + u"; RSBB TRUE, B1"_s, false},
        {u"STBB MARCHA_N, B1; MBBB B1, MOTOR"_s, stop + u"; MKKF 0, BITS"_s, false},
        {copy + u"; RSBB B1, MOTOR"_s, stop + u"; STBB TRUE, B1"_s, false},
        {states + u"; JPBA B1; RSBB TRUE, MOTOR; LPAA"_s, stop + u"; STBB TRUE, B1"_s, false},
        {states, stop, true},
        {states, stop, false, u"STBB TRUE, MOTOR; CEMM [CICLO], QUIETO"_s},
        {states, stop + u"; CEMM [CICLO], QUIETO"_s, false},
    };
    for (const auto &[task, routine, isTold, state] : cases) {
        SCOPED_TRACE(task + u" | "_s + routine);
        GuardedMotor program(row::normalGroup);
        program.draw(task);
        program.draw(state, segment::firstState(0));
        program.draw(routine, segment::routines);
        program.set({{cell::externalInterrupt, u"RUTINA"_s}});
        program.chip();
        EXPECT_EQ(program.isTold(), isTold);
    }
}
