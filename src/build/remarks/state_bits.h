#pragma once

#include "build/remarks/output_givers.h"
#include "build/remarks/task_blocks.h"

/// The state switches the output on, "ST", or off, "RS", in each of its turns.
bool switchesAlways(const ProgramSurvey &survey, const ProgramSurvey::Sheet &state,
                    QStringView operation, const QString &output);

/// What tasks know of a sequence by the bits that only some of its states have on, as the green
/// light of a crossing.
class StateBits {
public:
    StateBits(const ProgramSurvey &survey, const OutputGivers &givers)
        : m_survey(survey), m_tasks(survey), m_givers(givers) {}

    /// The block of a task needs a bit that is off while the state runs.
    bool restsIn(const ProgramSurvey::Sheet &state, int row) const;
    /// Whenever these blocks of a task, or of what it calls, work, bits are so in one of these
    /// ways.
    using Ways = QList<QList<BitState>>;
    Ways waysTo(const QList<int> &rows) const;

private:
    Ways waysToResult(int row) const;
    Ways waysToInput(int row, int operand) const;
    bool isOff(const TaskBlock &reader, int operand, const ProgramSurvey::Sheet &state) const;
    /// The result follows an input that is off then.
    bool resultIsOff(const TaskBlock &maker, const ProgramSurvey::Sheet &state) const;
    /// Whatever state comes behind the one that switches the bit on.
    bool endsWithState(const QString &bit, const OutputGiver &giver) const;
    bool switchesOffAtEnd(const ProgramSurvey::Sheet &state, const QString &bit) const;

    const ProgramSurvey &m_survey;
    const Tasks m_tasks;
    const OutputGivers &m_givers;
};
