#include "components/task_placement.h"

#include "build/resources/scan_tasks.h"
#include "components/block_placement.h"
#include "components/name_check.h"
#include "components/present_tasks.h"
#include "components/task_order.h"
#include "components/task_places.h"
#include "model/configuration/repeated_names.h"
#include "platform/prompts.h"

#include <algorithm>

namespace {

/// By its name a later version will find it.
void nameFirstTask(Pasting &paste, int segment, const QString &name) {
    Sistema61 &sistema = paste.target.sistema;
    const std::optional<Cell> place = taskNameCell(segment);
    if (place && isGivenTaskName(sistema[*place]) && !findName(sistema, name)
        && !paste.promised.contains(name)
        && paste.target.programa.Mapa(Programa61::RowCount, segment) == 0)
        sistema.set(*place, name);
}

/// A program that lacks its group runs it in the slowest one that it has.
std::optional<BlockPlace> placeOfNewTask(Pasting &paste, const Registroconfiguracion &record,
                                         int group) {
    Sistema61 &sistema = paste.target.sistema;
    const TaskList own = listOfTask(record.segment().value()).value();
    const bool isFaster = group != groupOfTask(record.segment().value());
    const TaskList list = !isFaster              ? own
                          : group == normalGroup ? TaskList::Normal
                                                 : TaskList::Previous;
    if (!hasRoomForName(sistema, list) || (group != fastGroup && !hasFreeTick(sistema, group)))
        return {};
    const QString name = Verificaoperando(paste, record, record.value);
    const QList<Cell> before = taskCells(sistema, group);
    addTask(sistema, list, name);
    for (const Cell task : taskCells(sistema, group))
        if (!before.contains(task)) {
            if (isFaster)
                paste.prompts.message(
                    {.text = u"La Tarea %1 Era de un Grupo Más Lento, que Este Programa No Tiene: "
                             "lo que Hace en Cada Vuelta va Aquí Más Rápido"_s.arg(name)});
            return BlockPlace{segmentNamedIn(task).value(), name};
        }
    return {};
}

std::optional<int> sheetNamedAs(const Sistema61 &sistema, const Registroconfiguracion &record) {
    const int group = groupHere(sistema, record.segment().value());
    if (group != noGroup && !isGivenTaskName(record.value))
        for (const Cell task : taskCells(sistema, group))
            if (sistema[task] == record.value)
                return segmentNamedIn(task);
    return {};
}

/// Segments of the program with tasks of the component: the last one that has to run before this
/// one, and the first that has to run after it.
struct Neighbours {
    std::optional<int> previous, next;
};

Neighbours neighboursOf(const Pasting &paste, const Registroconfiguracion &task) {
    Neighbours found;
    for (const auto &[record, sheet] : paste.taskSheets.asKeyValueRange()) {
        const Registroconfiguracion &other = *paste.record(record);
        const int turn = turnOfTask(sheet);
        if (groupOfTask(sheet) != groupHere(paste.target.sistema, task.segment().value()))
            continue;
        if (isBehind(task, other) && (!found.previous || turn > turnOfTask(*found.previous)))
            found.previous = sheet;
        if (isBehind(other, task) && (!found.next || turn < turnOfTask(*found.next)))
            found.next = sheet;
    }
    return found;
}

std::optional<BlockPlace> placeBetween(Pasting &paste, const Registroconfiguracion &record,
                                       const Neighbours &neighbours) {
    const Sistema61 &sistema = paste.target.sistema;
    const int own = record.segment().value(), group = groupHere(sistema, own);
    const auto &[previous, next] = neighbours;
    const auto isBehindPrevious = [&](int sheet) {
        return !previous || turnOfTask(sheet) >= turnOfTask(*previous);
    };
    const std::optional<int> namesake = sheetNamedAs(sistema, record);
    if (namesake && isBehindPrevious(*namesake))
        return BlockPlace{*namesake, record.value};
    if (group == groupOfTask(own) && !nameOfTask(sistema, own).isEmpty() && isBehindPrevious(own)
        && (!next || turnOfTask(own) < turnOfTask(*next))) {
        nameFirstTask(paste, own, record.value);
        return BlockPlace{own, nameOfTask(sistema, own)};
    }
    if (!next && !namesake)
        if (const std::optional<BlockPlace> added = placeOfNewTask(paste, record, group))
            return added;
    if (previous)
        return BlockPlace{*previous, nameOfTask(sistema, *previous)};
    if (next)
        return BlockPlace{*next, nameOfTask(sistema, *next),
                          paste.target.programa.Mapa(Programa61::FirstRow, *next)};
    return {};
}

} // namespace

void findTasks(Pasting &paste) {
    const Sistema61 &sistema = paste.target.sistema;
    for (const ComponentBlock &block : paste.component.Objeto) {
        const std::optional<int> own = ownSheet(paste, block);
        if (!own || !listOfTask(*own))
            continue;
        const QList<TaskPlace> places =
            placesOfTask(paste, paste.blocksBefore, block, boundRows(paste, block));
        const auto here =
            std::ranges::find(places, groupHere(sistema, *own),
                              [](const TaskPlace &place) { return groupOfTask(place.segment); });
        if (here != places.end())
            paste.taskSheets[block.number] = here->segment;
        else if (const auto namesake = sheetNamedAs(sistema, *paste.record(block.number));
                 namesake && places.isEmpty())
            paste.taskSheets[block.number] = *namesake;
    }
}

std::optional<BlockPlace> placeOfTask(Pasting &paste, const Registroconfiguracion &record) {
    const int own = record.segment().value();
    if (!listOfTask(own)) {
        const QString name = nameOfTask(paste.target.sistema, own);
        return name.isEmpty() ? std::nullopt : std::optional(BlockPlace{own, name});
    }
    const std::optional<BlockPlace> place =
        placeBetween(paste, record, neighboursOf(paste, record));
    if (place)
        paste.taskSheets[record.number] = place->segment;
    return place;
}
