#pragma once

#include "platform/numbers.h"
#include "platform/text.h"

/// What the link and the burners tell the user.
namespace burnText {

inline QString address(int value) {
    return u'$' + hexadecimal(value, 4);
}

inline const QString burned = u"PROGRAMA GRABADO Y VERIFICADO EN EL MICROCONTROLADOR"_s;
inline const QString bootloaderBurned = u"BOOTLOADER GRABADO Y VERIFICADO EN EL MICROCONTROLADOR"_s;
inline const QString alreadyThere = u"EL MICROCONTROLADOR YA TIENE ESTE PROGRAMA"_s;
inline const QString monitorAnswers = u"EL MICROCONTROLADOR RESPONDE EN MODO MONITOR"_s;
inline const QString dataKept = u"SOLO EL PROGRAMA: LOS DATOS DE LA FLASH NO SE GRABARON"_s;
inline const QString backupErased =
    u"SE BORRO EL RESPALDO DE LAS VARIABLES, QUE PODIA SER DE OTRO PROYECTO"_s;
inline const QString otherBootloader =
    u"EL BOOTLOADER DEL MICROCONTROLADOR ES DISTINTO. RECARGUE EL BOOTLOADER EN MODO MONITOR"_s;

inline const QString terminalOpen = u"PRIMERO DEBE CERRAR EL TERMINAL DE ZELVATRONIC"_s;
inline const QString portInUse = u"PRIMERO DEBE DETENER EL TRAZADO"_s;
inline const QString searchedInVain = u"NO HAY PROGRAMADOR EN LOS PUERTOS "_s;
inline const QString noProgrammer = u"NO SE HA PODIDO ENCONTRAR UN PROGRAMADOR VALIDO"_s;
inline const QString noPort = u"ELIJA EL PUERTO SERIAL EN EL ASISTENTE DE CONEXION"_s;
inline const QString portUnavailable = u"PUERTO SERIAL NO DISPONIBLE"_s;
inline const QString programmerSilent = u"EL PROGRAMADOR HA DEJADO DE RESPONDER"_s;
inline const QString noBitTime = u"NO  SE ESTABLECE LA FRECUENCIA"_s;
inline const QString chipSilent =
    u"EL MICROCONTROLADOR NO RESPONDE. APAGUE Y ENCIENDA LA TARJETA"_s;
inline const QString mayBeBlank =
    u"UN MICROCONTROLADOR NUEVO SE GRABA PRIMERO EN MODO MONITOR: MARQUE ANTES PEGAR BOOTLOADER"_s;
inline const QString cableOfBootloader =
    u"UNO QUE YA SE GRABO ASI RESPONDE POR PTE0 Y PTE1: PASE ALLI EL ADAPTADOR"_s;
inline const QString monitorSilent =
    u"EL MICROCONTROLADOR NO ENTRA EN MODO MONITOR. REVISE ALIMENTACION, CRISTAL Y VOLTAJE EN IRQ"_s;
inline const QString badCrystal = u"LA FRECUENCIA DEL CRISTAL NO SIRVE PARA GRABAR"_s;
inline const QString cancelled = u"GRABACION CANCELADA"_s;
inline const QString untouched = u"EL MICROCONTROLADOR NO SE HA TOCADO"_s;
inline const QString leftEmpty = u"EL MICROCONTROLADOR HA QUEDADO SIN PROGRAMA. GRABELO DE NUEVO"_s;
inline const QString mayBeComplete =
    u"EL PROGRAMA PUEDE HABER QUEDADO COMPLETO, Y ARRANCAR. GRABELO DE NUEVO"_s;

inline const QString noScript = u"ESTE MICROCONTROLADOR NO TIENE ALGORITMO DE GRABACION"_s;
inline const QString noJumpTable = u"ESTE PROGRAMA NO USA EL BOOTLOADER. GRABELO EN MODO MONITOR"_s;
inline const QString noResetVector = u"EL PROGRAMA NO TRAE EL VECTOR DE ARRANQUE"_s;
inline const QString noBootloader = u"EL PROGRAMA NO TRAE EL BOOTLOADER"_s;

inline QString pageRefused(int page) {
    return u"NO SE PUEDE GRABAR LA PAGINA "_s + address(page);
}
inline QString memoryDiffers(int first, int last) {
    return u"LA MEMORIA %1-%2 NO QUEDO BIEN GRABADA"_s.arg(address(first), address(last));
}
inline QString outsideChip(int first) {
    return u"EL PROGRAMA OCUPA MEMORIA QUE NO SE PUEDE GRABAR: "_s + address(first);
}
inline QString damagedRecords(int line) {
    return u"EL ARCHIVO S19 ESTA DAÑADO EN LA LINEA "_s + decimal(line);
}
inline QString badScript(int line, const QString &reason) {
    return u"ERROR EN EL ALGORITMO DE GRABACION, LINEA %1: %2"_s.arg(decimal(line), reason);
}

/// Two sentences in one line.
inline QString followedBy(const QString &first, const QString &second) {
    return second.isEmpty() ? first : first + u". "_s + second;
}

} // namespace burnText
