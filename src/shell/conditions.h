#pragma once

#include "shell/desk.h"

// When commands can run: what more than one of them asks.

bool inAssemblyMode(const Desk &desk);
bool inProgramMode(const Desk &desk);
bool hasProgram(const Desk &desk);
bool showsSheet(const Desk &desk);
bool canUndo(const Desk &desk);
/// The user is in the middle of something that the toolbar would disturb.
bool isLocked(const Desk &desk);
