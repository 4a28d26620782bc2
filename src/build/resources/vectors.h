#pragma once

#include "build/resources/prepared.h"
#include "model/configuration/sistema61.h"

/// Puts the flash buffer behind the user's vectors when the firmware needs one, and takes it away
/// when not. A list without room for it is refused (`Prepared::Errorconfigura`).
void Organizavectores(Sistema61 &sistema, Prepared &prepared);
