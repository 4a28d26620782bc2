#pragma once

#include "build/remarks/program_survey.h"

#include <QSet>

#include <functional>

/// They take turns: only one of them works at a time.
bool areOfOneSequence(const ProgramSurvey &survey, const ProgramSurvey::Sheet &one,
                      const ProgramSurvey::Sheet &other);

/// The block brings the sequence to another state, or all that are linked with it.
bool changesSequence(const ProgramSurvey &survey, const ProgramSurvey::Block &block, int sequence);
/// It brings the state's sequence to another state than this one.
bool leavesState(const ProgramSurvey &survey, const ProgramSurvey::Block &block,
                 const ProgramSurvey::Sheet &state);
/// Somebody changes it who is none of its own states.
bool isChangedFromOutside(const ProgramSurvey &survey, int sequence);

/// Alone, or with all flags of its byte.
bool writesFlag(const ProgramSurvey &survey, const ProgramSurvey::Block &block,
                const QString &name);
/// Once the chip has started.
bool isWrittenIn(const ProgramSurvey &survey, const ProgramSurvey::Sheet &sheet,
                 const QString &name);
/// By somebody who goes on working while the sequence is in this state.
bool isWrittenBeside(const ProgramSurvey &survey, const ProgramSurvey::Sheet &state,
                     const QString &name);

/// A sheet may change the sequence, when it has come to the states reached so far.
using LeadsOn =
    std::function<bool(const ProgramSurvey::Sheet &sheet, const QSet<QString> &reached)>;
/// The sequence comes to this state, from the ones reached first, by the sheets that lead on.
bool comesTo(const ProgramSurvey &survey, const ProgramSurvey::Sheet &state, QSet<QString> reached,
             const LeadsOn &leadsOn);
/// It comes there again after it has left, which it may have for its start.
bool isRepeated(const ProgramSurvey &survey, const ProgramSurvey::Sheet &state);
