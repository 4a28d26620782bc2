#pragma once

#include <QString>

#include <optional>

struct Workbench;

// The questions by which sequences and states get their names. What was named stays when the user
// gives up later. The caller tells the change.

/// Asks for a new sequence, its time counter and its first states. Answers it as an operand;
/// nothing: the dialogue was cut short.
std::optional<QString> Agregasecuencia(Workbench &workbench);

/// Asks for further states of a sequence, one after the other, until a name is left empty.
void Agregaestados(Workbench &workbench, int sequence);

/// Asks for one state, and answers its name.
std::optional<QString> askNewState(Workbench &workbench, int sequence);

/// Asks for another name, and carries it through the program.
void askStateRename(Workbench &workbench, const QString &state);
