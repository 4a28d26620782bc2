#pragma once

#include "platform/prompts.h"

struct Workbench;

/// What the menu of the configuration grid offers at its current cell while a component is edited.
QList<Prompts::Item> componentItems(Workbench &workbench);
