#include "tasks/timer_users.h"

#include "build/resources/service_plan.h"
#include "model/configuration/chip_timers.h"
#include "model/configuration/tareaveloz.h"

namespace {

bool isCapture(const Sistema61 &sistema, int slot) {
    const std::optional<Cell> use = channelUse(slot);
    return use && number(sistema[*use]) == 1;
}

} // namespace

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
            const bool hasTask = fastTaskIn(sistema, slot).has_value(),
                       hasOther = isTakenFromTasks(sistema, slot);
            users.tasks |= hasTask;
            users.others |= hasOther;
            users.needPeriod |= hasTask || (hasOther && !isCapture(sistema, slot));
        }
    return users;
}
