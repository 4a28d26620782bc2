#pragma once

#include "platform/prompts.h"

struct Workbench;

/// The menu of the grid's cell that says what starts each turn of the fast group.
QList<Prompts::Item> Tipomuestreador(Workbench &workbench);
