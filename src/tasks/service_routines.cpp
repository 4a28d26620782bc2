#include "tasks/service_routines.h"

#include "model/program/segments.h"
#include "platform/text.h"

#include <optional>

namespace {

std::optional<Cell> routineCellWith(const Sistema61 &sistema, const QString &name) {
    for (int routine = 0; routine < segment::routineCount; ++routine)
        if (sistema[routineName(routine)] == name)
            return routineName(routine);
    return {};
}

} // namespace

bool isAvailableVector(const Sistema61 &sistema, int vector) {
    const QString use = sistema.Interfaz(vector, row::interruptVectors);
    return vector > cell::resetVector.cell && !use.isEmpty() && use != u"__NOT_USED__";
}

QString serviceRoutineOf(const Sistema61 &sistema, int vector) {
    const QString use = sistema.Interfaz(vector, row::interruptVectors);
    return use.startsWith(u"__") ? QString() : use;
}

bool serveInterrupt(Sistema61 &sistema, int vector, const ServiceRoutine &routine) {
    // The blocks of a routine belong to its cell, so a gap before it must not take the name.
    std::optional<Cell> place = routineCellWith(sistema, routine.formerName);
    if (!place)
        place = routineCellWith(sistema, {});
    if (!place)
        return false;
    sistema.set(*place, routine.name);
    sistema.Interfaz(vector, row::interruptVectors, routine.name);
    return true;
}

void releaseInterrupt(Sistema61 &sistema, int vector) {
    sistema.Interfaz(vector, row::interruptVectors, u"__NO_SERVICE__"_s);
}
