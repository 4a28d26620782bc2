#pragma once

#include "platform/text.h"

/// How an operand gets to the place where a functional module wants it, or from where the module
/// left it. A bit in A or X is $FF or 0 on the way in; on the way out it is true when the register
/// is 0.
enum class Transfer {
    BitToCarry,
    CarryToBit,
    ZeroToBit,
    BitToAccumulator, ///< bit 0 of FLAG0_
    AccumulatorToBit,
    BitToA,
    AToBit,
    BitToX,
    XToBit,
    LoadA,
    StoreA,
    LoadH,
    StoreH,
    LoadX,
    StoreX,
    LoadHX,
    StoreHX,
    Move, ///< one byte, or what is in H:X
    Call
};

struct OperandCode {
    QString code = {};    ///< none when the operand is already there
    QString result = {};  ///< three letters that tell the next block where the result is, or none
    QString refusal = {}; ///< why this cannot be; there is no code then
};

/// `kind` is the operand's kind letter: C, G and V stand for negated operands. Only a move has a
/// `destination`.
OperandCode Codigooperandos(Transfer transfer, const QString &operand, QChar kind,
                            const QString &destination = {});
