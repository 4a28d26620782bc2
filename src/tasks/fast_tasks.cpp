#include "tasks/fast_tasks.h"

#include "build/resources/clocks.h"
#include "build/resources/timer_plan.h"
#include "build/resources/timers.h"
#include "build/resources/whole_figures.h"
#include "build/templates/service_plans.h"
#include "model/configuration/chip_timers.h"
#include "tasks/timer_users.h"

namespace {

/// The channel compares, and leaves its pin alone.
void compareOnly(Sistema61 &sistema, Cell use) {
    sistema.set({use.cell - 1, use.row}, u"0"_s);
    sistema.set(use, u"2"_s);
}

/// Whether the task may choose how its timer runs.
bool isTimersOnlyUser(const Sistema61 &sistema, int timer) {
    return !TimerUsers::of(sistema, timer).others && timerOfSampler(sistema) != timer;
}

/// A divider serves all tasks of its timer. With the finest that one of them asks for, each comes
/// nearest to its frequency.
TimerCount sharedCount(const Sistema61 &sistema, int slot, const QString &frequency,
                       TimerCount alone) {
    const int timer = timerOfSlot(slot), present = rounded(dividerOfTimer(sistema, timer));
    for (int other = 0; other < timeBaseSlot; ++other)
        if (other != slot && timerOfSlot(other) == timer && fastTaskIn(sistema, other)
            && present < alone.prescaler)
            return {present, countsPerPeriod(double(busFrequencyOf(sistema)) / present,
                                             wholeNumber(frequency))};
    return alone;
}

} // namespace

bool hasTimerFor(const Sistema61 &sistema, int slot) {
    if (slot == timeBaseSlot || Tareaveloz::vectors[std::size_t(slot)] == 0)
        return false;
    const int timer = timerOfSlot(slot);
    const int channels = channelsOfTimer(sistema, timer);
    // Every chip has timer 1 with one channel.
    return std::max(channelOfSlot(slot), 0) < (timer == 1 ? std::max(channels, 1) : channels);
}

std::optional<TimerCount> Calculaprescaler(const Sistema61 &sistema, const QString &frequency,
                                           int limit) {
    constexpr int largestPrescaler = 64;
    const int bus = busFrequencyOf(sistema), hertz = wholeNumber(frequency);
    if (bus <= 0 || hertz <= 0)
        return {};
    for (int prescaler = 1; prescaler <= largestPrescaler; prescaler *= 2)
        if (const int modulo = countsPerPeriod(double(bus) / prescaler, hertz); modulo < limit)
            return TimerCount{prescaler, modulo};
    return {};
}

FastTaskResult declareFastTask(Sistema61 &sistema, int slot, const FastTaskWish &wish) {
    constexpr int overflowLimit = 65535;
    constexpr int compareLimit = 128; // the period is added to the channel as a signed byte
    const int vector = Tareaveloz::vectors[std::size_t(slot)], timer = timerOfSlot(slot);
    const bool overflow = isOverflowSlot(slot);
    if (slot == timeBaseSlot || !isAvailableVector(sistema, vector))
        return FastTaskResult::NoSuchInterrupt;
    auto count = Calculaprescaler(sistema, wish.frequency, overflow ? overflowLimit : compareLimit);
    if (!count || !isFrequency(wish.frequency))
        return FastTaskResult::BadFrequency;
    count = sharedCount(sistema, slot, wish.frequency, *count);
    if (pacesByOverflow(sistema, timer))
        return FastTaskResult::TimerPaces;
    const bool takesEvent = serviceRoutineOf(sistema, vector) != wish.routine.formerName;
    if (isTakenFromTasks(sistema, slot) && (!overflow || takesEvent))
        return FastTaskResult::TimerInUse;

    Sistema61 changed = sistema;
    if (!serveInterrupt(changed, vector, wish.routine))
        return FastTaskResult::NoRoomForRoutine;
    changed.set(cell::busFrequency, decimal(busFrequencyOf(sistema)));
    if (isTimersOnlyUser(sistema, timer)) {
        const Cell pace = timerCell(timer::frequency, timer);
        const QString frequency = overflow ? decimal(number(wish.frequency)) : freeRunningTimer;
        const double present = number(sistema[pace]);
        if (present != 0 && present != number(frequency) && !wish.resetsTimer
            && !TimerUsers::of(sistema, timer).any())
            return FastTaskResult::TimerIsSet;
        changed.set(timerCell(timer::prescaler, timer), decimal(count->prescaler));
        changed.set(pace, frequency);
    }
    if (const auto use = channelUse(slot))
        compareOnly(changed, *use);
    setFastTask(changed, slot,
                Tareaveloz{vector, wish.fromCounter && !overflow, count->prescaler, count->modulo,
                           decimal(number(wish.frequency))});
    if (!newConflict(sistema, changed).isEmpty())
        return isTooFastForTask(number(wish.frequency), busFrequencyOf(sistema))
                       || leaveNoTime(changed)
                   ? FastTaskResult::BadFrequency
                   : FastTaskResult::TimerInUse;
    sistema = std::move(changed);
    return FastTaskResult::Declared;
}

void declareNewFastTasks(Sistema61 &sistema, const Sistema61 &before) {
    for (int slot = 0; slot < timeBaseSlot; ++slot) {
        const std::optional<Tareaveloz> task = fastTaskIn(sistema, slot),
                                        own = fastTaskIn(before, slot);
        if (!task || (own && own->text() == task->text()))
            continue;
        const QString routine = serviceRoutineOf(sistema, task->vector);
        if (!routine.isEmpty())
            declareFastTask(sistema, slot,
                            {decimal(number(task->frequency)), task->fromCounter, {routine}});
    }
}

void removeFastTask(Sistema61 &sistema, int slot) {
    // Or the channel would stay taken, and a build refuse its next use.
    if (const auto use = channelUse(slot); use && fastTaskIn(sistema, slot))
        sistema.set(*use, {});
    releaseInterrupt(sistema, Tareaveloz::vectors[std::size_t(slot)]);
    setFastTask(sistema, slot, {});
}
