#pragma once

#include "platform/prompts.h"

struct Workbench;

/// "Declarar Tareas Veloces": an item for each interrupt of the timers, with its routine.
Prompts::Item fastTaskMenu(Workbench &workbench);

/// Asks for an interrupt and gives it a routine, renames that, or switches the interrupt off.
void Activainterrupcion(Workbench &workbench);
