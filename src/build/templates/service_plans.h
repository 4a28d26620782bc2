#pragma once

#include "build/resources/build_context.h"
#include "build/resources/service_plan.h"

/// Lets every service of the firmware check its settings and work out what the template places.
/// Answers what cannot work, or an empty text.
QString planServices(BuildContext &context);

/// The pins that a configuration has no use for, "D4" ...
QStringList unusedPins(Sistema61 sistema);

/// What a build will object to in the pins and timers after a change of the configuration, and
/// would not have done before; empty: nothing. So a door can say at once what is wrong.
QString newConflict(const Sistema61 &before, const Sistema61 &after);

/// In the order of their list, without the external addresses.
QList<FlashArray> flashArraysOf(const Sistema61 &sistema);
