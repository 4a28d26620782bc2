#pragma once

#include "model/configuration/sistema61.h"
#include "model/program/programa61.h"
#include "platform/rich_text.h"

/// All that a program document holds.
struct ProgramDocument {
    Sistema61 sistema;
    Programa61 programa;
    RichText documentacion;
};
