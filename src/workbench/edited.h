#pragma once

struct Workbench;

/// What the user has changed.
enum class Edit {
    Notes,         ///< comments, documentation: nothing that a build reads
    Blocks,        ///< rows of the program, the user's routines
    Configuration, ///< names, tasks, states, devices: tree, grid and sheets show them
    AssemblyText   ///< the text of assembly mode
};

/// Tells a change, once: sets the marks for saving and building, and lets the windows show it.
void edited(Workbench &workbench, Edit what);
