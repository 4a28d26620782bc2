#pragma once

#include "build/remarks/program_survey.h"

/// What is 1 for one turn of a group: the edge of an input, the begin or end of a state, and the
/// flag that a block keeps such a one in.
struct BriefBit {
    int group;          ///< its place; scanGroupCount: several may write it
    bool isOwn = false; ///< a flag of the user's own
    QString input = {}; ///< whose edge it is, as blocks name it
};
using BriefBits = QHash<QString, BriefBit>; ///< as blocks name them
BriefBits briefBits(const ProgramSurvey &survey);

/// An edge found by a block, or an edge and something else.
bool makesEdge(const Programa61 &programa, const ProgramSurvey::Block &block,
               const BriefBits &bits);
