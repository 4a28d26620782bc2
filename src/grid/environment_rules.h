#pragma once

#include "build/resources/board.h"
#include "model/configuration/cells.h"

/// What an option of this computer becomes when this is typed: a number in its range, or its usual
/// value. The board takes the trim of the oscillator at once.
QString acceptedOption(Cell option, const QString &typed, Board &board);
