#pragma once

#include <QPoint>
#include <QString>

class OperandChooser;
struct Workbench;

// The mouse on the active task sheet. Places are twips.

/// The palette has a device selected that a click would place.
bool hasDeviceToPlace(const Workbench &workbench);

void pressOnSheet(Workbench &workbench, QPoint place);
/// With the left button held. True: the selection has to be painted anew.
bool dragOnSheet(Workbench &workbench, QPoint place);

/// What the window has to do after a click.
enum class AfterClick {
    Nothing,
    EditComment ///< of the cursor's line
};
/// The left button comes up: that ends a selection, or it is a click.
AfterClick releaseOnSheet(Workbench &workbench, QPoint place, OperandChooser &chooser);

/// The display's dialog has made what the menu of a text or a field offers: where the last click
/// was on one, its menu opens again.
void repeatRelease(Workbench &workbench, OperandChooser &chooser);

/// What a menu is asked for.
enum class Pointed {
    Blank, ///< the empty part of the block columns
    Place, ///< any other place without a block or a name
    Block,
    Name
};
/// Moves the cursor to what is at a place. The palette keeps its device.
Pointed pointAt(Workbench &workbench, QPoint place);

enum class OperandStep { First, Next, Previous };
/// From the keyboard: lets the user choose an operand of the cursor's block, as a click does.
void chooseOperand(Workbench &workbench, OperandStep step, OperandChooser &chooser);
