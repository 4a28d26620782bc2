#pragma once

#include "build/resources/build_context.h"

/// The tasks of a group work in several turns of a faster one. A display that is served there would
/// also show what a later task of the same turn replaces: some letters of each message. One that is
/// served between two fast tasks would never show what the second one presents.
/// `displayAwaits` tells the template the row of the slowest group whose turn has to be over before
/// the display takes what was presented; 0: it shows that at once.
void markPresentations(BuildContext &context);
