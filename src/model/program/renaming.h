#pragma once

#include <QString>

class Programa61;
class Prompts;
class Sistema61;
class UndoRing;
struct GridPage;

// Names that the user gives stand as texts wherever the program and the configuration use them. A
// new name has to be carried there.

/// What a name belongs to.
enum class Named { Routine, State, Constant, Bit, Vector, Variable, Pin };

/// Asks for a new name for the one in the current cell of a configuration page, and carries it
/// everywhere. False: the cell holds none, or the user gave none that can be used. It works on the
/// tables: the page has to be brought up to date.
bool Cambiavariable(Programa61 &programa, Sistema61 &sistema, const GridPage &page, UndoRing &undo,
                    Prompts &prompts);

/// Takes a name that its cell has already into the blocks, their earlier states and the settings. A
/// constant comes in parentheses, an input without the suffix of a group.
void carryName(Programa61 &programa, Sistema61 &sistema, UndoRing &undo, Named named,
               const QString &oldName, const QString &newName);

/// Names as operands have them: a constant in parentheses, an input with the suffix of its group.
void Reemplazaetiqueta(Programa61 &programa, const QString &oldName, const QString &newName);
/// The same in the settings that can hold such a name.
void Reemplazaconfigura(Sistema61 &sistema, Named named, const QString &oldName,
                        const QString &newName);
/// Renames a state where its sequence has it.
void Reemplazainterface(Sistema61 &sistema, const QString &oldName, const QString &newName);

/// The groups of tasks that read inputs, by the letter that ends an input's name: "ARRANQUE_R".
enum class ScanGroup : char16_t { Fast = u'R', Normal = u'N', Slow = u'L' };
/// Lets all blocks that read inputs in one group read them in another.
void Cambiasufijotareas(Programa61 &programa, const Sistema61 &sistema, ScanGroup from,
                        ScanGroup to);
