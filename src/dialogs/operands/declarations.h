#pragma once

#include "model/program/input_boxes.h"

struct Workbench;

// Each asks for a new name and for what belongs to it, declares it and tells the windows. A name in
// use and a full list are refused in words. Those that answer a text answer the name; empty:
// nothing was declared.

QString declareVariable(Workbench &workbench);
/// Goes on asking for the next one until the user gives none; answers the first.
QString declareVariables(Workbench &workbench);
QString declareVector(Workbench &workbench);
void declareFlashVector(Workbench &workbench);
void declareExternalAddress(Workbench &workbench);
void declareConstant(Workbench &workbench);
void declareDefinition(Workbench &workbench);
// The box of these two offers both kinds, and the user has the last word.
void declareRoutine(Workbench &workbench);
void declareModule(Workbench &workbench, const QString &prompt);

/// Asks for a name, and answers it as names are stored. Its text is empty when there is none that
/// can be used: it must be free, or the one that the question proposes.
InputAnswer askName(Workbench &workbench, const InputQuestion &question);
/// The same for a name that the user has typed elsewhere, and that need not be free.
QString typedName(Workbench &workbench, const QString &typed);
