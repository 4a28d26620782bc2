#include "model/program/segment_lists.h"

#include "model/program/rows.h"

namespace {

constexpr int routinesInGroup = 10;

void moveBlocks(Programa61 &programa, int from, int to) {
    const int first = programa.Mapa(Programa61::FirstRow, from);
    const int count = programa.Mapa(Programa61::RowCount, from);
    if (count < 1)
        return;
    TextTable rows(Programa61::Campos, count);
    for (int row = 0; row < count; ++row)
        for (int column = 0; column < Programa61::Campos; ++column)
            rows.set(column, row, programa.Main(column, first + row));
    Borrarsegmento(programa, first, first + count - 1, from);
    Insertarsegmento(programa, rows, programa.Mapa(Programa61::FirstRow, to), to);
}

} // namespace

int SegmentList::size() const {
    switch (kind) {
    case SheetKind::EarlyTask:
    case SheetKind::LateTask:
        return segment::fastTaskCount / 2;
    case SheetKind::State:
        return segment::statesPerSequence;
    case SheetKind::Routine:
        return routinesInGroup;
    case SheetKind::Module:
        return segment::moduleCount;
    default:
        return segment::scanTasksPerGroup;
    }
}

NamePlace SegmentList::name(int entry) const {
    switch (kind) {
    case SheetKind::EarlyTask:
        return {{cell::firstFastTask.cell + entry, row::fastTasks}};
    case SheetKind::LateTask:
        return {{cell::firstLateFastTask.cell + entry, row::fastTasks}};
    case SheetKind::NormalTask:
        return {{entry, row::normalTasks}};
    case SheetKind::SlowTask:
        return {{entry, row::slowTasks}};
    case SheetKind::State:
        return {{entry, part}, true};
    case SheetKind::Routine:
        return {routineName(part * routinesInGroup + entry)};
    default:
        return {moduleName(entry)};
    }
}

int SegmentList::segment(int entry) const {
    switch (kind) {
    case SheetKind::EarlyTask:
        return segment::fastTask(entry);
    case SheetKind::LateTask:
        return segment::fastTask(segment::fastTaskCount / 2 + entry);
    case SheetKind::NormalTask:
        return segment::normalTasks + entry;
    case SheetKind::SlowTask:
        return segment::slowTasks + entry;
    case SheetKind::State:
        return segment::firstState(part) + entry;
    case SheetKind::Routine:
        return segment::routines + part * routinesInGroup + entry;
    default:
        return segment::module(entry);
    }
}

const QList<SegmentList> &segmentLists() {
    static const QList<SegmentList> lists = [] {
        QList<SegmentList> all{{SheetKind::EarlyTask},
                               {SheetKind::LateTask},
                               {SheetKind::NormalTask},
                               {SheetKind::SlowTask}};
        for (int sequence = 0; sequence < segment::sequenceCount; ++sequence)
            all.append({SheetKind::State, sequence});
        for (int group = 0; group < segment::routineCount / routinesInGroup; ++group)
            all.append({SheetKind::Routine, group});
        all.append({SheetKind::Module});
        return all;
    }();
    return lists;
}

QList<SegmentList> segmentLists(SheetKind kind) {
    QList<SegmentList> lists = segmentLists();
    lists.removeIf([kind](const SegmentList &list) { return list.kind != kind; });
    return lists;
}

bool hasBlocks(const Programa61 &programa, const SegmentList &list, int entry) {
    return programa.Mapa(Programa61::RowCount, list.segment(entry)) > 0;
}

QStringList namesOf(const Sistema61 &sistema, const SegmentList &list) {
    QStringList names;
    for (int entry = 0; entry < list.size(); ++entry) {
        const QString name = textAt(sistema, list.name(entry));
        if (name.isEmpty())
            break;
        names.append(name);
    }
    return names;
}

QList<int> namedSegments(const Sistema61 &sistema, const SegmentList &list) {
    QList<int> segments;
    for (int entry = 0, named = int(namesOf(sistema, list).size()); entry < named; ++entry)
        segments.append(list.segment(entry));
    return segments;
}

QList<int> entriesInUse(const Sistema61 &sistema, const Programa61 &programa,
                        const SegmentList &list) {
    const qsizetype named = namesOf(sistema, list).size();
    QList<int> entries;
    for (int entry = 0; entry < list.size(); ++entry)
        if (entry < named || hasBlocks(programa, list, entry))
            entries.append(entry);
    return entries;
}

bool closeSegmentLists(Sistema61 &sistema, Programa61 &programa) {
    bool moved = false;
    for (const SegmentList &list : segmentLists()) {
        int free = 0;
        for (int entry = 0; entry < list.size(); ++entry) {
            const QString name = textAt(sistema, list.name(entry));
            if (name.isEmpty() && !hasBlocks(programa, list, entry))
                continue;
            if (entry != free) {
                setTextAt(sistema, list.name(free), name);
                setTextAt(sistema, list.name(entry), {});
                moveBlocks(programa, list.segment(entry), list.segment(free));
                moved = true;
            }
            ++free;
        }
    }
    return moved;
}
