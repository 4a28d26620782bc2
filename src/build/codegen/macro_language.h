#pragma once

#include "build/codegen/block.h"
#include "build/codegen/generator_state.h"
#include "build/resources/build_context.h"

// The language that the routines of the library are written in: assembly, with operands "<.2.>"
// (operand_tokens.h), labels "<_1_>" (local_labels.h) and expressions "[[...]]". "\2,3,4;" stands
// for four characters of operand 2, from the third one on.
//
// Conditions (row_conditions.h) stand behind ";IF", as in templates, or begin a line, which may
// have other code for when they fail behind ";ELSE__". Behind ";CRLF__" a line holds the next one.
// Orders to the generator begin with ";DEVICE_" (routine_run.h). Forms become the instructions that
// suit the place of an operand:
//
//     SET(3,B)  RST(3,B)    3 becomes true, or false; without a name it moves to the place B
//     HAB(1,9): NHA(1,9):   goes to label 9 unless 1 is true, or unless it is false. The code
//                           behind the colon does so for a plain variable
//     HDB(3,2)  HIB(3,2)    counts down 3, or what it points to; goes to label 2 unless that is 0
//     HBQ(3,2)              goes to label 2 if the last comparison found both alike
//     ALA(2,M)              and others that begin with A: loads and stores (access_lines.h)
//     EXC(7,8)              exchanges two arguments from here on
//     PUT(5,REGC_)          from here on, argument 5 is this text
//     INI(5,2)              goes to label 2 in the first turn of a state that ends by 5
//     <(1)                  the label where the states of sequence 1 come back to their selector
//     ;SELECT:CASE          looks up what a selector chooses (selection.h)
//     ;INIC:MEMBER(2)       the next block gets operand 2 for its first one
//     MESSAGE:              refuses the block with the words that follow

/// A line of a routine on its way to becoming code.
struct SourceLine {
    QString text;
    QString continuation; ///< behind ";CRLF__": the next line
    QString alternative;  ///< behind ";ELSE__": stands for the whole line when its condition fails

    static SourceLine split(const QString &line);
};

enum class Form {
    Plain,  ///< the line is no form of the language
    Done,   ///< it was replaced; what stands behind a ":" is a new line
    Refused ///< its condition fails
};

/// Puts what a form of the language stands for in its place. A routine that cannot serve the block
/// says so in the block's message.
Form expandForm(BuildContext &context, GeneratorState &state, Block &block, SourceLine &line);

/// Puts the value of the first expression "[[...]]" of a line in its place.
void replaceExpression(BuildContext &context, QString &line);

/// The letter that the routine's key gives an operand.
QChar operandKind(const Argumentos &arguments, int operand);

/// Refuses the block when its operand is a condition of the processor that the block's own code has
/// changed by now.
void checkCondition(const QString &operand, Block &block);
