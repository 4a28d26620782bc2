#pragma once

#include <QStringList>

class Sistema61;

/// The registers of timers, by the names that blocks have for them, in which the same value means
/// something else than in the other program: a timer counts at another pace here, or its channel
/// has another use. Those of a timer that stands still are left to the build.
QStringList timerRegistersOfOtherMeaning(const Sistema61 &sistema, const Sistema61 &other);
