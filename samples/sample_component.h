#pragma once

#include "sample_program.h"

/// The first task of the open program as a component, with the program's documentation as its help.
/// `atCursor`: its blocks go where the user puts them.
QString sampleComponent(Workbench &workbench, const OpenNames &open, bool atCursor);

/// All modules of the open program as a library.
QString sampleLibrary(Workbench &workbench);
