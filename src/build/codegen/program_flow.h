#pragma once

#include "build/resources/alias_table.h"
#include "build/resources/scan_groups.h"
#include "model/program/segments.h"

#include <array>
#include <bitset>
#include <optional>

/// Who runs a piece of the program: a bit for each scan group, the fast one first, and behind them
/// one for each interrupt.
using Runners = unsigned;

inline constexpr int scanGroupCount = int(std::size(scanGroups));
constexpr Runners groupBit(int group) {
    return 1u << group;
}
/// The scan groups that are slower than that one. What lasts one turn there has mostly gone before
/// they look.
constexpr Runners groupsSlowerThan(int group) {
    return groupBit(scanGroupCount) - groupBit(group + 1);
}
constexpr bool areSlowerThan(int group, Runners runners) {
    return runners != 0 && (runners & ~groupsSlowerThan(group)) == 0;
}
constexpr Runners interruptBit(int vector) {
    return 1u << (scanGroupCount + vector - 1);
}
/// Both can be true of a routine that tasks and interrupts share.
constexpr bool someAreGroups(Runners runners) {
    return runners % interruptBit(1) != 0;
}
constexpr bool someAreInterrupts(Runners runners) {
    return runners >= interruptBit(1);
}

/// -1: they are all interrupts.
constexpr int slowestGroupOf(Runners runners) {
    int group = scanGroupCount - 1;
    while (group >= 0 && !(runners & groupBit(group)))
        --group;
    return group;
}

/// Interrupts run routines of the user's, so those may come between any two instructions.
bool servesInterrupts(const Sistema61 &sistema);

/// Where a routine or a functional module has its name. Nothing: it is neither.
std::optional<Cell> nameOfCalled(int segment);

/// The rows of a segment's blocks, without those that are commented out or removed.
QList<int> blocksIn(const Programa61 &programa, int segment);

/// The scan groups that the program has.
Runners groupsIn(const Sistema61 &sistema);

/// A block that runs another segment: a routine, a module, or a state.
struct SegmentCall {
    int from, to; ///< segments
    int row;
};
QList<SegmentCall> callsOf(const Sistema61 &sistema, const Programa61 &programa,
                           const AliasTable &aliases);

using Segments = std::bitset<segment::count>;
using CalledSegments = std::array<Segments, segment::count>; ///< by the segment that calls them
CalledSegments calledSegments(const QList<SegmentCall> &calls);
/// These segments and all that run because of them.
Segments reachedFrom(Segments segments, const CalledSegments &called);

/// The names by which blocks call segments.
AliasTable namesOfCalled(const Sistema61 &sistema);
/// The segments of the program that these rows run, which may still stand in another one.
Segments segmentsRunBy(const Sistema61 &sistema, const Programa61 &programa,
                       const Programa61 &blocks, const QList<int> &rows);

/// The runners of each segment, those who come there by calls too.
using ProgramFlow = std::array<Runners, segment::count>;
ProgramFlow flowOf(const Sistema61 &sistema, const Programa61 &programa, const AliasTable &aliases);

/// All that somebody runs, be it only a setting or the user's own assembly.
Segments runningSegments(const Sistema61 &sistema, const Programa61 &programa,
                         const AliasTable &aliases);

/// A routine or a functional module that nothing else in the program names: it does no harm,
/// whatever its blocks say.
bool isForgotten(const Sistema61 &sistema, const Programa61 &programa, int segment);

/// A task of a scan group, as opposed to what it calls.
bool isScanTask(int segment);

/// The tasks of a group that does not run get no code.
bool isIdleTask(int segment, Runners runners);

/// A segment that gets code, as the checks of its blocks go through it.
struct CodedSheet {
    Runners runners;
    bool runs; ///< somebody comes there, be it only from the user's own assembly
    QList<int> rows;
};
QList<CodedSheet> codedSheets(const Sistema61 &sistema, const Programa61 &programa,
                              const AliasTable &aliases);
