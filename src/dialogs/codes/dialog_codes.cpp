#include "dialogs/codes/dialog_codes.h"

#include "dialogs/operands/operandosdialogo.h"
#include "dialogs/program/generafunciones.h"

QList<DialogEntry> dialogCodes() {
    // Code, dialog, the tab that it opens on, help page. In the order of the codes.
    return {
        {u"FUNCION"_s, makeDialog<Generafunciones>, {}, 1801},
        {u"OPERANDOS"_s, makeDialog<Operandosdialogo>},
        {u"TABLAS"_s, makeDialog<Operandosdialogo>, Operandosdialogo::tablesTab},
    };
}
