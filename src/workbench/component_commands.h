#pragma once

class QString;
struct Cell;
struct Workbench;

// --- Components

enum class ComponentKind {
    Core,  ///< brings its own tasks
    Object ///< brings blocks for the place of the cursor
};
/// Asks for a file and pastes it.
void pasteComponent(Workbench &workbench, ComponentKind kind);

bool editsComponent(const Workbench &workbench);
/// Of the one that is being edited.
QString Nombreobjeto(const Workbench &workbench);

/// Asks for a file, or the name of a new one, and opens its help for the user to write. From then
/// on the configuration pages serve to add to it. The program must build.
void editComponent(Workbench &workbench);
void openComponentHelp(Workbench &workbench);
/// Asks for a name, and ends the editing unless nothing is written.
void saveComponent(Workbench &workbench);
/// Asks whether to save first, when there is something to lose. False: the editing must go on.
bool mayLeaveComponent(Workbench &workbench);
void cancelComponentEditing(Workbench &workbench);

// --- Libraries of functional modules

/// Sends the module whose name stands in a cell to a library that the user chooses. The program
/// must build.
void sendModuleToLibrary(Workbench &workbench, Cell name);
/// Lists the modules of all libraries, and pastes the one that the user picks.
void pasteLibraryModule(Workbench &workbench);
