#pragma once

#include <QStringList>

struct Workbench;
class Programa61;
class Sistema61;
class UndoRing;

/// Blocks may use a variable together with the bytes behind it, such as TOTAL with TOTAL_BAJO. When
/// a change of the configuration has put others there, the user is asked whether it shall stay.
/// False: he wants none of it, and the configuration is what it was before.
bool mayPartVariables(Workbench &workbench, const Sistema61 &before);
/// Who moves a variable deletes it first, and is asked when all are there again. What has come to
/// its end in another way, a build tells: what blocks use otherwise since, each told once.
QStringList usesOfPartedVariables(Workbench &workbench);

/// Lets the states to undo to remember what their blocks use, before the list changes.
void keepVariables(UndoRing &undo, const Sistema61 &before);
/// Asks the same for blocks that an undo has brought back to the program.
bool mayUseVariables(Workbench &workbench, const QStringList &ownersBefore = {});

/// Asks whether blocks shall use names in this way, each a text such as "TOTAL con ...", that is
/// not what they were drawn for. True when there is none.
bool mayUseOtherwise(Workbench &workbench, QStringList uses);

/// A byte may have got another name, and is still the same.
enum class Renames { Possible, None };
/// Asks the same for some rows, whose blocks worked with this configuration before.
bool mayUseOtherBytes(Workbench &workbench, const Programa61 &programa, const QList<int> &rows,
                      const Sistema61 &before, Renames renames);
/// Blocks that come from another program, or whose variables do, may take a variable for shorter
/// than it is now: they would have its high byte alone. Asks whether they shall.
bool mayUseHighBytes(Workbench &workbench, const Programa61 &programa, const QList<int> &rows,
                     const Sistema61 &before);
QList<int> allRowsOf(const Programa61 &programa);
