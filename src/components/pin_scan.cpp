#include "components/pin_scan.h"

#include "model/configuration/sistema61.h"
#include "tasks/tareabarrido.h"

#include <algorithm>

int runningGroupFor(const Sistema61 &sistema, int group) {
    return std::clamp(group, row::fastGroup, groupRow(runningGroups(sistema).last()));
}
