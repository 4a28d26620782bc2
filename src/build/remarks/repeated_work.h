#pragma once

#include "build/codegen/nesting.h"
#include "build/remarks/program_survey.h"

#include <QSet>

#include <functional>

/// Twice is more than once for the block: it counts, toggles, shifts, or works out a variable from
/// itself. What it joins with itself by AND or OR, as an order that holds itself, stays the same.
bool goesOnFromItself(const Programa61 &programa, const ProgramSurvey::Block &block);

/// Blocks that should work once for an edge or a tick, since it matters how often they do: they
/// count, toggle, shift or go on to the next state.
class RepeatedWork {
public:
    explicit RepeatedWork(const ProgramSurvey &survey) : m_survey(survey) {}

    /// Those of a sheet that work by a bit: they name it, or stand behind a block that does, on its
    /// line or in its conditional block. One may also call a routine that counts.
    QList<int> rowsBehind(const ProgramSurvey::Sheet &sheet, const QString &bit) const;

private:
    using IsMeant = std::function<bool(int row)>;
    QList<int> countingRows(const ProgramSurvey::Sheet &sheet, const IsMeant &works,
                            const QSet<int> &countingCalls) const;
    bool worksOnce(const ProgramSurvey::Sheet &sheet, int row, const Nesting &nesting) const;
    QSet<int> countingCallsIn(const ProgramSurvey::Sheet &sheet) const;
    bool goesOnAgain(const ProgramSurvey::Sheet &sheet, int row, const QString &bit) const;

    const ProgramSurvey &m_survey;
};
