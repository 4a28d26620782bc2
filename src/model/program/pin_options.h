#pragma once

#include <QList>
#include <QString>

class Programa61;
class Sistema61;

// What can be switched on a block that is placed. Operands count from 0; each has its letter in the
// block's instruction code, and an option is another form of that letter.

/// The first operand is the block's enabler, also where that is always on.
bool hasEnabler(const Programa61 &programa, int row);

bool isNegated(const Programa61 &programa, int row, int operand);
/// A letter without a negated form stays.
void setNegated(Programa61 &programa, int row, int operand, bool negated);

bool isIndirect(const Programa61 &programa, int row, int operand);
void setIndirect(Programa61 &programa, int row, int operand, bool indirect);

/// An option as the properties of a block show it. Some blocks give the negated form a meaning of
/// their own, which the caption tells.
struct PinBox {
    int index; ///< of its check box
    QStringView caption;
    int operand;
    bool isOutput = false; ///< stands at the right of the box before it
};
/// Those that the block's class offers, if the catalogue knows the code that switching would make.
QList<PinBox> negationBoxes(const Programa61 &programa, int row);
QList<PinBox> indirectionBoxes(const Programa61 &programa, int row);
/// One of them is this operand's.
bool maySwitchNegated(const Programa61 &programa, int row, int operand);
bool maySwitchIndirect(const Programa61 &programa, int row, int operand);

/// The letter of an operand's kind without any option: "g" is "F".
QChar plainKind(QChar letter);

inline constexpr int clockCount = 7;
inline constexpr int pulseCount = 8; ///< of pulses, and of ticks, that follow one clock
/// The block counts a time, which its second operand holds.
bool hasClock(const Programa61 &programa, int row);
/// Of such a block, behind its input, the time, the clock and the count.
inline constexpr int timerOutput = 4;
/// The instruction is a RETARDO's, which puts its output on some time after the input.
bool isDelay(QStringView instruction);
/// 1 to 7. A constant that holds a time, "25....[1 SEG.] / 3", brings its own clock.
int clockOf(const Sistema61 &sistema, const Programa61 &programa, int row);
bool hasClockOfConstant(const Sistema61 &sistema, const Programa61 &programa, int row);
void setClock(Programa61 &programa, int row, int clock);
/// Name of a clock in square brackets; empty when the program has no such clock.
QString Nombrereloj(const Sistema61 &sistema, int clock);

/// The instruction compares two values.
bool isComparison(QStringView instruction);
