#pragma once

#include "project/program_document.h"

/// Through a reset.
bool keepsVariables(const ProgramDocument &program);

/// Blocks that count on the opposite, as `elsewhere`, may start a motor, or forget that it was on.
QString textOnRestart(bool keepsVariables, const QString &elsewhere, const QString &whoseBlocks);
