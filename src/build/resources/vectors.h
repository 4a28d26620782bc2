#pragma once

#include "build/resources/prepared.h"
#include "model/configuration/sistema61.h"

#include <optional>

/// The bytes that the length of an array tells, "12" or "$0C". Nothing: it does not tell them.
std::optional<int> bytesOfLength(const QString &length);

/// Puts the flash buffer behind the user's vectors when the firmware needs one, and takes it away
/// when not. A list without room for it is refused (`Prepared::Errorconfigura`).
void Organizavectores(Sistema61 &sistema, Prepared &prepared);
