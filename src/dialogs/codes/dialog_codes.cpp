#include "dialogs/codes/dialog_codes.h"

#include "dialogs/comm/conexiondialogo.h"
#include "dialogs/hmi/booleanosdialogo.h"
#include "dialogs/operands/operandosdialogo.h"
#include "dialogs/program/generafunciones.h"

QList<DialogEntry> dialogCodes() {
    // Code, dialog, the tab that it opens on, help page. In the order of the codes.
    return {
        {u"BANDERAS"_s, makeDialog<Booleanosdialogo>, u"Resumen"_s, 1820},
        {u"CONEXION"_s, makeDialog<Conexiondialogo>, u"Conexión"_s, 1090},
        {u"ENTRADAS"_s, makeDialog<Booleanosdialogo>, u"Entradas"_s, 1820},
        {u"FUNCION"_s, makeDialog<Generafunciones>, {}, 1801},
        {u"OPERANDOS"_s, makeDialog<Operandosdialogo>},
        {u"PUERTO"_s, makeDialog<Conexiondialogo>, u"Puerto"_s, 1090},
        {u"SALIDAS"_s, makeDialog<Booleanosdialogo>, u"Salidas"_s, 1820},
        {u"TABLAS"_s, makeDialog<Operandosdialogo>, Operandosdialogo::tablesTab},
    };
}
