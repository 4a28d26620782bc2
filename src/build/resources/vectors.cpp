#include "build/resources/vectors.h"

#include "build/resources/scan_groups.h"
#include "platform/numbers.h"
#include "platform/text.h"

#include <QList>

#include <algorithm>

namespace {

constexpr int vectorCount = 64;
constexpr int vectorsPerRow = 32;

constexpr Cell nameCell(int vector) {
    return {vector % vectorsPerRow, row::ramVectors + 2 * (vector / vectorsPerRow)};
}
constexpr Cell lengthCell(int vector) {
    return {nameCell(vector).cell, nameCell(vector).row + 1};
}

/// Whether the firmware writes its flash through a buffer in RAM.
bool needsFlashBuffer(const Sistema61 &sistema) {
    return sistema[cell::flashModes] == u"1"
           && std::ranges::any_of(scanGroups, [&sistema](int groupRow) {
                  return number(sistema.Interfaz(group::flash, groupRow)) > 0;
              });
}

} // namespace

void Organizavectores(Sistema61 &sistema, Prepared &prepared) {
    static const QString flashBuffer = u"__BUFFER_FLASH__"_s;
    struct Vector {
        QString name, length;
    };

    QList<Vector> vectors;
    for (int vector = 0; vector < vectorCount; ++vector) {
        const QString &name = sistema[nameCell(vector)];
        if (!name.isEmpty() && name != flashBuffer)
            vectors.append({name, sistema[lengthCell(vector)]});
    }
    if (needsFlashBuffer(sistema)) {
        if (vectors.size() < vectorCount)
            vectors.append({flashBuffer, sistema[cell::flashBufferLength]});
        else
            prepared.fail(u"FALLA: NO HAY ESPACIO PARA EL VECTOR __BUFFER_FLASH__"_s);
    }
    for (int vector = 0; vector < vectorCount; ++vector) {
        const Vector entry = vectors.value(vector);
        sistema.set(nameCell(vector), entry.name);
        sistema.set(lengthCell(vector), entry.length);
    }
}
