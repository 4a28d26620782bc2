#include "components/task_placement.h"

#include "build/resources/scan_tasks.h"
#include "components/block_placement.h"
#include "components/name_check.h"
#include "components/present_tasks.h"
#include "components/task_order.h"
#include "components/task_places.h"
#include "model/configuration/repeated_names.h"

#include <algorithm>

namespace {

bool isEarlier(int sheet, int other) {
    return turnOfTask(sheet) < turnOfTask(other);
}

/// Sheets of the program with tasks of the component: the last one that has to run before a new
/// task, and the first one that has to run after it.
struct Neighbours {
    std::optional<int> previous, next;

    bool isBehindPrevious(int sheet) const { return !previous || !isEarlier(sheet, *previous); }
    bool isBeforeNext(int sheet) const { return !next || isEarlier(sheet, *next); }
};

Neighbours neighboursOf(const Pasting &paste, const Registroconfiguracion &task) {
    const int group = groupHere(paste.target.sistema, task.segment().value());
    Neighbours found;
    for (const auto &[record, sheet] : paste.taskSheets.asKeyValueRange()) {
        const Registroconfiguracion &other = *paste.record(record);
        if (groupOfTask(sheet) != group)
            continue;
        if (isBehind(task, other) && (!found.previous || isEarlier(*found.previous, sheet)))
            found.previous = sheet;
        if (isBehind(other, task) && (!found.next || isEarlier(sheet, *found.next)))
            found.next = sheet;
    }
    return found;
}

std::optional<int> sheetNamedAs(const Sistema61 &sistema, const Registroconfiguracion &task) {
    const int group = groupHere(sistema, task.segment().value());
    if (group != noGroup && !isGivenTaskName(task.value))
        for (const Cell name : taskCells(sistema, group))
            if (sistema[name] == task.value)
                return segmentNamedIn(name);
    return {};
}

/// The sheet that the task had in its own program, if that group runs here and has it.
std::optional<int> sameSheet(const Sistema61 &sistema, const Registroconfiguracion &task) {
    const int own = task.segment().value();
    const bool isHere =
        groupHere(sistema, own) == groupOfTask(own) && !nameOfTask(sistema, own).isEmpty();
    return isHere ? std::optional(own) : std::nullopt;
}

/// An empty sheet that the user has given no name gets that of its new task, by which a later
/// version will find it.
void nameEmptySheet(Pasting &paste, int sheet, const QString &name) {
    Sistema61 &sistema = paste.target.sistema;
    const Cell place = taskNameCell(sheet).value();
    if (isGivenTaskName(sistema[place]) && !findName(sistema, name)
        && !paste.promised.contains(name)
        && paste.target.programa.Mapa(Programa61::RowCount, sheet) == 0)
        sistema.set(place, name);
}

/// A program that lacks the group of a task runs it in the slowest one that it has.
TaskList listHere(const Sistema61 &sistema, int own) {
    const int group = groupHere(sistema, own);
    if (group == groupOfTask(own))
        return listOfTask(own).value();
    return group == normalGroup ? TaskList::Normal : TaskList::Previous;
}

/// A new task of the program, behind those that its list has.
std::optional<int> addedSheet(Pasting &paste, const Registroconfiguracion &task) {
    Sistema61 &sistema = paste.target.sistema;
    const int own = task.segment().value(), group = groupHere(sistema, own);
    const TaskList list = listHere(sistema, own);
    if (!hasRoomForName(sistema, list) || (group != fastGroup && !hasFreeTick(sistema, group)))
        return {};
    const QString name = Verificaoperando(paste, task, task.value);
    const QList<Cell> before = taskCells(sistema, group);
    addTask(sistema, list, name);
    const QList<Cell> after = taskCells(sistema, group);
    const auto added =
        std::ranges::find_if_not(after, [&](Cell present) { return before.contains(present); });
    if (added == after.end())
        return {};
    if (group != groupOfTask(own))
        paste.inFasterGroup += name;
    return segmentNamedIn(*added);
}

/// A sheet at whose end the task runs behind those that it follows. It may have to share one with
/// the last of these.
std::optional<int> sheetBehind(Pasting &paste, const Registroconfiguracion &task,
                               const Neighbours &neighbours) {
    const std::optional<int> namesake = sheetNamedAs(paste.target.sistema, task);
    if (namesake && neighbours.isBehindPrevious(*namesake))
        return namesake;
    const std::optional<int> same = sameSheet(paste.target.sistema, task);
    if (same && neighbours.isBehindPrevious(*same) && neighbours.isBeforeNext(*same)) {
        nameEmptySheet(paste, *same, task.value);
        return same;
    }
    if (!namesake && !neighbours.next)
        if (const std::optional<int> added = addedSheet(paste, task))
            return added;
    return neighbours.previous;
}

/// Where the program has the blocks of a task, or else one of its name, which may get them.
std::optional<int> sheetWithTask(const Pasting &paste, const ComponentBlock &block) {
    const Sistema61 &sistema = paste.target.sistema;
    const Registroconfiguracion &task = *paste.record(block.number);
    const QList<TaskPlace> places =
        placesOfTask(paste, paste.blocksBefore, block, boundRows(paste, block));
    if (places.isEmpty())
        return sheetNamedAs(sistema, task);
    const int group = groupHere(sistema, task.segment().value());
    for (const TaskPlace &place : places)
        if (groupOfTask(place.segment) == group)
            return place.segment;
    return {};
}

} // namespace

void findTasks(Pasting &paste) {
    for (const ComponentBlock &block : paste.component.Objeto)
        if (const std::optional<int> own = ownSheet(paste, block); own && listOfTask(*own))
            if (const std::optional<int> sheet = sheetWithTask(paste, block))
                paste.taskSheets[block.number] = *sheet;
}

std::optional<BlockPlace> placeOfTask(Pasting &paste, const Registroconfiguracion &task) {
    const Sistema61 &sistema = paste.target.sistema;
    const int own = task.segment().value();
    if (!listOfTask(own)) {
        const QString name = nameOfTask(sistema, own);
        return name.isEmpty() ? std::nullopt : std::optional(BlockPlace{own, name});
    }
    const Neighbours neighbours = neighboursOf(paste, task);
    const std::optional<int> behind = sheetBehind(paste, task, neighbours);
    const std::optional<int> sheet = behind ? behind : neighbours.next;
    if (!sheet)
        return {};
    paste.taskSheets[task.number] = *sheet;
    BlockPlace place{*sheet, nameOfTask(sistema, *sheet)};
    if (!behind)
        place.row = paste.target.programa.Mapa(Programa61::FirstRow, *sheet);
    return place;
}
