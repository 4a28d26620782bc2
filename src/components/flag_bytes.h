#pragma once

#include "components/pasting.h"

// Blocks may clear, copy or compare a byte with all its flags, and so count on the bits of these.

/// Finds the byte for the flags of one that the component's blocks use so, before the first of them
/// gets its bit under this name: the one where the program has some of them in their bits, or uses
/// it in the same parts. When it has only others in these bits, they get a byte of their own.
void settleFlagByte(Pasting &paste, const Registroconfiguracion &flag, const QString &name);

/// How blocks use bytes that still have other flags now than they were drawn for.
QStringList usesOfChangedFlags(const Pasting &paste);
