#pragma once

#include "model/configuration/sistema61.h"

#include <QList>

// The firmware runs the user's tasks, and serves the chip's devices, in three scan groups. They are
// known by a number, which the dialogs show and store.

inline constexpr int noGroup = 0, fastGroup = 1, normalGroup = 2, slowGroup = 3;

/// Row of a group in the configuration table.
constexpr int groupRow(int group) {
    return row::fastGroup + group - fastGroup;
}

/// The groups that exist, the fastest first. The slow one counts only beside the normal one.
QList<int> runningGroups(const Sistema61 &sistema);

/// "Grupo de 100 Hertz (Normal)"; for `noGroup`, "Recurso Desactivado".
QString groupCaption(const Sistema61 &sistema, int group);

namespace Tareabarrido {

/// The slowest running group that serves a resource, or `noGroup`. The resource is a cell of the
/// groups' rows: `group::display`. Two cells are shared: `group::inputPorts` stands for the
/// low-voltage monitor here, `group::communication` for the second serial port.
int buscar(const Sistema61 &sistema, int resource);

} // namespace Tareabarrido

/// Gives a group another frequency in hertz. With an empty one, a normal or slow group is gone; its
/// tasks keep their names and blocks.
void setGroupFrequency(Sistema61 &sistema, int group, const QString &frequency);

/// The lists of tasks. The fast group has two: before its devices are served, and after.
enum class TaskList { Previous, Posterior, Normal, Slow };

bool hasRoomForName(const Sistema61 &sistema, TaskList list);
/// Whether the cycle of the normal or slow group has a tick left for one more task.
bool hasFreeTick(const Sistema61 &sistema, int group);

/// Names the next task of a list; its segment exists already. False: the list is full.
bool addTask(Sistema61 &sistema, TaskList list, const QString &name);

/// Where the names of a group's tasks stand.
QList<Cell> taskCells(const Sistema61 &sistema, int group);
