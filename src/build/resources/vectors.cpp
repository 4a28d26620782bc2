#include "build/resources/vectors.h"

#include "build/resources/scan_groups.h"
#include "build/resources/whole_figures.h"
#include "model/configuration/symbol_areas.h"

#include <algorithm>

namespace {

/// Whether the firmware writes its flash through a buffer in RAM.
bool needsFlashBuffer(const Sistema61 &sistema) {
    return sistema[cell::flashModes] == u"1"
           && std::ranges::any_of(scanGroups, [&sistema](int groupRow) {
                  return number(sistema.Interfaz(group::flash, groupRow)) > 0;
              });
}

} // namespace

std::optional<int> bytesOfLength(const QString &length) {
    QString figure = trim(length);
    if (figure.startsWith(u'$'))
        figure.replace(0, 1, u"&H"_s);
    if (!isWholeFigure(figure) || number(figure) < 0)
        return {};
    return wholeNumber(figure);
}

void Organizavectores(Sistema61 &sistema, Prepared &prepared) {
    static const QString flashBuffer = u"__BUFFER_FLASH__"_s;
    const int capacity = Capacidadsimbolos(SymbolArea::Vectors);

    removeGaps(sistema, SymbolArea::Vectors);
    QList<Symbol> vectors; // and the lengths behind them, which wait for a name
    for (int entry = 0; entry < capacity; ++entry)
        if (const Symbol vector = symbolAt(sistema, SymbolArea::Vectors, entry);
            vector.name != flashBuffer)
            vectors.append(vector);
    if (needsFlashBuffer(sistema)) {
        const auto end = std::ranges::find(vectors, QString(), &Symbol::name);
        if (end - vectors.begin() < capacity)
            vectors.insert(end, {flashBuffer, sistema[cell::flashBufferLength]});
        else
            prepared.fail(u"FALLA: NO HAY ESPACIO PARA EL VECTOR __BUFFER_FLASH__"_s);
    }
    constexpr int addresses = 0x10000;
    for (const Symbol &vector : std::as_const(vectors))
        if (!vector.name.isEmpty() && wholeNumber(vector.companion) >= addresses)
            prepared.fail(u"FALLA: EL VECTOR %1 NO CABE EN LA MEMORIA RAM"_s.arg(vector.name));
    for (int entry = 0; entry < capacity; ++entry)
        setSymbol(sistema, SymbolArea::Vectors, entry, vectors.value(entry));
}
