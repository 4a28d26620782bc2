#pragma once

#include "chip/machine/memory_map.h"
#include "chip/part.h"

namespace gp32 {

struct Machine;

/// A part inside the chip, with registers.
class Module : public Part {
public:
    virtual void reset() = 0;

    virtual int peek(int address) const = 0; ///< changes nothing
    virtual void wasRead(int /*address*/) {} ///< what a read by the processor changes
    virtual void write(int address, int value) = 0;

    virtual void busClockChanged() {}
    virtual void vectorFetched(Vector) {}

protected:
    /// Answers for the registers from `first` to `last`.
    Module(Machine &machine, int first, int last);
    void claim(int first, int last);

    Machine &m_machine;
};

/// `bits` in `value`, set or cleared.
constexpr int withBits(int value, int bits, bool set) {
    return set ? value | bits : value & ~bits;
}
constexpr int bitsIf(bool condition, int bits) {
    return condition ? bits : 0;
}

} // namespace gp32
