#pragma once

#include <QElapsedTimer>

#include <algorithm>
#include <functional>
#include <limits>

/// The quickest of several runs is the one that other programs have disturbed least. `prepare`
/// comes before each, and does not count.
inline double bestMilliseconds(int runs, const std::function<void()> &work,
                               const std::function<void()> &prepare = {}) {
    qint64 best = std::numeric_limits<qint64>::max();
    for (int run = 0; run < runs; ++run) {
        if (prepare)
            prepare();
        QElapsedTimer timer;
        timer.start();
        work();
        best = std::min(best, timer.nsecsElapsed());
    }
    return double(best) / 1e6;
}
