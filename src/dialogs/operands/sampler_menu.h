#pragma once

#include "platform/prompts.h"

struct Workbench;

/// "Muestreo: ...": what starts each turn of the fast group, and what else could.
Prompts::Item samplerMenu(Workbench &workbench);
