#include "tasks/timer_users.h"

#include "build/resources/service_plan.h"
#include "model/configuration/chip_timers.h"
#include "model/configuration/tareaveloz.h"

bool isTakenFromTasks(const Sistema61 &sistema, int slot) {
    if (fastTaskIn(sistema, slot))
        return false;
    const std::optional<Cell> use = channelUse(slot);
    return hasRoutine(sistema, Tareaveloz::vectors[std::size_t(slot)])
           || (use && number(sistema[*use]) != 0);
}

TimerUsers TimerUsers::of(const Sistema61 &sistema, int timer) {
    TimerUsers users;
    for (int slot = 0; slot < timeBaseSlot; ++slot)
        if (timerOfSlot(slot) == timer && Tareaveloz::vectors[std::size_t(slot)] != 0) {
            users.tasks |= fastTaskIn(sistema, slot).has_value();
            users.others |= isTakenFromTasks(sistema, slot);
        }
    return users;
}
