#include "project/import_interrupts.h"

#include "build/resources/service_plan.h"
#include "model/configuration/chip_timers.h"
#include "model/configuration/tareaveloz.h"

#include <algorithm>

namespace {

QString routineOf(const Sistema61 &sistema, int vector) {
    return upper(sistema.Interfaz(vector, row::interruptVectors));
}

/// The interrupts that have a routine.
QList<int> servedIn(const Sistema61 &sistema) {
    QList<int> served;
    for (int vector = cell::resetVector.cell + 1; vector < cell::vectorsUsed.cell; ++vector)
        if (hasRoutine(sistema, vector))
            served += vector;
    return served;
}

/// In hertz, where a timer gives an interrupt one: its fast task, its overflow or the time base.
double frequencyOfInterrupt(const Sistema61 &sistema, int vector) {
    const auto found = std::ranges::find(Tareaveloz::vectors, vector);
    const int slot = int(found - Tareaveloz::vectors.begin());
    if (slot == timeBaseSlot)
        return number(sistema[timerCell(timer::timeBase, 1)]);
    if (found == Tareaveloz::vectors.end())
        return 0;
    if (const std::optional<Tareaveloz> task = fastTaskIn(sistema, slot))
        return number(task->frequency);
    return isOverflowSlot(slot) ? number(sistema[timerCell(timer::frequency, timerOfSlot(slot))])
                                : 0;
}

/// The interrupts that call a routine, and how often.
QList<std::pair<int, double>> callsOf(const Sistema61 &sistema, const QString &routine) {
    QList<std::pair<int, double>> calls;
    for (const int vector : servedIn(sistema))
        if (routineOf(sistema, vector) == routine)
            calls.append({vector, frequencyOfInterrupt(sistema, vector)});
    return calls;
}

} // namespace

QList<TakenInterrupt> interruptsOfOthers(const Sistema61 &sistema, const Sistema61 &other) {
    QList<TakenInterrupt> taken;
    for (const int vector : servedIn(other))
        if (const QString theirs = routineOf(other, vector), own = routineOf(sistema, vector);
            own != theirs)
            taken.append({theirs, own});
    return taken;
}

QStringList routinesWithoutInterrupt(const Sistema61 &sistema, const Sistema61 &other) {
    QStringList routines;
    for (const int vector : servedIn(other))
        if (const QString routine = routineOf(other, vector); callsOf(sistema, routine).isEmpty())
            routines += routine;
    routines.removeDuplicates();
    return routines;
}

QStringList routinesCalledOtherwise(const Sistema61 &sistema, const Sistema61 &other) {
    QStringList routines;
    for (const int vector : servedIn(other))
        if (const QString routine = routineOf(other, vector);
            routineOf(sistema, vector) == routine
            && callsOf(sistema, routine) != callsOf(other, routine))
            routines += routine;
    return routines;
}
