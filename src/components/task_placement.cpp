#include "components/task_placement.h"

#include "build/resources/scan_tasks.h"
#include "components/name_check.h"
#include "components/task_places.h"
#include "model/configuration/repeated_names.h"
#include "platform/prompts.h"
#include "project/block_meaning.h"

#include <algorithm>

namespace {

bool holdsHalf(const Programa61 &programa, int segment, const TextTable &rows) {
    QList<QStringList> present = meaningOf(programa, segment),
                       wanted = meaningOf(rows, 0, rows.rows());
    constexpr int operandsAt = 2;
    wanted.removeIf(
        [](const QStringList &row) { return row.mid(operandsAt).join(u""_s).isEmpty(); });
    const auto held = std::ranges::count_if(
        wanted, [&](const QStringList &row) { return present.removeOne(row); });
    return held > 0 && 2 * held >= wanted.size();
}

bool isTaskOfComponent(const Pasting &paste, const QString &name) {
    return std::ranges::any_of(paste.component.Objeto, [&](const ComponentBlock &block) {
        return block.kind == ComponentBlock::task && paste.valueOf(block.number) == name;
    });
}

/// The one that bears its name, or that an earlier paste or the user has given another.
std::optional<int> taskHere(const Pasting &paste, const QString &name, int group,
                            const TextTable &rows) {
    const Sistema61 &sistema = paste.target.sistema;
    const Programa61 &programa = paste.target.programa;
    std::optional<int> renamed;
    for (const int other : runningGroups(sistema))
        for (const Cell task : taskCells(sistema, other)) {
            const int segment = segmentNamedIn(task).value();
            if (sistema[task] == name && !isGivenTaskName(name)
                && (other == group || holdsRows(programa, segment, rows)))
                return segment;
            if (!isTaskOfComponent(paste, sistema[task]) && !paste.filledSheets.contains(segment)
                && meaningOf(programa, segment) == meaningOf(rows, 0, rows.rows()))
                renamed = segment;
        }
    return renamed;
}

/// By its name a later version will find it.
void nameFirstTask(Pasting &paste, int segment, const QString &name) {
    Sistema61 &sistema = paste.target.sistema;
    const std::optional<Cell> place = taskNameCell(segment);
    if (place && isGivenTaskName(sistema[*place]) && !findName(sistema, name)
        && !paste.promised.contains(name)
        && paste.target.programa.Mapa(Programa61::RowCount, segment) == 0)
        sistema.set(*place, name);
}

std::optional<BlockPlace> placeOfNewTask(Pasting &paste, const Registroconfiguracion &record,
                                         TaskList list, int group, bool isFaster) {
    Sistema61 &sistema = paste.target.sistema;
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

} // namespace

std::optional<BlockPlace> placeOfTask(Pasting &paste, const Registroconfiguracion &record,
                                      const TextTable &rows) {
    Sistema61 &sistema = paste.target.sistema;
    const int own = record.segment().value();
    const std::optional<TaskList> list = listOfTask(own);
    const int wanted = list == TaskList::Slow     ? slowGroup
                       : list == TaskList::Normal ? normalGroup
                                                  : fastGroup;
    const int group = std::min(wanted, runningGroups(sistema).last());
    countTasks(sistema);
    if (const auto here = list ? taskHere(paste, record.value, group, rows) : std::nullopt)
        return BlockPlace{*here, nameOfTask(sistema, *here)};
    if (group == wanted && !nameOfTask(sistema, own).isEmpty()) {
        nameFirstTask(paste, own, record.value);
        return BlockPlace{own, nameOfTask(sistema, own)};
    }
    if (!list)
        return {};
    if (group == wanted)
        return placeOfNewTask(paste, record, *list, group, false);
    return placeOfNewTask(
        paste, record, group == normalGroup ? TaskList::Normal : TaskList::Previous, group, true);
}

bool holdsRows(const Programa61 &programa, int segment, const TextTable &rows) {
    const QList<QStringList> present = meaningOf(programa, segment),
                             wanted = meaningOf(rows, 0, rows.rows());
    return std::search(present.cbegin(), present.cend(), wanted.cbegin(), wanted.cend())
           != present.cend();
}

bool isNamesake(const Pasting &paste, int segment, const QString &task) {
    return nameOfTask(paste.target.sistema, segment) == task && listOfTask(segment)
           && !isGivenTaskName(task) && !paste.filledSheets.contains(segment)
           && paste.target.programa.Mapa(Programa61::RowCount, segment) > 0;
}

bool holdsOtherVersion(const Pasting &paste, int segment, const QString &task,
                       const TextTable &rows) {
    return isNamesake(paste, segment, task) || holdsHalf(paste.target.programa, segment, rows);
}
