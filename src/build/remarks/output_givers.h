#pragma once

#include "build/codegen/nesting.h"
#include "build/remarks/program_survey.h"

#include <QSet>

#include <functional>

/// The input by which alone a block works.
struct PinOrder {
    QString pin;  ///< "2D", in any scan group; empty: it is none, or not alone
    QString edge; ///< which lasts one turn of its scan group; empty: the block works by the level
};
/// The input that an operand names, or its edge.
PinOrder pinOf(const ProgramSurvey &survey, const QString &operand);
PinOrder pinOrderOf(const ProgramSurvey &survey, const ProgramSurvey::Block &block,
                    const Nesting &nesting);

/// The rows that only work while a flag is on: they ask for it, or stand in a conditional block
/// that does.
QSet<int> rowsBehindFlag(const ProgramSurvey &survey, const ProgramSurvey::Sheet &sheet,
                         const std::function<bool(const QString &)> &isFlag);
/// Those that only work when the chip starts, while no state has run yet.
QSet<int> rowsAtStart(const ProgramSurvey &survey, const ProgramSurvey::Sheet &sheet);

/// A block that gives an output its value after that.
struct OutputGiver {
    int sequence;  ///< whose states count with its own; -1: a task or a routine has it
    QString state; ///< whose block it is
    int row;
    PinOrder stop; ///< by which a task only switches the output off
};

class OutputGivers {
public:
    explicit OutputGivers(const ProgramSurvey &survey);
    /// They write the output alone, or all of its port.
    QList<OutputGiver> of(const QString &output) const;

private:
    const ProgramSurvey &m_survey;
    QHash<QString, QList<OutputGiver>> m_givers; ///< by what they write
};
