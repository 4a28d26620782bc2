#include "build/remarks/stale_outputs.h"

#include "build/remarks/sequence_course.h"
#include "build/remarks/state_turn.h"
#include "build/resources/state_machines.h"
#include "model/program/pin_options.h"
#include "model/program/wires.h"

#include <algorithm>

bool StaleOutputs::endAtOnce(const ProgramSurvey::Sheet &state, const ProgramSurvey::Block &timer) {
    const QString &output = timer.operands.value(timerOutput);
    return beginsWithState(m_survey, state, timer) && !isWire(output)
           && !isWrittenBeside(m_survey, state, output) && isOfStateTimers(state, output)
           && !statesBehindTimer(m_survey, state, output, TimerTurn::First).isEmpty()
           && staysOnUntil(state, output);
}

/// Whoever writes it there is a timer that begins with the state.
bool StaleOutputs::isOfStateTimers(const ProgramSurvey::Sheet &state, const QString &output) const {
    return std::ranges::all_of(state.blocks, [&](const ProgramSurvey::Block &block) {
        return !writesFlag(m_survey, block, output) || beginsWithState(m_survey, state, block);
    });
}

/// A state has ended by the output, and no other one gives it a new value on the way to this one.
bool StaleOutputs::staysOnUntil(const ProgramSurvey::Sheet &state, const QString &output) {
    QSet<QString> renewing, reached;
    for (const auto &[writer, next] : writersOf(state, output).asKeyValueRange()) {
        reached += next;
        if (writer != state.state)
            renewing += writer;
    }
    const auto leadsOn = [&](const ProgramSurvey::Sheet &sheet, const QSet<QString> &states) {
        if (renewing.contains(sheet.state))
            return false;
        if (sheet.state == state.state)
            return true;
        return areOfOneSequence(m_survey, sheet, state) ? states.contains(sheet.state)
                                                        : !(states - renewing).isEmpty();
    };
    return comesTo(m_survey, state, reached, leadsOn);
}

const StaleOutputs::Writers &StaleOutputs::writersOf(const ProgramSurvey::Sheet &state,
                                                     const QString &output) {
    const std::pair place(countingSequence(m_survey.sistema, state.sequence), output);
    if (const auto known = m_writers.constFind(place); known != m_writers.cend())
        return *known;
    Writers &writers = m_writers[place];
    for (const auto &sheet : m_survey.sheets)
        if (areOfOneSequence(m_survey, sheet, state) && isWrittenIn(m_survey, sheet, output))
            writers[sheet.state] = isOfStateTimers(sheet, output)
                                       ? statesBehindTimer(m_survey, sheet, output, TimerTurn::Last)
                                       : QSet<QString>();
    return writers;
}
