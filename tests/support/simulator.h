#pragma once

#include "platform/text.h"

#include <QByteArray>
#include <QHash>
#include <QString>
#include <QStringList>

#include <initializer_list>
#include <variant>

/// An HC08 with a program in it, played by shc08 of the package sdcc-ucsim. It has no peripherals:
/// a test writes their registers. At first RAM holds noise, as it does after power-on.
class Simulator {
public:
    /// Assembles the text and loads the result. The test fails when the text has errors.
    static Simulator withProgram(const QString &assembly);
    /// Loads S-records, such as those of an .Sx file. Places have no names then.
    explicit Simulator(const QByteArray &records);

    using Place = std::variant<int, QString>; ///< an address, or a name of the program

    /// Starts where it stopped, at first where the reset vector leads to, and stops when the
    /// instruction at `stop` comes next, for the first time or a later one; at least one is run.
    /// False, and the test fails, when that doesn't happen within so many instructions.
    bool runTo(const Place &stop, int steps = 1'000'000, int times = 1);
    void run(int steps);

    void write(const Place &start, std::initializer_list<int> bytes);
    int byte(const Place &place) const;
    int word(const Place &place) const; ///< high byte first

    int a = 0, h = 0, x = 0, sp = 0xFF, pc = 0;
    /// 1 carry, 2 zero, 4 negative, 8 interrupts masked, 16 half carry, 128 overflow.
    int flags = 0x60;

    int address(const Place &place) const;

    /// The instructions from `start` to before `end` as the simulator reads them: "lda #$12".
    QStringList disassembly(const Place &start, const Place &end) const;

private:
    Simulator();
    void load(const QByteArray &records);
    QString outputOf(const QStringList &commands) const;
    bool execute(int steps, int stop, int times = 1);

    QByteArray m_memory;
    QHash<QString, int> m_names;
};
