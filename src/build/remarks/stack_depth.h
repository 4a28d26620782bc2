#pragma once

#include <QString>

/// The most bytes that a built program may have on the processor's stack at once, the deepest of
/// its interrupts on top. It takes all ways for possible, whatever their conditions say.
int deepestStack(const QString &assembly);
