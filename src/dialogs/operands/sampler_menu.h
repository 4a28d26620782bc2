#pragma once

#include "platform/prompts.h"

struct Workbench;

/// "Muestreo: ...": what starts each turn of the fast group, and what else could.
Prompts::Item samplerMenu(Workbench &workbench);

/// For the sampler that only waits. Nothing: the user gave up, or his answer is of no use.
std::optional<QString> askBusCycles(Prompts &prompts);
