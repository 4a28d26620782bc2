#pragma once

#include "build/remarks/program_survey.h"

#include <QSet>

/// A block of a task, or of a routine that only one task calls.
struct TaskBlock {
    ProgramSurvey::Block block;
    QList<int> branches;    ///< the rows by which it works or rests, the outermost first
    QStringList conditions; ///< the operands that decide over them
};
QList<TaskBlock> taskBlocks(const ProgramSurvey &survey);

/// The result of the block before.
bool isWire(const QString &operand);

/// The operands on the line of a condition, which an alternative shares.
QStringList operandsDeciding(const Programa61 &programa, int row);

/// How the branches of two blocks part.
enum class Parting {
    None,    ///< whenever one of them works, so may the other
    Other,   ///< they have conditions of their own
    Opposite ///< one of them rests while the other works
};
Parting partingOf(const Programa61 &programa, const TaskBlock &one, const TaskBlock &other);

/// What the program never switches off again, as the end of a wait at the start.
QSet<QString> lastingBits(const ProgramSurvey &survey);
/// What works by such bits only begins or ends once, and never comes back after a rest.
bool changesOnce(const QStringList &conditions, const QSet<QString> &lasting);
