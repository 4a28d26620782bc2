#include "model/configuration/scan_frequencies.h"

#include "model/configuration/sistema61.h"
#include "platform/numbers.h"

#include <QStringList>

#include <utility>

QString Revisainterfaz(Sistema61 &sistema) {
    QStringList stopped;
    for (const auto &[slower, name] :
         {std::pair(row::normalGroup, u"Normal"_s), std::pair(row::slowGroup, u"Lento"_s)}) {
        const QString frequency = sistema.Interfaz(group::frequency, slower);
        if (leastScanRatio * number(frequency)
            <= number(sistema.Interfaz(group::frequency, slower - 1)))
            continue;
        sistema.Interfaz(group::frequency, slower, {});
        stopped += u"Grupo %1 de %2 Hertz"_s.arg(name, frequency);
    }
    return stopped.join(u", "_s);
}
