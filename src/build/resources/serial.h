#pragma once

#include "model/configuration/sistema61.h"
#include "platform/prompts.h"

namespace serial {

/// Bits of the first port's mark in a scan group. Without `freeFrames`, tables describe them.
inline constexpr int receives = 1, sends = 2, freeFrames = 4;
/// Bits of the cell that says how characters travel. Without `binary`, as hexadecimal digits.
inline constexpr int flowControl = 1, binary = 2;

/// The way of programming in which the bootloader has the port.
inline constexpr int programsTheChip = 5;

/// Of a buffer without a length, too.
inline constexpr int shortestBuffer = 4;

/// Cycles of the module's clock, for a value of its rate register.
int clocksInBit(int code);

inline bool endsTable(const QString &item) {
    return item.isEmpty() || item.startsWith(u"FF");
}

/// The entries of a row of frames, `row::serialReceive` or `row::serialTransmit`, up to its end.
QStringList frameEntries(const Sistema61 &sistema, int row);

/// Whether these rows hold tables, or just the characters of free frames: the smallest and the
/// largest that are received, and the last one that is sent.
bool hasFrameTables(const Sistema61 &sistema);

} // namespace serial

/// Works out the register value for a baud rate and stores it. Answers "9600    :    0 %", the rate
/// and its error, or "1" when there is no such value. Works the clocks out first when there is no
/// bus frequency yet, which may ask for the oscillator.
QString Calculabaudios(Sistema61 &sistema, const QString &rate, Cell registerValue,
                       Prompts &prompts);

/// Tells every communication port the task group that serves it.
void Organizaseriales(Sistema61 &sistema);
