#pragma once

#include "model/configuration/repeated_names.h"

class Programa61;
class UndoRing;

// The user gives a name where it stands in the configuration. It has to be carried to all that uses
// it: see name_uses.h.

/// Asks for another name for what has its name here. Nothing: no such name stands here, or the user
/// gave none that can be used.
std::optional<QString> Cambiavariable(const Sistema61 &sistema, const NamePlace &place,
                                      Prompts &prompts);
/// Writes a name into its cell, with the mark that the cell keeps in front of it. The names that
/// are made from it change, too.
void setNameAt(Sistema61 &sistema, const NamePlace &place, const QString &name);
/// The same, and carries it everywhere.
void renameAt(Programa61 &programa, Sistema61 &sistema, UndoRing &undo, const NamePlace &place,
              const QString &name);

/// Takes a name that its cell has already into the blocks, their earlier states and the settings.
/// Both names are given as operands have them.
void carryName(Programa61 &programa, Sistema61 &sistema, UndoRing &undo, const QString &oldName,
               const QString &newName);

/// Renames a state where its sequence has it.
void Reemplazainterface(Sistema61 &sistema, const QString &oldName, const QString &newName);

/// The groups of tasks that read inputs, by the letter that ends an input's name: "ARRANQUE_R".
enum class ScanGroup : char16_t { Fast = u'R', Normal = u'N', Slow = u'L' };
/// An input as the blocks of each group have it.
QStringList inputOperands(const QString &name);
/// A sequence as the blocks have it, and the bits and registers that are called after it.
QStringList operandsOfSequence(const Sistema61 &sistema, const QString &name);
/// Lets all blocks that read inputs in one group read them in another.
void Cambiasufijotareas(Programa61 &programa, const Sistema61 &sistema, ScanGroup from,
                        ScanGroup to);
