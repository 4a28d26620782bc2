#pragma once

#include "build/remarks/program_survey.h"

#include <optional>

/// What is 1 for one turn of a group: the edge of an input or a key, the begin or end of a state,
/// and the flag that a block keeps such a one in.
struct BriefBit {
    int group;          ///< whose turn; scanGroupCount: that is not known, or each has its own
    bool isOwn = false; ///< a flag of the user's own
    QString input = {}; ///< whose edge it is, as blocks name it
    bool isKey = false; ///< a key has given it
};
using BriefBits = QHash<QString, BriefBit>; ///< as blocks name them

/// A clock's tick and the end of a count come again by themselves, so a timer may work by them.
enum class Pulses { Once, AndRepeated };
BriefBits briefBits(const ProgramSurvey &survey, Pulses pulses = Pulses::Once);

/// A pulse of one turn, as IMPULSOS gives, or a counter that has come to its end: it begins anew by
/// itself.
bool givesPulses(const Programa61 &programa, const ProgramSurvey::Block &block);

/// The code that a comparison waits for in one of the keypad's registers; empty: in none, or that
/// of no key.
std::optional<int> comparedKey(const ProgramSurvey &survey, const ProgramSurvey::Block &block,
                               Cell codeRegister);
/// The block is true when a key was just pressed, or let go: that one, or any of several.
bool findsKey(const ProgramSurvey &survey, const ProgramSurvey::Block &block);

/// An edge found by a block, or an edge and something else.
bool makesEdge(const Programa61 &programa, const ProgramSurvey::Block &block,
               const BriefBits &bits);
