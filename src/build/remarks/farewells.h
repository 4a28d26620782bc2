#pragma once

#include "build/remarks/program_survey.h"

/// A block that works when its state ends, "RSBB [FINAL_MOTOR], BOMBA". That flag is 1 from the
/// change of state to the end of its turn, so only blocks below the change see it.
struct Farewell {
    const ProgramSurvey::Sheet *state;
    const ProgramSurvey::Block *block;
    bool isMissed; ///< no change stands above it
    const QString &output() const { return block->operands[1]; }
};
QList<Farewell> farewellsIn(const ProgramSurvey &survey, const ProgramSurvey::Sheet &state);

/// No other block of the state may switch the output off.
bool isOnlyStop(const ProgramSurvey &survey, const Farewell &farewell);
