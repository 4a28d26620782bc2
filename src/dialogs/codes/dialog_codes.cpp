#include "dialogs/codes/dialog_codes.h"

#include "dialogs/comm/busiicdialogo.h"
#include "dialogs/comm/conexiondialogo.h"
#include "dialogs/comm/serialsc1dialogo.h"
#include "dialogs/comm/serialsc2dialogo.h"
#include "dialogs/comm/terminaldialogo.h"
#include "dialogs/comm/trazadodialogo.h"
#include "dialogs/hmi/booleanosdialogo.h"
#include "dialogs/hmi/displaydialogo.h"
#include "dialogs/hmi/tecladodialogo.h"
#include "dialogs/operands/operandosdialogo.h"
#include "dialogs/program/ajustesdialogo.h"
#include "dialogs/program/generafunciones.h"
#include "dialogs/program/generaldialogo.h"
#include "dialogs/program/nuevodialogo.h"
#include "dialogs/program/objetodialogo.h"
#include "dialogs/program/propiedaddialogo.h"
#include "dialogs/program/registrodialogo.h"
#include "dialogs/timing/almacenadialogo.h"
#include "dialogs/timing/analogodialogo.h"
#include "dialogs/timing/tiemporealdialogo.h"
#include "dialogs/timing/timerdialogo.h"

QList<DialogEntry> dialogCodes() {
    // Code, dialog, the tab that it opens on, help page. In the order of the codes.
    return {
        {Ajustesdialogo::dialogCode, makeDialog<Ajustesdialogo>, {}, 1804},
        {u"ALMACENA"_s, makeDialog<Almacenadialogo>, {}, 1891},
        {u"ANALOGO"_s, makeDialog<Analogodialogo>, {}, 1826},
        {u"BANDERAS"_s, makeDialog<Booleanosdialogo>, u"Resumen"_s, 1820},
        {u"BUSIICSOFT"_s, makeDialog<Busiicdialogo>, {}, 1876},
        {u"CONEXION"_s, makeDialog<Conexiondialogo>, u"Conexión"_s, 1090},
        {u"DISPLAY"_s, makeDialog<Displaydialogo>, {}, 1800},
        {u"ENTRADAS"_s, makeDialog<Booleanosdialogo>, u"Entradas"_s, 1820},
        {u"FORMATOS"_s, makeDialog<Displaydialogo>, u"Formatos"_s, 1800},
        {u"FUNCION"_s, makeDialog<Generafunciones>, {}, 1801},
        {u"GENCONFIG"_s, makeDialog<Generaldialogo>, u"General"_s, 1803},
        {u"HARDWARE"_s, makeDialog<Generaldialogo>, u"Hardware"_s, 1803},
        {u"NUEVO"_s, makeDialog<Nuevodialogo>, {}, 1030},
        {u"OBJCONFIG"_s, makeDialog<Objetodialogo>, {}, 2100},
        {u"OBJDEVICE"_s, makeDialog<Objetodialogo>, {}, 2100},
        {u"OBJESTADOS"_s, makeDialog<Objetodialogo>, {}, 2100},
        {u"OBJFUNCIONES"_s, makeDialog<Objetodialogo>, {}, 2100},
        {u"OBJPERADC"_s, makeDialog<Objetodialogo>, {}, 2100},
        {u"OBJPERFLS"_s, makeDialog<Objetodialogo>, {}, 2100},
        {u"OBJPERI2C"_s, makeDialog<Objetodialogo>, {}, 2100},
        {u"OBJPERSC1"_s, makeDialog<Objetodialogo>, {}, 2100},
        {u"OBJPERTEC"_s, makeDialog<Objetodialogo>, {}, 2100},
        {u"OBJPERVIS"_s, makeDialog<Objetodialogo>, {}, 2100},
        {Registrodialogo::dialogCode, makeDialog<Registrodialogo>, {}, 2100},
        {u"OBJRUTINAS"_s, makeDialog<Objetodialogo>, {}, 2100},
        {u"OBJTAREAS"_s, makeDialog<Objetodialogo>, {}, 2100},
        {u"OPERANDOS"_s, makeDialog<Operandosdialogo>, {}, 1028},
        {u"PROPIEDAD"_s, makeDialog<Propiedaddialogo>, {}, 1802},
        {u"PUERTO"_s, makeDialog<Conexiondialogo>, u"Puerto"_s, 1090},
        {u"SALIDAS"_s, makeDialog<Booleanosdialogo>, u"Salidas"_s, 1820},
        {u"SERIALSC1"_s, makeDialog<Serialsc1dialogo>, {}, 1872},
        {u"SERIALSC2"_s, makeDialog<Serialsc2dialogo>, {}, 1872},
        {u"TABLAS"_s, makeDialog<Operandosdialogo>, Operandosdialogo::tablesTab, 1028},
        {u"TECLADO"_s, makeDialog<Tecladodialogo>, {}, 1830},
        {u"TEMPORIZA"_s, makeDialog<Timerdialogo>, {}, 1824},
        {u"TERMINAL"_s, makeDialog<Terminaldialogo>, {}, 1093},
        {u"TIEMPOREAL"_s, makeDialog<Tiemporealdialogo>, {}, 1822},
        {u"TRAZADO"_s, makeDialog<Trazadodialogo>, {}, 1091},
    };
}
