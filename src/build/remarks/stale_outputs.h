#pragma once

#include "build/remarks/program_survey.h"

#include <QHash>
#include <QSet>

/// Outputs of timers that are still on from the last time when a state begins to wait for them.
class StaleOutputs {
public:
    explicit StaleOutputs(const ProgramSurvey &survey) : m_survey(survey) {}

    /// The state ends in its first turn, since it looks at the output above its timer.
    bool endAtOnce(const ProgramSurvey::Sheet &state, const ProgramSurvey::Block &timer);

private:
    /// The states of a sequence that write an output, with those that they go on to by the end of a
    /// timer that has it.
    using Writers = QHash<QString, QSet<QString>>;

    bool isOfStateTimers(const ProgramSurvey::Sheet &state, const QString &output) const;
    bool staysOnUntil(const ProgramSurvey::Sheet &state, const QString &output);
    const Writers &writersOf(const ProgramSurvey::Sheet &state, const QString &output);

    const ProgramSurvey &m_survey;
    QHash<std::pair<int, QString>, Writers> m_writers; ///< by sequence and output
};
