#pragma once

#include "build/remarks/program_survey.h"

#include <QSet>

/// It runs only when the chip starts, and so does what counts there by itself.
bool runsOnce(int segment);

/// A block that runs again and again with its task, or with its routine.
struct TaskBlock {
    ProgramSurvey::Block block;
    QStringList line;       ///< its operands, and those of the blocks before it on its line
    QList<int> branches;    ///< the rows by which it works or rests, the outermost first
    QStringList conditions; ///< the operands that decide over them
    QStringList known;      ///< while it works, "BAUTO" is on, and "CAUTO" off
};
QList<TaskBlock> taskBlocks(const ProgramSurvey &survey);

/// The variable that a timer counts in.
QString countOf(const ProgramSurvey &survey, const ProgramSurvey::Block &block);

/// Where a copy, an "and" or an "or" has its result, behind its inputs; 0: the block is none.
int outputOfJoint(const ProgramSurvey::Block &block);

/// The result of the block before.
bool isWire(const QString &operand);

/// One of them rests whenever the other works.
bool areOpposite(const TaskBlock &one, const TaskBlock &other);

/// What the program never switches off again, as the end of a wait at the start.
QSet<QString> lastingBits(const ProgramSurvey &survey);
/// What works by such bits only begins or ends once, and never comes back after a rest.
bool changesOnce(const QStringList &conditions, const QSet<QString> &lasting);
