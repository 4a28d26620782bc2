#pragma once

#include "build/codegen/test_program.h"
#include "chip/test_chip.h"
#include "support/settings.h"
#include "support/simulator.h"

/// A program for the MC68HC908GP32, built with the libraries that the program is delivered with,
/// and run. It starts like a new one: a fast group of 1000 hertz, a normal one of 100 with the time
/// base. No timer paces it, since the simulator has none.
struct ChipProgram : TestProgram {
    ChipProgram();

    void set(int cell, int row, const QString &text) { sistema.Interfaz(cell, row, text); }
    void set(const Settings &settings);

    /// A new variable of one byte, or of more.
    QString variable(const QString &name, int bytes = 1);

    /// What the build says: "Compilacion Exitosa" or a text that begins "ERROR: ".
    QString build();
    /// The program at its first instruction. The test fails when it cannot be built.
    Simulator start();
    /// The program when a turn of its fast group begins, for the first time.
    Simulator run();
    /// The program on a whole chip with the crystal of its configuration, before its first reset
    /// ends. Timer 1 paces it, unless the test has chosen a sampler.
    TestChip chip();

private:
    int m_variables = 0;
};

/// What the processor does by itself when an interrupt comes.
void interrupt(Simulator &simulator, int vector);

TestBlock increment(const QString &variable);
/// Counts the turns in which a bit is set.
TestBlock countWhile(const QString &bit, const QString &variable);
TestBlock copyBit(const QString &from, const QString &to);
/// Shifts the number of a step, 0 to 3, into the variable.
QList<TestBlock> appendStep(const QString &variable, int step);
/// Runs the present state.
TestBlock runSequence(const QString &sequence);
TestBlock changeStateIf(const QString &bit, const QString &sequence, const QString &state);
TestBlock call(const QString &routine);
