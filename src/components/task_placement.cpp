#include "components/task_placement.h"

#include "build/resources/scan_tasks.h"
#include "components/name_check.h"
#include "components/task_places.h"
#include "model/configuration/repeated_names.h"
#include "platform/prompts.h"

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

} // namespace

std::optional<BlockPlace> placeOfTask(Pasting &paste, const Registroconfiguracion &record) {
    const Sistema61 &sistema = paste.target.sistema;
    const int own = record.segment().value();
    const int group = groupHere(sistema, own);
    if (group != noGroup && !isGivenTaskName(record.value))
        for (const Cell task : taskCells(sistema, group))
            if (sistema[task] == record.value)
                return BlockPlace{segmentNamedIn(task).value(), record.value};
    if (group == groupOfTask(own) && !nameOfTask(sistema, own).isEmpty()) {
        nameFirstTask(paste, own, record.value);
        return BlockPlace{own, nameOfTask(sistema, own)};
    }
    return group == noGroup ? std::nullopt : placeOfNewTask(paste, record, group);
}
