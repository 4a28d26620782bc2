#pragma once

#include "build/resources/build_context.h"

/// The lines of a chip-library section that begin with ";" and whose conditions hold, each closed
/// by CR LF. Among them are the lines of the conditions that lead into a part that is taken.
QString Recuperasignacion(BuildContext &context, const QString &title);
