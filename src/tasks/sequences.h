#pragma once

#include "model/configuration/sistema61.h"

#include <QStringList>

#include <optional>

class Programa61;

// A program has up to eight sequences (0 to 7) of up to 32 states. Both lists end at their first
// empty name. A state's blocks belong to its place in the list, so nothing here moves a name.

QString nameOfSequence(const Sistema61 &sistema, int sequence);
int sequencesIn(const Sistema61 &sistema);

/// The sequence of a key of the project tree: 1 for "SB" and for "SB3".
std::optional<int> sequenceOfKey(QStringView key);

/// A sequence as blocks name it: "[MOTOR_SEC_1]".
QString sequenceOperand(const Sistema61 &sistema, int sequence);

/// Puts a sequence behind the others; there must be room for it.
void appendSequence(Sistema61 &sistema, const QString &name);

enum class SequenceRemoval { Removed, HasStates, NotTheLast };
SequenceRemoval removeSequence(Sistema61 &sistema, int sequence);

bool hasRoomForState(const Sistema61 &sistema, int sequence);
/// False: the sequence is full.
bool appendState(Sistema61 &sistema, int sequence, const QString &name);

/// The name that a state gets for what the user typed: in capitals, with the suffix that it has
/// now. Empty: that is no name.
QString renamedState(const QString &state, const QString &typed);
/// In the blocks, in the tables and in its sequence.
void renameState(Programa61 &programa, Sistema61 &sistema, const QString &state,
                 const QString &newName);

/// A sequence whose states are called remembers the one before the present one.
bool callsStates(const Sistema61 &sistema, int sequence);
void setCallsStates(Sistema61 &sistema, int sequence, bool calls);

/// The states of a sequence and of the one that it is linked with, in the order of the sequences.
QStringList linkedStates(const Sistema61 &sistema, int sequence);
/// The same, and the previous state where that is remembered: what a block can go to.
QStringList stateOperands(const Sistema61 &sistema, int sequence);

// --- Blocks

/// The sequence that the block in a row runs.
std::optional<int> sequenceCalledIn(const Sistema61 &sistema, const Programa61 &programa, int row);
/// The sequence that a block changes, or whose state it compares; another one when it names none.
int sequenceNamedIn(const Sistema61 &sistema, const Programa61 &programa, int row,
                    int otherwise = 0);
/// The state that a block changes to. Empty: it is a block of another kind.
QString targetStateIn(const Programa61 &programa, int row);
