#pragma once

#include "tree/nodosarbol.h"

struct Workbench;

// --- The project tree

/// Builds it anew. `Servicios61::treeChanged` does so, and edited() emits that.
void Armaarbol(Workbench &workbench);
/// The same, and goes to a key unless that is empty.
void Arbolpresente(Workbench &workbench, const QString &key);

const Nodosarbol &projectTree(const Workbench &workbench);
/// The node of `Menuactual`; one that does not exist when no window is active.
Nodoarbol currentNode(const Workbench &workbench);
NodeType Tipomenuactual(const Workbench &workbench);

// --- Going somewhere

/// Goes to a key of the project tree: the main window opens what stands behind it. A sheet brings
/// the explorer to its tab; other places leave the tab as it is.
void Seleccionamenu(Workbench &workbench, const QString &key);

/// Goes to the first task, unless a sheet is shown: before commands that rewrite what the other
/// windows hold.
void returnToSheets(Workbench &workbench);

/// Another tab of the explorer: the windows of the one before close, and the place last visited on
/// the new one opens.
void selectTab(Workbench &workbench, Tab tab);
/// The same with the tab of a key, but never the debugging tab.
void selectTabOf(Workbench &workbench, const QString &key);
/// The user has closed the window of a tab: he is back at the sheets, or, while he edits a
/// component, at the configuration.
void leaveDismissedPlace(Workbench &workbench);

/// Lists the sheets visited, and goes to the one that the user picks.
void Controlventanas(Workbench &workbench);

/// Opens the diagram of the sequence whose state is shown.
void Dibujaestados(Workbench &workbench);

// --- Keeping track

/// The main window tells which place its active child shows; empty: none.
void arriveAt(Workbench &workbench, const QString &key);
/// The tabs' last places and the history belong to the program that was open before.
void forgetPlaces(Workbench &workbench);
