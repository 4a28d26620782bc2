#pragma once

#include "platform/prompts.h"

struct Workbench;

/// "Agregar Módulos al Programa": a routine, a functional module, an interrupt's routine, a
/// sequence, or states. These go to the sequence of the active window, or else to any.
Prompts::Item moduleMenu(Workbench &workbench);
