#pragma once

#include "model/configuration/repeated_names.h"

#include <QStringList>

class Programa61;

enum class SheetKind { EarlyTask, LateTask, NormalTask, SlowTask, State, Routine, Module };

/// A list of the names of tasks, states, routines or functional modules. Each entry has a segment,
/// which holds its blocks. A list ends at its first entry without a name: what stands behind that
/// is not built, so no gap may stay.
struct SegmentList {
    SheetKind kind;
    int part = 0; ///< the sequence of the states, the scan group of the routines

    int size() const;
    NamePlace name(int entry) const;
    int segment(int entry) const;
};

/// All of them, and those of a kind.
const QList<SegmentList> &segmentLists();
QList<SegmentList> segmentLists(SheetKind kind);

bool hasBlocks(const Programa61 &programa, const SegmentList &list, int entry);

/// The names of a list as they are stored, and the segments that they name.
QStringList namesOf(const Sistema61 &sistema, const SegmentList &list);
QList<int> namedSegments(const Sistema61 &sistema, const SegmentList &list);

/// The entries that have a name in the list, and those that have blocks, wherever they stand.
QList<int> entriesInUse(const Sistema61 &sistema, const Programa61 &programa,
                        const SegmentList &list);

/// Moves all entries with a name or blocks up to the places before them that have neither. False:
/// there were none.
bool closeSegmentLists(Sistema61 &sistema, Programa61 &programa);
