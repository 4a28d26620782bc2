#pragma once

struct Workbench;
class ChildArea;
class HelpWindow;
class QWidget;
class SheetPrinter;
class frmMenu61;

/// What the commands of the main window work on.
struct Desk {
    Workbench &workbench;
    ChildArea &area;
    HelpWindow &help;
    QWidget &window; ///< the main window, which the others belong to
    frmMenu61 &palette;
    SheetPrinter &printer;
};
