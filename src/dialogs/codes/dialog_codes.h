#pragma once

#include "dialogs/framework/dialogo61.h"

/// Every dialog of the program, by the codes that open it.
QList<DialogEntry> dialogCodes();
