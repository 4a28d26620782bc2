#pragma once

#include "model/configuration/sistema61.h"

#include <array>
#include <optional>

/// A routine that a timer's interrupt calls at a frequency of its own.
struct Tareaveloz {
    /// The interrupt that each slot is bound to: overflow and three channels of timer 1, overflow
    /// and two channels of timer 2, the time base. 0: no chip has it.
    static constexpr std::array vectors{6, 4, 5, 0, 9, 7, 8, 17};
    static constexpr int slotCount = int(vectors.size());
    static constexpr int slotsPerTimer = 4;

    int vector = 0;
    bool fromCounter = false; ///< the next time counts from now, not from the last one
    int prescaler = 1;
    int modulo = 0;         ///< counts of the timer from one call to the next
    QString frequency = {}; ///< hertz, as the user typed it

    static Tareaveloz parse(QStringView record);
    QString text() const; ///< "04:0640:000125:001000"
};

/// No task can be declared for it.
inline constexpr int timeBaseSlot = 7;

constexpr int timerOfSlot(int slot) { ///< 1 or 2
    return slot / Tareaveloz::slotsPerTimer + 1;
}
constexpr int channelOfSlot(int slot) { ///< -1: the overflow
    return slot % Tareaveloz::slotsPerTimer - 1;
}
constexpr int slotOfChannel(int timer, int channel) {
    return (timer - 1) * Tareaveloz::slotsPerTimer + 1 + channel;
}
constexpr bool isOverflowSlot(int slot) {
    return channelOfSlot(slot) < 0;
}
/// The cell that says what the channel of a slot does; nothing for an overflow.
std::optional<Cell> channelUse(int slot);

/// Nothing: the slot is free.
std::optional<Tareaveloz> fastTaskIn(const Sistema61 &sistema, int slot);
void setFastTask(Sistema61 &sistema, int slot, const std::optional<Tareaveloz> &task);
