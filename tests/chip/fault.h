#pragma once

namespace gp32 {

/// What a real chip would suffer in silence, and no sound firmware does.
enum class Fault {
    IllegalOpcode,
    IllegalAddress,
    UnknownRegister, ///< or a mode of a module that is not modelled
    Watchdog,
    Stack,        ///< outside its area
    UnwrittenRam, ///< a jump or a return through it
    Starvation,   ///< interrupts have kept the program from running for a second
    PllUnlocked,  ///< selected before its lock
    PllChanged,   ///< while it is on
    BusTooFast,
    ConverterClock,
    FlashOrder,
    FlashTime,
    FlashRow,         ///< two rows in a burst
    FlashTwice,       ///< a byte is programmed again without an erase
    FlashHighVoltage, ///< too long on one row
    FlashBusy,        ///< read, or the watchdog served, during a sequence
    FlashProtected,
    FlashStore, ///< without a sequence
    Contention, ///< two drivers against each other on a pin
    Part        ///< a part on the pins is used against its data sheet
};

} // namespace gp32
