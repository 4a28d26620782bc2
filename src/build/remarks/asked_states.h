#pragma once

#include "build/remarks/program_survey.h"

/// What a block asks for before it works: "[ESTADO_MOTOR] = GIRANDO", or any other state than that.
struct StateQuestion {
    int sequence;  ///< from whose first state its states are counted
    QString state; ///< empty: it is known to the running program only
    bool isOn;     ///< that one, and no other
    bool operator==(const StateQuestion &) const = default;
};
using StateQuestions = QList<StateQuestion>;
bool mayWorkIn(int sequence, const QString &state, const StateQuestions &asked);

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
