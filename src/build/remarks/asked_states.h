#pragma once

#include "build/remarks/program_survey.h"
#include "build/remarks/task_blocks.h"

/// The states that a block asks for before it works: "[ESTADO_MOTOR] = GIRANDO", or any other one
/// than that. One without a name is known to the running program only.
using StateQuestions = QList<BitState>;
bool mayWorkIn(const QString &state, const StateQuestions &asked);

/// Follows the blocks of a sheet in their order, for what each asks for by other bits and by the
/// conditional blocks around it.
class AskedStates {
public:
    explicit AskedStates(const ProgramSurvey &survey) : m_survey(survey) {}
    StateQuestions goOn(const ProgramSurvey::Block &block);

private:
    StateQuestions askedIn(const ProgramSurvey::Block &block) const;
    void keep(const ProgramSurvey::Block &block, const StateQuestions &asked);

    const ProgramSurvey &m_survey;
    QHash<QString, StateQuestions> m_byBit; ///< and by variable; "": the result of the last block
    QList<StateQuestions> m_around;         ///< of the conditional blocks that are open
};
