#pragma once

#include "build/remarks/brief_bits.h"
#include "build/remarks/program_survey.h"

#include <QSet>

/// It runs only when the chip starts, and so does what counts there by itself.
bool runsOnce(int segment);

/// A bit that is on, or off.
struct BitState {
    QString bit;
    bool isOn;
    BitState opposite() const { return {bit, !isOn}; }
    bool operator==(const BitState &) const = default;
};

/// How an operand of a block has to be for it: off where it is negated.
BitState stateOf(const Programa61 &programa, int row, int operand);

/// A block that runs again and again with its task, or with its routine.
struct TaskBlock {
    ProgramSurvey::Block block;
    QStringList line;            ///< its operands, and those of the blocks before it on its line
    QList<int> branches;         ///< the rows by which it works or rests, the outermost first
    QList<BitState> states;      ///< of its operands: off where they are negated
    QStringList outputs = {};    ///< the bits and variables that it gives a value
    QStringList conditions = {}; ///< the operands that decide over its branches
    /// How bits are whenever it works.
    QList<BitState> known = {{u"[VERDADERO]"_s, true}};
};

/// What the tasks do, and what there is to know of their bits.
struct Tasks {
    explicit Tasks(const ProgramSurvey &survey);
    Tasks(const Tasks &) = delete; // its writers are its own blocks
    /// The block in that row; null: it stands in no task.
    const TaskBlock *blockIn(int row) const;

    const ProgramSurvey &survey;
    const QList<TaskBlock> blocks;                    ///< in the order of their work
    QHash<QString, QList<const TaskBlock *>> writers; ///< who gives a bit or variable its value
    QHash<QString, QList<const TaskBlock *>> writersOfLabel; ///< as the assembler knows it
    const BriefBits edges;
    const QSet<QString> lasting; ///< as lastingBits tells them
};

/// The variable that a timer counts in.
QString countOf(const ProgramSurvey &survey, const ProgramSurvey::Block &block);

/// Where a copy, an "and" or an "or" has its result, behind its inputs; 0: the block is none.
int outputOfJoint(const ProgramSurvey::Block &block);

/// It switches a bit on or off, and leaves it as it is without an order.
bool isLatch(const ProgramSurvey::Block &block);

/// One of them rests whenever the other works.
bool areOpposite(const TaskBlock &one, const TaskBlock &other);

/// What the program never switches off again, as the end of a wait at the start.
QSet<QString> lastingBits(const ProgramSurvey &survey);
