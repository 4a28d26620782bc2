#pragma once

#include "components/pasting.h"

/// Asks the user what a record that the component leaves open stands for: something that the
/// program has, or something new.
BoundRecord bindExternal(Pasting &paste, Registroconfiguracion record);
