#pragma once

#include "components/pasting.h"

/// Whether a component may write a setting. Where the program has the same peripheral set up in
/// another way, the user is asked, once for all of its settings.
bool mayWriteSetting(Pasting &paste, Cell place);

/// The program's configuration with the peripherals as the component sets them up: what its blocks
/// worked with.
Sistema61 withPeripheralsOfComponent(const Pasting &paste);
