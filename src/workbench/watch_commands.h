#pragma once

class Plot;
class QString;
class SerialGrapher;
struct Workbench;
enum class PortOwner;

// Watching the running chip: on the sheet, in a plot, with the terminal.

bool isTracing(const Workbench &workbench);
/// "Emular", and the toolbar's "Trace": starts the trace on the active sheet, or stops it.
void Emular(Workbench &workbench);
/// The user turns to something else. Nothing happens when no trace runs.
void stopTrace(Workbench &workbench);

/// Who works in the plot window at a node of the project tree.
PortOwner watcherAt(const QString &key);
/// Checks what plotter, grapher or terminal need, and gives them the port, open. False: the user
/// has been told why not, and the port is as free as it was.
bool Activatrazadores(Workbench &workbench, PortOwner watcher);

/// "Salvar": the samples as a table of text.
void Salvatrazado(Workbench &workbench, Plot &plot);

// The list of the grapher's variables, which is saved with the program.
void retitleVariable(Workbench &workbench, SerialGrapher &grapher, int row);
void stepVariableType(Workbench &workbench, SerialGrapher &grapher, int row);
