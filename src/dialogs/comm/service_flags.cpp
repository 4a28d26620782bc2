#include "dialogs/comm/service_flags.h"

#include "dialogs/operands/configuration_change.h"
#include "dialogs/operands/declarations.h"
#include "model/configuration/name_marks.h"
#include "model/configuration/repeated_names.h"
#include "names/flags.h"
#include "names/memory.h"
#include "workbench/workbench.h"

#include <algorithm>

namespace {

const QString noRoomForFlagByte = u"No es Posible Asignar más Variables para Banderas"_s + lineEnd
                                  + u"Reintente la Operación con otra Variable"_s;
const QString noFreeBits =
    u"Esta Variable No Tiene Bits Libres"_s + lineEnd + u"Reintente la Operación Otra Vez"_s;

void refuseFlags(Workbench &workbench, const QString &reason) {
    workbench.prompts.message({.text = reason});
}

void placeFlags(Workbench &workbench, const QString &byte, const QStringList &flags) {
    Sistema61 &sistema = workbench.open.sistema;
    QStringList bits = flagsOf(sistema, byte);
    bits.resize(flagsInByte);
    if (bits.count(QString()) < flags.size())
        return refuseFlags(workbench, noFreeBits);
    for (const QString &flag : flags)
        bits[bits.indexOf(QString())] = flag;
    if (!storeFlags(sistema, byte, bits))
        refuseFlags(workbench, noRoomForFlagByte);
}

} // namespace

void declareServiceFlags(Workbench &workbench, const QStringList &flags, const QString &whenTaken) {
    Sistema61 &sistema = workbench.open.sistema;
    const auto isTaken = [&](const QString &flag) { return findName(sistema, flag).has_value(); };
    if (std::ranges::any_of(flags, isTaken))
        return refuseFlags(workbench, whenTaken);

    const InputQuestion question{InputMode::NVR,
                                 u"Digite / Seleccione la Variable para los Booleanos"_s};
    const QString byte = typedName(workbench, askFor(workbench, question).text);
    if (!Listavariables(sistema).contains(byte)) {
        if (!isNewName(workbench, byte))
            return;
        if (!Buscareemplazo(sistema, SymbolArea::Variables, {Longvariables::asigna(byte, u"1"_s)}))
            return refuseFlags(workbench, noRoomForFlagByte);
    }
    placeFlags(workbench, byte, flags);
}
