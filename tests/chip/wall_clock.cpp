#include "chip/wall_clock.h"

#include <algorithm>
#include <utility>

namespace gp32 {

namespace {
constexpr auto slice = 1ms;
/// What a stalled process has missed beyond this is not made up.
constexpr ChipTime longestCatchUp = 500ms;
} // namespace

WallClock::WallClock(TestChip &chip, std::function<void()> before, std::function<void()> between)
    : m_chip(chip),
      m_before(std::move(before)),
      m_between(std::move(between)),
      m_origin(chip.now()),
      m_lastCall(chip.now()) {
    m_timer.setTimerType(Qt::PreciseTimer);
    m_timer.callOnTimeout([this] { catchUp(); });
    m_timer.start(slice);
    m_elapsed.start();
}

void WallClock::catchUp() {
    if (m_before)
        m_before();
    const ChipTime behind = m_origin + m_elapsed.nsecsElapsed() * 1ns - m_chip.now();
    // A chip that is ahead has been run by a test, or by another clock: this one goes on from
    // there.
    const ChipTime kept = std::clamp<ChipTime>(behind, 0s, longestCatchUp);
    m_origin -= behind - kept;
    if (kept > 0s)
        m_chip.run(kept);
    if (m_between && m_chip.now() - m_lastCall >= slice) {
        m_lastCall = m_chip.now();
        m_between();
    }
}

} // namespace gp32
