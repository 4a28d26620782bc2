#pragma once

#include "build/remarks/timer_rest.h"

/// What a delay finds at its input when its conditional block works again.
struct ResumedInput {
    enum Level {
        On,     ///< as always, so it never begins anew
        Unsure, ///< whatever is there then
        Off     ///< at first, so it begins anew
    };
    Level level = On;
    /// It comes of the rest: a pump that rests has no flow, or gets its order anew. An overload
    /// comes from outside.
    bool isCaused = false;
    bool needsMode = false;  ///< it is off while the timer rests
    QSet<QString> bits = {}; ///< by which it goes on and off
};
ResumedInput inputAfter(const TimerRest &rest);
