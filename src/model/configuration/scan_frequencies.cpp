#include "model/configuration/scan_frequencies.h"

#include "model/configuration/sistema61.h"
#include "platform/numbers.h"

bool Revisainterfaz(Sistema61 &sistema) {
    constexpr int leastRatio = 3;
    bool stopped = false;
    for (const int slower : {row::normalGroup, row::slowGroup})
        if (leastRatio * number(sistema.Interfaz(group::frequency, slower))
            > number(sistema.Interfaz(group::frequency, slower - 1))) {
            stopped |= !sistema.Interfaz(group::frequency, slower).isEmpty();
            sistema.Interfaz(group::frequency, slower, {});
        }
    return stopped;
}
