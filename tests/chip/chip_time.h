#pragma once

#include <chrono>
#include <cstdint>

namespace gp32 {

/// Picoseconds, since the bus clock changes while the chip runs. `20ms` and `5us` convert to it.
using ChipTime = std::chrono::duration<std::int64_t, std::pico>;

inline constexpr ChipTime never = ChipTime::max();

constexpr ChipTime fromSeconds(double seconds) {
    return std::chrono::round<ChipTime>(std::chrono::duration<double>(seconds));
}
constexpr double inSeconds(ChipTime time) {
    return std::chrono::duration<double>(time).count();
}

} // namespace gp32

using namespace std::chrono_literals;
