#pragma once

#include "model/configuration/cells.h"
#include "tasks/tareabarrido.h"

#include <QString>

#include <optional>

class Sistema61;

/// The segment of the task, routine or module whose name stands in a cell.
std::optional<int> segmentNamedIn(Cell name);

/// Where the name of a task of a scan group stands.
std::optional<Cell> taskNameCell(int segment);

/// The how manieth of its group it is: they run in this order.
int turnOfTask(int segment);

/// Empty: the program has no such task.
QString nameOfTask(const Sistema61 &sistema, int segment);

/// Nothing: the segment is no task of a scan group.
std::optional<TaskList> listOfTask(int segment);

/// The scan group of a task, or `noGroup` for a sheet that runs once.
int groupOfTask(int segment);
/// The one that runs it in this program: the slowest, where its own is missing.
int groupHere(const Sistema61 &sistema, int segment);
