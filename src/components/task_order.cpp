#include "components/task_order.h"

#include "build/codegen/task_effects.h"
#include "components/block_placement.h"
#include "components/present_tasks.h"
#include "components/task_places.h"
#include "project/block_meaning.h"

#include <algorithm>
#include <utility>

namespace {

/// Records of tasks are numbered as they are added. Without a segment: the task for the cursor.
std::pair<std::optional<int>, int> turnOf(const Registroconfiguracion &task) {
    return {task.segment(), task.number};
}

/// A task of the component with the places that it has in the program.
struct PlacedTask {
    Registroconfiguracion record;
    QList<TaskPlace> places;
};

bool runsBefore(const TaskPlace &one, const TaskPlace &other) {
    return std::pair(turnOfTask(one.segment), one.line)
           < std::pair(turnOfTask(other.segment), other.line);
}

QList<int> rowsOf(const Programa61 &programa, const PlacedTask &task) {
    QList<int> rows;
    for (const TaskPlace &place : task.places)
        for (const QList<int> &line : linesOf(programa, place.segment).mid(place.line, place.count))
            rows += line;
    return rows;
}

QString nameHere(const Sistema61 &sistema, const PlacedTask &task) {
    const QString sheet = nameOfTask(sistema, task.places.first().segment);
    const QString &name = task.record.value;
    return name == sheet ? sheet : u"%1 (en %2)"_s.arg(name, sheet);
}

} // namespace

bool isBehind(const Registroconfiguracion &task, const Registroconfiguracion &other) {
    return listOfTask(task.segment().value()) == listOfTask(other.segment().value())
           && turnOf(task) > turnOf(other);
}

QList<ComponentBlock> inPastingOrder(const Pasting &paste) {
    QList<ComponentBlock> blocks = paste.component.Objeto;
    std::ranges::stable_sort(blocks, {}, [&](const ComponentBlock &block) {
        const Registroconfiguracion *record = paste.record(block.number);
        return record && block.kind == ComponentBlock::task
                   ? turnOf(*record)
                   : std::pair(std::optional(Programa61::Cantidadtareas), 0);
    });
    return blocks;
}

QStringList tasksInOtherOrder(const Pasting &paste) {
    const Sistema61 &sistema = paste.target.sistema;
    QList<PlacedTask> tasks;
    for (const ComponentBlock &block : paste.component.Objeto)
        if (const std::optional<int> own = ownSheet(paste, block); own && listOfTask(*own)) {
            QList<TaskPlace> places =
                placesOfTask(paste, paste.target.programa, block, boundRows(paste, block));
            places.removeIf([&](const TaskPlace &place) {
                return groupOfTask(place.segment) != groupHere(sistema, *own);
            });
            if (!places.isEmpty())
                tasks += {*paste.record(block.number), places};
        }
    const TaskEffects effects(sistema, paste.target.programa);
    const auto matters = [&](const PlacedTask &task, const PlacedTask &other) {
        return effects.areLinked(rowsOf(paste.target.programa, task),
                                 rowsOf(paste.target.programa, other));
    };
    QStringList names;
    for (const PlacedTask &task : std::as_const(tasks)) {
        const PlacedTask *last = nullptr; // of those that it has to follow
        for (const PlacedTask &other : std::as_const(tasks))
            if (isBehind(task.record, other.record)
                && runsBefore(task.places.last(), other.places.first())
                && (!last || runsBefore(last->places.first(), other.places.first()))
                && matters(task, other))
                last = &other;
        if (last)
            names += u"%1, Detrás de %2"_s.arg(nameHere(sistema, task), nameHere(sistema, *last));
    }
    return names;
}
