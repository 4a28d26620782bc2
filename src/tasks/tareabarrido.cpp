#include "tasks/tareabarrido.h"

#include "build/resources/scan_groups.h"
#include "build/resources/scan_tasks.h"
#include "model/configuration/letter_lists.h"
#include "platform/numbers.h"
#include "platform/text.h"

#include <optional>

namespace {

QString frequencyOf(const Sistema61 &sistema, int group) {
    return sistema.Interfaz(group::frequency, groupRow(group));
}

bool servesResource(const Sistema61 &sistema, int group, int resource) {
    constexpr QChar secondSerialPort = u'C';
    const QString marks = sistema.Interfaz(resource, groupRow(group));
    if (resource == group::inputPorts)
        return marks.contains(lowVoltagePort);
    if (resource == group::communication)
        return marks.contains(secondSerialPort);
    return !marks.isEmpty();
}

std::optional<Cell> freeTaskCell(const Sistema61 &sistema, TaskList list) {
    constexpr int half = segment::fastTaskCount / 2;
    constexpr struct {
        Cell first;
        int length;
    } lists[] = {{cell::firstFastTask, half},
                 {cell::firstLateFastTask, half},
                 {{0, row::normalTasks}, segment::scanTasksPerGroup},
                 {{0, row::slowTasks}, segment::scanTasksPerGroup}};
    const auto &[first, length] = lists[int(list)];
    for (int task = 0; task < length; ++task)
        if (const Cell place{first.cell + task, first.row}; sistema[place].isEmpty())
            return place;
    return {};
}

void reschedule(Sistema61 &sistema) {
    countTasks(sistema);
    refreshSlots(sistema);
}

} // namespace

QList<int> runningGroups(const Sistema61 &sistema) {
    QList<int> groups{fastGroup};
    for (int group = normalGroup; group <= slowGroup && !frequencyOf(sistema, group).isEmpty();
         ++group)
        groups.append(group);
    return groups;
}

QString groupCaption(const Sistema61 &sistema, int group) {
    if (group < fastGroup || group > slowGroup)
        return u"Recurso Desactivado"_s;
    return u"Grupo de %1 Hertz (%2)"_s.arg(frequencyOf(sistema, group),
                                           groupNames[group - fastGroup]);
}

int Tareabarrido::buscar(const Sistema61 &sistema, int resource) {
    int slowest = noGroup;
    for (const int group : runningGroups(sistema))
        if (servesResource(sistema, group, resource))
            slowest = group;
    return slowest;
}

void setGroupFrequency(Sistema61 &sistema, int group, const QString &frequency) {
    sistema.Interfaz(group::frequency, groupRow(group), frequency);
    countTasks(sistema);
    layOutSlots(sistema);
}

bool hasRoomForName(const Sistema61 &sistema, TaskList list) {
    return freeTaskCell(sistema, list).has_value();
}

bool hasFreeTick(const Sistema61 &sistema, int group) {
    // The stored slots are those of the last build, if there was one.
    Sistema61 current = sistema;
    reschedule(current);
    const int ticks = wholeNumber(current.Interfaz(group::divider, groupRow(group)));
    const int taken = wholeNumber(current.Interfaz(group::slotCount, groupRow(group)));
    const bool pacesSlowGroup = group == normalGroup && !frequencyOf(sistema, slowGroup).isEmpty();
    return ticks > taken + (pacesSlowGroup ? 1 : 0);
}

bool addTask(Sistema61 &sistema, TaskList list, const QString &name) {
    countTasks(sistema); // names the task that every group has
    const std::optional<Cell> place = freeTaskCell(sistema, list);
    if (!place)
        return false;
    sistema.set(*place, upper(name));
    reschedule(sistema);
    return true;
}

QList<Cell> taskCells(const Sistema61 &sistema, int group) {
    constexpr int rows[] = {row::fastTasks, row::normalTasks, row::slowTasks};
    QList<Cell> cells;
    for (int task = 0; task < segment::scanTasksPerGroup; ++task)
        if (const Cell place{task, rows[group - fastGroup]}; !sistema[place].isEmpty())
            cells.append(place);
    return cells;
}
