#pragma once

#include "workbench/edited.h"

#include <functional>

class QString;
struct Workbench;

// What the user does to the task sheet that is the active window. A step that is refused says why
// in the status bar, and changes nothing.

bool hasActiveSheet(const Workbench &workbench);
/// The sheet of a segment becomes the one that the user works on.
void enterSheet(Workbench &workbench, int segment);
/// The same when it was called for: also the cursor comes along. True: it has to be brought into
/// view; else the sheet stays as it was scrolled.
bool openSheet(Workbench &workbench, int segment);

/// Runs a step. When that changes a row, it can be undone and is told. Answers whether it did.
bool changeSheet(Workbench &workbench, Edit what, const std::function<void()> &step);
void refuse(Workbench &workbench, const QString &why);
/// Brings the cursor into view, and says what is wrong with the sheet, or else what the cursor is
/// on.
void announceCursor(Workbench &workbench);

enum class InsertMode { Keep, Toggle, On, Off };
/// Also says which mode it is now.
void Inserta(Workbench &workbench, InsertMode mode);

enum class AfterDeleting { Stay, StepBack };
/// The block of the cursor, if it is in view.
void deleteBlock(Workbench &workbench, AfterDeleting then = AfterDeleting::Stay);

enum class ClipboardCommand { Cortar, Copiar, Pegar, Importar };
void Formedicion(Workbench &workbench, ClipboardCommand command);
bool hasSelectedRows(const Workbench &workbench);
bool canPaste(const Workbench &workbench);

/// Switches the selected lines, or the cursor's, off; or on again when all of them are off.
void Bloqueagrupos(Workbench &workbench);
bool areLinesSwitchedOff(const Workbench &workbench);

enum class CommentKind {
    Line, ///< stands at the right of the sheet
    Block ///< is shown under the mouse
};
/// Of the block in a row of the current segment, as the user types it.
QString commentOf(const Workbench &workbench, CommentKind kind, int row);
void setComment(Workbench &workbench, CommentKind kind, int row, const QString &typed);

enum class CursorStep { Up, Down, Left, Right, First, Last };
void moveCursor(Workbench &workbench, CursorStep step);
