#include "names/memory.h"

#include "build/resources/tables.h"
#include "build/resources/vectors.h"
#include "build/templates/data_table.h"
#include "model/configuration/name_marks.h"
#include "names/display.h"
#include "names/in_use.h"
#include "platform/numbers.h"

#include <algorithm>

namespace {

bool isExternalAddress(const QString &data) {
    return data.startsWith(u'(');
}

constexpr int addressDigits = 4;

} // namespace

QStringList Listavariables(const Sistema61 &sistema) {
    QStringList names;
    for (const Symbol &variable : symbolsOf(sistema, SymbolArea::Variables)) {
        const QString name = Longvariables::presenta(variable.name);
        if (name.isEmpty())
            break;
        names += name;
    }
    return names;
}

QList<SystemVector> systemVectors(const Sistema61 &sistema) {
    constexpr struct {
        Cell name, length;
    } buffers[] = {{cell::serialReceiveBuffer, cell::serialReceiveLength},
                   {cell::serialTransmitBuffer, cell::serialTransmitLength}};

    QList<SystemVector> vectors{{u"[ RESET_FLAGS ]"_s}};
    if (usesSerialPort(sistema))
        for (const auto &[name, length] : buffers)
            if (!sistema[name].isEmpty())
                vectors.append({bracketed(sistema[name]), name, wholeNumber(sistema[length])});
    return vectors;
}

QStringList Listavectores(const Sistema61 &sistema, VectorsListed which) {
    QStringList names;
    if (which == VectorsListed::All)
        for (const SystemVector &vector : systemVectors(sistema))
            names += vector.operand;
    for (const Symbol &vector : symbolsOf(sistema, SymbolArea::Vectors))
        names += vector.name;
    return names;
}

QStringList Listamemoria(const Sistema61 &sistema, MemoryListed which) {
    QStringList names;
    for (const auto &[name, data] : symbolsOf(sistema, SymbolArea::Flash))
        if (which == MemoryListed::All
            || isExternalAddress(data) == (which == MemoryListed::ExternalAddresses))
            names += name;
    return names;
}

FlashEntry readFlashEntry(const Sistema61 &sistema, const QString &name) {
    const int entry = int(Listamemoria(sistema).indexOf(name));
    const QString data = symbolAt(sistema, SymbolArea::Flash, entry).companion;
    if (isExternalAddress(data)) {
        constexpr int addressBits = 16;
        return {decimal(twosComplement(hexadecimalNumber(mid(data, 2)), addressBits)), {}};
    }
    const qsizetype colon = data.indexOf(u':');
    return colon >= 0 ? FlashEntry{data.first(colon), data.sliced(colon + 1)}
                      : FlashEntry{{}, data};
}

bool storeFlashEntry(Sistema61 &sistema, const QString &name, const QString &data) {
    const int entry = int(Listamemoria(sistema).indexOf(name));
    if (entry < 0)
        return Buscareemplazo(sistema, SymbolArea::Flash, {name, data});
    setSymbol(sistema, SymbolArea::Flash, entry, {name, data});
    return true;
}

QString flashVectorData(int length, const QString &content) {
    const int bytes = bytesOfTable(u':' + content);
    const bool ofWords = content.startsWith(u':');
    return decimal(std::max(length, ofWords ? bytes / 2 : bytes)) + u':' + content;
}

QString flashDataText(const QString &typed) {
    if (typed.isEmpty() || isExternalAddress(typed))
        return typed;
    const qsizetype end = typed.indexOf(u':');
    const bool hasNone = end >= 0 && trim(typed.first(end)).isEmpty();
    const std::optional<int> length = hasNone ? 0 : bytesOfLength(typed.left(end));
    if (!length)
        return flashVectorData(0, typed);
    return flashVectorData(*length, end < 0 ? QString() : typed.sliced(end + 1));
}

QString externalAddressData(int address) {
    return u'(' + hexadecimal(address, addressDigits) + u"):"_s;
}

QStringList Listatablas(const Sistema61 &sistema, TablesListed which) {
    QStringList names;
    for (int position = 0; position < user_table::count; ++position) {
        const QString name = sistema.Interfaz(user_table::name, user_table::rowInOrder(position));
        if (!name.isEmpty()) // whoever deletes a table leaves its place
            names += name;
    }
    if (which == TablesListed::Declared)
        return names;
    if (!ofAllGroups(sistema, group::converter).isEmpty())
        names << u"[CONTROL_ADC]"_s << u"[PARAMS_ADC]"_s;
    return names + formatTables(sistema);
}
