#pragma once

#include "build/resources/prepared.h"
#include "model/configuration/sistema61.h"
#include "model/program/programa61.h"

#include <optional>

// The normal and the slow group of tasks run in slots, one slot at each tick of the next faster
// group. A compile counts the tasks, lays out the slots and spreads the tasks, in this order.

/// Tasks of the normal or the slow group, as countTasks() would find them; 0: it does not run.
int tasksOfGroup(const Sistema61 &sistema, int groupRow);

/// The first fast task is named before the user has asked for it. Without blocks it is none.
inline const QString firstFastTaskName = u"PreTarea_Rápida 1"_s;
bool isNameOfNewProgram(const QString &task);

/// Those that a group has before the user names one.
inline const QString firstNormalTaskName = u"Tarea_Normal 0"_s,
                     firstSlowTaskName = u"Tarea_Lenta 0"_s;
/// No user has chosen the name, so it tells nothing of what the task does.
bool isGivenTaskName(const QString &task);

/// A build takes the name of the first fast task while that has no blocks. Once it has some, by an
/// undo or through a sheet that was still open, it needs one again, or nothing would lead to them.
void nameFirstFastTask(Sistema61 &sistema, const Programa61 &programa);

/// Counts the tasks of each group. A group that runs has one task at least.
void countTasks(Sistema61 &sistema);

/// Writes what runs in each slot of the normal and the slow group, or of the group in `onlyRow`. A
/// group that needs more slots than it has ticks is slowed down. Its frequency becomes the one that
/// it gets, in whole hertz.
void layOutSlots(Sistema61 &sistema, std::optional<int> onlyRow = {});

/// The same for who tells the user nothing: the groups keep their frequencies. The next build gives
/// them others, and tells it.
void refreshSlots(Sistema61 &sistema);

/// Gives back the frequencies that the user had before a build that was refused: of the slower
/// groups and of the time base.
void keepFrequencies(Sistema61 &sistema, const Sistema61 &before);

/// How often a group runs. It does so in every so many turns of the next faster one, which need not
/// give the frequency that was asked for: 750 hertz cannot be divided into 100.
double turnsInSecond(const Sistema61 &sistema, int groupRow);

/// Spreads the tasks over the slots that are left for them, by their size.
void spreadTasks(const Sistema61 &sistema, const Programa61 &programa, TaskGroups &tasks);
