#pragma once

namespace gp32 {

inline constexpr int memorySize = 0x10000;
inline constexpr int ramStart = 0x40, ramEnd = 0x240;
inline constexpr int flashStart = 0x8000, flashEnd = 0xFE00;
inline constexpr int blockProtection = 0xFF7E; ///< FLBPR, a byte of flash
inline constexpr int vectorsStart = 0xFFDC;
inline constexpr int watchdogControl = 0xFFFF;

constexpr bool isRam(int address) {
    return address >= ramStart && address < ramEnd;
}
constexpr bool isFlash(int address) {
    return (address >= flashStart && address < flashEnd) || address >= vectorsStart
           || address == blockProtection;
}

/// In the order of their priority.
enum class Vector {
    Reset,
    Software,
    Irq,
    Pll,
    Timer1Channel0,
    Timer1Channel1,
    Timer1Overflow,
    Timer2Channel0,
    Timer2Channel1,
    Timer2Overflow,
    SpiReceive,
    SpiTransmit,
    SciError,
    SciReceive,
    SciTransmit,
    Keyboard,
    Converter,
    TimeBase
};

constexpr int addressOf(Vector vector) {
    return 0xFFFE - 2 * int(vector);
}

} // namespace gp32
