#include "platform/text.h"
#include "shell/command_table.h"
#include "shell/conditions.h"
#include "workbench/program_edits.h"

namespace {

/// In assembly mode the command tells how it is done there.
bool canUndoHere(const Desk &desk) {
    return inAssemblyMode(desk) || canUndo(desk);
}

} // namespace

QList<Command> editCommands() {
    return {
        {u"Edicion"_s, u"&Edicion"_s},
        {u"Deshacer"_s, u"Deshacer"_s, [](Desk &desk) { undoChange(desk.workbench); }, canUndoHere,
         QKeySequence::Undo},
    };
}
