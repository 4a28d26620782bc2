#pragma once

#include "model/configuration/sistema61.h"
#include "model/program/programa61.h"
#include "platform/rich_text.h"

/// Cells of each configuration row that hold its settings. Behind them stand options; the row takes
/// only `peripheralOptions` along.
inline constexpr int settingCells = 36;

/// All that a program document holds.
struct ProgramDocument {
    Sistema61 sistema;
    Programa61 programa;
    RichText documentacion;
};
