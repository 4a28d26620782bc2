#pragma once

#include <QList>
#include <QStringList>

class Programa61;
class Sistema61;
struct Workbench;

/// Some blocks of a program, and what all its lines do: see linesAsTexts().
struct BlocksOfProgram {
    const Sistema61 &sistema;   ///< whose formats, clocks and sequences they name
    const Programa61 &programa; ///< where they stand now
    QList<int> rows;
    QStringList lines;
};

/// Blocks from two programs now work with the same variables, arrays, flags and outputs where these
/// happen to have one name: the button of one starts the motor of the other. Names those that some
/// of the blocks change. A line that both programs have may well work with the others.
/// Names those parts of the system, too: textOnSharedSystem(). And the inputs that both read.
QString textOnSharedNames(const Workbench &workbench, const BlocksOfProgram &own,
                          const BlocksOfProgram &brought);
/// Both answer to the serial port, have the same timer, or present something on the display.
QString textOnSharedSystem(const Sistema61 &sistema, const BlocksOfProgram &own,
                           const BlocksOfProgram &brought);
