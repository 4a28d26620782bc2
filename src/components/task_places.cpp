#include "components/task_places.h"

#include "model/configuration/sistema61.h"
#include "model/program/segments.h"
#include "platform/text.h"

#include <algorithm>

std::optional<int> segmentNamedIn(Cell name) {
    if (name.cell < 0 || name.cell >= listLength)
        return {};
    switch (name.row) {
    case row::fastTasks:
        return segment::fastTask(name.cell);
    case row::normalTasks:
        return segment::normalTasks + name.cell;
    case row::slowTasks:
        return segment::slowTasks + name.cell;
    case row::modules:
        return segment::module(name.cell);
    case row::moreModules:
        return segment::module(listLength + name.cell);
    }
    for (int routine = 0; routine < segment::routineCount; ++routine)
        if (routineName(routine) == name)
            return segment::routines + routine;
    return {};
}

std::optional<Cell> taskNameCell(int segment) {
    for (const int row : {row::fastTasks, row::normalTasks, row::slowTasks})
        for (int task = 0; task < segment::scanTasksPerGroup; ++task)
            if (segmentNamedIn({task, row}) == segment)
                return Cell{task, row};
    return {};
}

int turnOfTask(int segment) {
    return taskNameCell(segment).value_or(Cell{}).cell;
}

QString nameOfTask(const Sistema61 &sistema, int segment) {
    switch (segment) {
    case segment::preconfiguration:
        return u"PRECONFIGURA"_s;
    case segment::postconfiguration:
        return u"POSTCONFIGURA"_s;
    case segment::coldStart:
        return sistema[cell::integrityBytes].isEmpty() ? QString() : u"ARRANQUE_FRIO"_s;
    case segment::initialization:
        return u"INICIALIZA"_s;
    }
    const std::optional<Cell> place = taskNameCell(segment);
    return place ? sistema[*place] : QString();
}

std::optional<TaskList> listOfTask(int segment) {
    const std::optional<Cell> place = taskNameCell(segment);
    if (!place)
        return {};
    if (place->row == row::fastTasks)
        return place->cell < cell::firstLateFastTask.cell ? TaskList::Previous
                                                          : TaskList::Posterior;
    return place->row == row::normalTasks ? TaskList::Normal : TaskList::Slow;
}

int groupOfTask(int segment) {
    const int group = segment::groupOfTask(segment);
    return group < 0 ? noGroup : fastGroup + group;
}

int groupHere(const Sistema61 &sistema, int segment) {
    return std::min(groupOfTask(segment), runningGroups(sistema).last());
}
