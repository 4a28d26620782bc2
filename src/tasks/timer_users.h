#pragma once

#include "model/configuration/sistema61.h"

/// Who counts on the way in which a timer runs, besides the sampler.
struct TimerUsers {
    bool tasks = false;      ///< fast tasks, in its overflow or a channel
    bool others = false;     ///< channels for pins and blocks, an event in its overflow
    bool needPeriod = false; ///< not only captures, which measure best while it runs free

    static TimerUsers of(const Sistema61 &sistema, int timer);
    bool any() const { return tasks || others; }
};

/// Something other than a fast task has the interrupt or the channel of a slot of `Tareaveloz`.
bool isTakenFromTasks(const Sistema61 &sistema, int slot);
