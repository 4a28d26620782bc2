#pragma once

#include "build/codegen/generator_state.h"
#include "build/resources/build_context.h"

/// Tells whether the conditions of a routine hold for the block in `row`: terms joined by "&&" and
/// "||" and worked out strictly from left to right, or an expression. A term speaks of operands by
/// their numbers, and most have an opposite. Those with an "A" in front only serve behind ";IF":
///
///     EQU(1,2)    NEQ(1,2)     both are the same text
///     STR(1,"t")  NST(1,"t")   it is this text
///     SBS(1,"t")  NSB(1,"t")   it contains this text
///     INS(1,"t")               this text contains it
///     EQV(1,5)    NEV(1,5)     it is this number, which a name never is
///     LTV(1,255)  GTV(1,99)    it is less, or it is greater; no more digits than here
///     TYP(1,N)    TYP(1,T)     it is a number, or it is a name or an expression
///     IPL(1,A)    NIP(1,A)     it is the placeholder "[[A]]"; M: any, so it is no variable
///     STB(1,K)    NTB(1,K)     it has this kind in the key of the routine
///     IND(1,K)    NIN(1,K)     it has this kind in the program; M: any with a small letter
///     FND(1,(0712)             the list in cell 7 of row 12 of the configuration contains it
///     IRQ()                    interrupts may come between two instructions
///     PLN(1)                   none of them, nor a peripheral, changes this word meanwhile
///     OWN()                    the flag of an I2C transfer tells its end to the blocks below alone
///     UNS()                    and nobody looks at it there
///     APT(1,2)                 bytes can be copied from 1 to 2, the last one first
///     BGS(5)                   a state ends by it, and with that state it begins again
///     LVS(5)                   likewise, but it begins again as soon as it is over
///     AST(2)                   blocks below still ask whether the state of sequence 2 begins
///     WST(1)                   blocks write the number of its state, or the flag of a change
///     OUT(1)                   the block stands in no state of which 1 tells the beginning
bool Evaluacondicion(BuildContext &context, const Argumentos &arguments, int row,
                     const QString &condition);
