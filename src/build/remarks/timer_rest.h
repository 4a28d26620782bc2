#pragma once

#include "build/remarks/task_blocks.h"

#include <functional>

/// A timer rests with its conditional block: who works meanwhile?
struct TimerRest {
    const Tasks &tasks;
    const TaskBlock &timer;
    const QSet<QString> modes = findModes(); ///< what the timer works by, and what changes that

    /// The other block rests, too.
    bool includes(const TaskBlock &other) const;
    /// It has a conditional block of its own, so it may also rest while the timer works.
    bool isApart(const TaskBlock &other) const;
    /// It has a reason to work during the rest, and not only a button's order: a mode decides over
    /// it, or a bit that tells whether one of several is on, or a condition of its own.
    bool goesOnWithout(const TaskBlock &other) const;

    /// Such a block gives a bit or a variable its value, whichever of the conditions around the
    /// timer is the reason for its rest: a master switch is another one than a mode.
    using Choice = std::function<bool(const TaskBlock &)>;
    bool changes(const QString &name, const Choice &isMeant) const;
    /// Another block does so with the count of a timer, which does not go on with it then.
    bool changesCount(const TaskBlock &counting) const;

    QSet<QString> findModes() const;
};
