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

/// Empty: the program has no such task.
QString nameOfTask(const Sistema61 &sistema, int segment);

/// Nothing: the segment is no task of a scan group.
std::optional<TaskList> listOfTask(int segment);
