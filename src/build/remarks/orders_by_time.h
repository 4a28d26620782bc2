#pragma once

#include "build/remarks/program_survey.h"

// Orders that come again and again, and from nobody. What matters is what they order: something
// that stands so many changes, as a memory, is to last for a year.

/// The time base sets the bit too often for that.
bool ticksTooOften(const ProgramSurvey &survey, const QString &bit, double changes);

/// A block, or the conditional block that begins there, has an order, and that comes too often by
/// itself: in nearly all turns, or by the time base.
bool isOrderedByTime(const ProgramSurvey &survey, const ProgramSurvey::Sheet &sheet, int row,
                     double changes);
