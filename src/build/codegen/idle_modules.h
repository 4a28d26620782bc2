#pragma once

#include "build/resources/build_context.h"

#include <QHash>

/// The timers, their channels and the time base module have registers when they are switched off,
/// too, but what a block does with them has no effect. Answers what the build says of each, by the
/// operand as the assembler takes it. A module that the program sets up by itself is its own
/// affair.
QHash<QString, QString> refusalsOfIdleModules(const BuildContext &context);

/// The register of a channel that paces tasks has the time of the next turn, and without the timer
/// that paces the fast group the whole program stands still. Answers the same for blocks that write
/// there.
QHash<QString, QString> refusalsOfPacingTimers(const BuildContext &context);
