#include "menus/shared_keys.h"

#include "drawing/palette.h"
#include "drawing/sheet_commands.h"
#include "workbench/search.h"
#include "workbench/workbench.h"

namespace {

/// Keys that are only held for another one, or for a click.
bool isModifier(int key) {
    return (key >= Qt::Key_Shift && key <= Qt::Key_ScrollLock) || key == Qt::Key_AltGr;
}

} // namespace

void Teclas(Workbench &workbench, int key, Qt::KeyboardModifiers modifiers) {
    if (workbench.busy.held() || isModifier(key))
        return;
    if (!modifiers && key == Qt::Key_Escape)
        clearDevice(workbench);
    else if (!modifiers && key == Qt::Key_Delete)
        deleteBlock(workbench);
    else if (!modifiers && key == Qt::Key_Backspace)
        deleteBlock(workbench, AfterDeleting::StepBack);
    else if (modifiers == Qt::ControlModifier && key == Qt::Key_G)
        searchCommentAgain(workbench);
    else
        Inserta(workbench, key == Qt::Key_Insert ? InsertMode::Toggle : InsertMode::Keep);
}
