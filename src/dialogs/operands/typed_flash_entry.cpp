#include "dialogs/operands/typed_flash_entry.h"

#include "dialogs/operands/configuration_change.h"
#include "dialogs/operands/declarations.h"
#include "workbench/workbench.h"

bool storeTypedFlashEntry(Workbench &workbench, MemoryListed kind, const QString &typed,
                          const QString &data) {
    if (trim(typed).isEmpty())
        return true;
    Sistema61 &sistema = workbench.open.sistema;
    const QString name = typedName(workbench, typed);
    // A name that something else has would take its place in the blocks, or overwrite its data.
    if (!Listamemoria(sistema, kind).contains(name) && !isNewName(workbench, name))
        return false;
    const bool stored = storeFlashEntry(sistema, name, data);
    if (!stored)
        workbench.prompts.message({.text = noRoomForSymbol.toString()});
    return stored;
}
