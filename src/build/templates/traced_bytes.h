#pragma once

#include "build/resources/build_context.h"

/// A template line "ENTRA_:→TZ.B→1" reserves a byte that the tracer reads from the running chip.
/// The line becomes an ordinary one, and the byte gets its place in the trace map. Any other line
/// stays as it is.
void recordTracedByte(BuildContext &context, QString &line);
