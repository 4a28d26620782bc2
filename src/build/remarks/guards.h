#pragma once

#include "build/remarks/program_survey.h"

/// A sequence of its own that watches over a machine, as an emergency stop does: the block in that
/// row of its state sends the machine to one state, whatever it is doing. It only knows inputs, and
/// the machine's state does not know it, so neither waits for the other.
bool isByGuard(const ProgramSurvey &survey, int row, const ProgramSurvey::Sheet &guard,
               const ProgramSurvey::Sheet &state);
