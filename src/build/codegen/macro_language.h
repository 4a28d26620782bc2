#pragma once

#include "build/codegen/block.h"
#include "build/codegen/generator_state.h"
#include "build/resources/build_context.h"

// The language that the routines of the library are written in. A line of it may hold several lines
// of code, code for when its condition fails, and forms such as "SET(3,B)" that become the
// instructions which suit the place of an operand.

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
