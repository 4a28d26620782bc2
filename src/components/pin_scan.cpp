#include "components/pin_scan.h"

#include "build/resources/ports.h"
#include "model/configuration/sistema61.h"
#include "tasks/tareabarrido.h"

#include <algorithm>

std::optional<int> groupWithPort(const Sistema61 &sistema, int list, const QString &port,
                                 const QList<int> &groups) {
    for (const int group : groups)
        if (group == byRoutine ? isLeftToRoutine(sistema, list, port)
                               : runningGroupFor(sistema, group) == group
                                     && sistema.Interfaz(list, group).contains(port))
            return group;
    return {};
}

int runningGroupFor(const Sistema61 &sistema, int group) {
    return std::clamp(group, row::fastGroup, groupRow(runningGroups(sistema).last()));
}
