#include "build/remarks/farewells.h"

#include "build/remarks/output_givers.h"
#include "build/resources/state_machines.h"
#include "model/program/rows.h"
#include "tasks/sequences.h"

#include <algorithm>

namespace {

bool isEndOf(const ProgramSurvey &survey, const ProgramSurvey::Sheet &state, const QString &flag) {
    const int sequence = survey.sequencesByFlag.value(flag, -1);
    return state.sequence >= 0 && sequence >= 0
           && flag == stateFlagsOf(survey.sistema, sequence).last()
           && countingSequence(survey.sistema, sequence)
                  == countingSequence(survey.sistema, state.sequence);
}

} // namespace

QList<Farewell> farewellsIn(const ProgramSurvey &survey, const ProgramSurvey::Sheet &state) {
    const auto isEnd = [&](const QString &operand) { return isEndOf(survey, state, operand); };
    const QSet<int> behindEnd = rowsBehindFlag(survey, state, isEnd);
    QList<Farewell> farewells;
    bool mayHaveChanged = false, isAtEnd = false;
    for (const auto &block : state.blocks) {
        isAtEnd &= levelOf(survey.programa, block.row) != level::first;
        isAtEnd |= std::ranges::any_of(block.operands, isEnd);
        if (isAtEnd || (mayHaveChanged && behindEnd.contains(block.row)))
            farewells.append({&state, &block, !mayHaveChanged});
        // What is called may change the state, too.
        mayHaveChanged |= QStringView(u"CE CC LL ME SE PE").contains(block.operation);
    }
    return farewells;
}

bool isOnlyStop(const ProgramSurvey &survey, const Farewell &farewell) {
    const auto mayStop = [&](const ProgramSurvey::Block &block) {
        return block.operation != u"ST" && survey.writes(block, farewell.output());
    };
    return std::ranges::count_if(farewell.state->blocks, mayStop) == 1;
}
