#pragma once

#include "chip/test_chip.h"
#include "libraries/drawing.h"
#include "support/printers.h"
#include "support/test_workbench.h"
#include "workbench/build_failure.h"

/// Blocks built with the real routine library for a chip that has just what their code needs, and
/// run on the test chip.
///
/// There are variables of every kind for each operand: bytes F1 to F6, words W1 to W6, booleans B1
/// to B6, arrays A1 and A2 of eight bytes and variables L1 and L2 of four. The arrays X1 to X5 lie
/// beyond the first 256 addresses. Modules such as M_AXA have no blocks, and are named after the
/// places of their operands.
class Firmware {
public:
    /// Memory beyond the first 256 addresses, which few instructions reach, must be unified.
    enum class Variables { InDirectPage, BeyondIt };
    explicit Firmware(Variables place = Variables::InDirectPage);

    /// Appends a block to the program's main part, or to another segment behind the last one in
    /// use. The device catalogue tells what its operands are. The instruction code needs no "N" at
    /// its end. Level 10 and up: it stands behind the block before it, on the same line.
    int add(const QString &instruction, const QStringList &operands, int level = 8,
            int segment = 1);

    void draw(const Drawing &drawing, int segment = 1);

    /// The normal group reads the pin A0, whose names are the first of their rows.
    void readSwitch();

    /// Blocks for each pulse on the pin IRQ, to be drawn last.
    void serveInterrupt(const Drawing &drawing);
    /// The same operand with variables that no task has: IF1 instead of F1, and X3 and X4 instead
    /// of X1 and X2.
    static QString forInterrupt(QString operand);

    /// Takes all blocks out again.
    void clear();

    /// What the compile said, when it was no success.
    QString compile();
    /// The first thing that the compile or the assembler has against the program.
    std::optional<BuildFailure> failure();
    int failedRow() const { return bench.workbench.compila.result().failedRow; }
    const QString &code() const { return m_code; }
    const Componentes62 &catalogue() const { return m_catalogue; }

    TestWorkbench bench;
    Sistema61 &sistema = bench.workbench.open.sistema;
    Programa61 &programa = bench.workbench.open.programa;

private:
    Componentes62 m_catalogue;
    QString m_code;
};

/// For tests that run with either kind.
inline auto bothKindsOfMemory() {
    return testing::Values(Firmware::Variables::InDirectPage, Firmware::Variables::BeyondIt);
}
inline std::string nameOfMemory(const testing::TestParamInfo<Firmware::Variables> &place) {
    return place.param == Firmware::Variables::BeyondIt ? "BeyondDirectPage" : "InDirectPage";
}

/// The built firmware on the chip. All variables are zero at first.
class RunningFirmware {
public:
    explicit RunningFirmware(Firmware &firmware);
    /// One that was built with the chip's own template.
    explicit RunningFirmware(TestChip whole) : chip(std::move(whole)) {}

    int operator[](const QString &variable) const;
    void set(const QString &variable, int value);
    /// A pulse on the pin IRQ. The first instruction of the interrupt comes next.
    void interrupt();
    /// Runs the program's main part once. Clock 1 ticks for it or not.
    void scan(bool tick = false);
    void setTick(bool tick); ///< for a test that runs it by steps
    /// The same as scan(), and answers how often the variable changed; a word, the busier byte.
    int scanForChanges(const QString &variable);

    /// "X1+2" is the third byte of an array.
    int address(const QString &variable) const;

    TestChip chip;
};

/// What a block made of its operands.
struct BlockResult {
    int value;     ///< of the last operand
    bool overflow; ///< the flag
};

/// Builds a block, gives its operands these values and runs it once. Constants become part of it.
BlockResult runBlock(Firmware &firmware, const QString &instruction, const QList<int> &values,
                     bool overflow = false);
