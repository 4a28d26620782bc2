#pragma once

#include "build/remarks/task_blocks.h"

#include <QSet>

/// A turn of a state whose timer begins with it. In the first one, blocks above the timer still
/// find the output of the last visit, which those below it see switched off.
enum class TimerTurn { First, Last };

/// The states that a state goes on to because the output tells that the timer has ended, be it by
/// other bits, under other conditions too, or in a routine.
QSet<QString> statesBehindTimer(const ProgramSurvey &survey, const ProgramSurvey::Sheet &state,
                                const QString &output, TimerTurn turn);

/// It counts from the beginning of its state.
bool beginsWithState(const ProgramSurvey &survey, const ProgramSurvey::Sheet &state,
                     const ProgramSurvey::Block &timer);

/// Whenever these bits are so, the state goes on to another one above that row.
bool endsAbove(const ProgramSurvey &survey, const ProgramSurvey::Sheet &state, int row,
               const QList<BitState> &given);
