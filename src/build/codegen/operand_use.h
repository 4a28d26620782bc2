#pragma once

#include "model/program/programa61.h"

#include <optional>

class AliasTable;

/// What a block does with an operand.
struct OperandUse {
    QChar kind;          ///< as its type has it, which knows nothing of negations
    bool writes = false; ///< to the operand itself
    bool isClock = false;
    bool isIndirect = false; ///< it holds the address of what the block works on

    static OperandUse of(const Programa61 &programa, int row, int index);
};

/// The letter that an operand has in the block's code, which knows of negations: "C" in "WRCWKKM".
QString kindInCode(const Programa61 &programa, int row, int index);

/// The two letters that its code begins with, "ST". The forms of a block that stop at a limit are
/// the operation that they have without it: "SZ" is an "SB", and "JZ" a "JP". The column of an
/// array is a "CF", as its row is: a "CC" calls a state. A stack is a "DS", as a queue is: a "DC"
/// decodes.
QString operationOf(const Programa61 &programa, int row);

/// A DIGITADOR: the block takes what is typed with the keypad.
bool takesKeys(const Programa61 &programa, int row);
/// A PRESENTACION.
bool showsOnDisplay(const Programa61 &programa, int row);
/// A transfer on the I2C bus that the firmware drives.
bool usesI2cBus(const Programa61 &programa, int row);

/// The operand whose kind has its letter at that place of an instruction code, counted from 0. The
/// code begins with the two letters of the operation.
int operandAt(qsizetype placeInCode);

/// "{{:VECTOR:} + !3,X}" or "LB[TOTAL]": a name, and the byte of it that is meant.
struct OperandPart {
    QString name;
    int first = 0;
    bool isIndexed = false; ///< counted from there by the index register

    static OperandPart of(const QString &operand);
};

/// It stands for an array whose length only the running program knows.
bool isUnmeasured(const Programa61 &programa, int row, int index);
/// It stands for an array, and another operand tells how many bytes of it the block uses.
bool hasLength(const Programa61 &programa, int row, int index);
/// How many bytes a block uses from there on, as far as the program tells.
int bytesUsed(const Programa61 &programa, const AliasTable &aliases, int row, int index);

/// The operand in which a block remembers something from turn to turn, which is among its inputs;
/// -1: it remembers nothing.
int memoryOperand(const Programa61 &programa, int row);

/// An operand among the inputs that the block changes, too: what a counter counts in, and both of
/// an exchange.
bool changesInput(const Programa61 &programa, int row, int index);
/// One of these, or an output.
bool changesOperand(const Programa61 &programa, int row, int index);
/// What the block leaves there follows from what it finds there: a count, an output that it
/// switches over. So it matters how often it works.
bool goesOnFrom(const Programa61 &programa, int row, int index);

/// The block takes an order, its first operand, and switches that off.
bool clearsEnabler(const Programa61 &programa, int row);

/// The block works only while its enabler says so, which is not always on.
bool mayBeDisabled(const Programa61 &programa, int row);

bool beginsLoop(const Programa61 &programa, int row);
bool endsLoop(const Programa61 &programa, int row);

/// The user has written a part of the block's code himself: an editable device, a definition, or an
/// expression for an operand.
bool hasUsersCode(const Programa61 &programa, int row);
