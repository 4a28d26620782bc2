#include "tasks/fast_tasks.h"

#include "model/configuration/chip_timers.h"

namespace {

constexpr int slotsPerTimer = 4;

constexpr int timerOfSlot(int slot) {
    return slot / slotsPerTimer + 1;
}
constexpr int channelOfSlot(int slot) {
    return slot % slotsPerTimer - 1;
}

/// 0: it cannot be known.
int busFrequencyOf(const Sistema61 &sistema) {
    if (const int bus = wholeNumber(sistema[cell::busFrequency]); bus != 0)
        return bus;
    const double divider = number(sistema[cell::busDivider]);
    return divider == 0 ? 0 : wholePart(number(sistema[cell::oscillator]) / divider);
}

constexpr int useOfChannel(int channel) {
    return channel == 0 ? timer::use0 : timer::use1;
}

/// The channel compares, and leaves its pin alone.
void useChannelForCompare(Sistema61 &sistema, int timer, int channel) {
    const int compareAction = (channel == 0 ? timer::captureEdge0 : timer::captureEdge1) + 1;
    sistema.set(timerCell(compareAction, timer), u"0"_s);
    sistema.set(timerCell(useOfChannel(channel), timer), u"2"_s);
}

} // namespace

bool isOverflowSlot(int slot) {
    return slot % slotsPerTimer == 0;
}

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
        if (const int modulo = bus / prescaler / hertz; modulo < limit)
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
    const auto count =
        Calculaprescaler(sistema, wish.frequency, overflow ? overflowLimit : compareLimit);
    if (!count)
        return FastTaskResult::BadFrequency;
    if (pacesFastGroup(sistema, timer))
        return FastTaskResult::TimerPaces;
    if (!serveInterrupt(sistema, vector, wish.routine))
        return FastTaskResult::NoRoomForRoutine;

    sistema.set(cell::busFrequency, decimal(busFrequencyOf(sistema)));
    sistema.set(timerCell(timer::prescaler, timer), decimal(count->prescaler));
    sistema.set(timerCell(timer::frequency, timer), overflow ? wish.frequency : freeRunningTimer);
    if (!overflow)
        useChannelForCompare(sistema, timer, channelOfSlot(slot));
    setFastTask(sistema, slot,
                Tareaveloz{vector, wish.fromCounter && !overflow, count->prescaler, count->modulo,
                           wish.frequency});
    return FastTaskResult::Declared;
}

void removeFastTask(Sistema61 &sistema, int slot) {
    // Or the channel would stay taken, and a build refuse its next use.
    if (fastTaskIn(sistema, slot) && slot != timeBaseSlot && !isOverflowSlot(slot))
        sistema.set(timerCell(useOfChannel(channelOfSlot(slot)), timerOfSlot(slot)), {});
    releaseInterrupt(sistema, Tareaveloz::vectors[std::size_t(slot)]);
    setFastTask(sistema, slot, {});
}
