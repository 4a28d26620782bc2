#pragma once

#include "project/program_document.h"

#include <QStringList>

/// The user's assembler routines with those of another program behind them.
struct AddedRoutines {
    QString text;
    QStringList clashing; ///< labels of routines that were left out: others have them already
};

/// `others` has no heading of the whole text. What is there already is not added again. Every new
/// program has a routine that does nothing: that makes way for one of the same name.
AddedRoutines withRoutinesOf(const QString &own, const QString &others);

/// The program's assembler routines, in capitals, that these operands name or that their devices
/// call.
QStringList routinesCalledIn(const Programa61 &programa, const QStringList &operands);

/// What the program's assembler routines name that these operands name, or that their devices and
/// routines call. As operands have it: "[<:(TOPE)>]".
QStringList namesInRoutines(const Programa61 &programa, const QStringList &operands);

/// The assembler routines that these operands name, or that their devices and routines call, and
/// that have one code in this program and another one in the other. In capitals.
QStringList namesOfOtherRoutines(const ProgramDocument &program, const ProgramDocument &other,
                                 const QStringList &wanted);
