#pragma once

#include "chip/test_chip.h"

#include <QElapsedTimer>
#include <QTimer>

#include <functional>

namespace gp32 {

/// Runs the chip in real time, in slices of a millisecond, whenever the event loop runs. Several of
/// them on one chip do not make it faster.
class WallClock {
public:
    /// `before` is called ahead of each look at the wall clock. `between` is called once the chip
    /// has caught up, when at least one slice has passed since its last call.
    explicit WallClock(TestChip &chip, std::function<void()> before = {},
                       std::function<void()> between = {});

private:
    void catchUp();

    TestChip &m_chip;
    std::function<void()> m_before, m_between;
    ChipTime m_origin, m_lastCall; ///< in the chip's time
    QElapsedTimer m_elapsed;
    QTimer m_timer;
};

} // namespace gp32
