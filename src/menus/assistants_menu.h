#pragma once

#include "platform/prompts.h"

struct Workbench;

/// An item that opens the dialog with this code.
Prompts::Item dialogItem(Workbench &workbench, const QString &text, const QString &code);

/// "Asistentes de Periféricos": the dialogs of the chip's devices.
Prompts::Item assistantsMenu(Workbench &workbench);
