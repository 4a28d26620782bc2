#pragma once

#include "model/configuration/flag_cells.h"
#include "model/configuration/sistema61.h"

#include <QStringList>

// The user's flags are bits of his variables: up to 32 bytes, each with eight names for its bits.

/// The names of all flags.
QStringList Listabanderas(const Sistema61 &sistema);
/// The variables that hold them.
QStringList flagBytes(const Sistema61 &sistema);
/// The list of them ends at the first gap. Flags that have no variable go behind the others. False:
/// there was no gap.
bool closeFlagGaps(Sistema61 &sistema);
/// The eight names of a byte, empty ones too; none at all when the byte holds no flags.
QStringList flagsOf(const Sistema61 &sistema, const QString &byte);

/// Two flags that are one bit, since a variable stands in the list twice, and that variable; for
/// each of those variables.
QList<QStringList> flagsWithOneBit(const Sistema61 &sistema);

/// Lets a variable hold flags. False: there is no room for another one.
[[nodiscard]] bool addFlagByte(Sistema61 &sistema, const QString &byte);
/// The same, and names its bits from bit 0 on.
[[nodiscard]] bool storeFlags(Sistema61 &sistema, const QString &byte, const QStringList &flags);
