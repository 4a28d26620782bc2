#pragma once

namespace gp32 {

struct Registers {
    enum Flag {
        Carry = 0x01,
        Zero = 0x02,
        Negative = 0x04,
        Masked = 0x08,
        HalfCarry = 0x10,
        AlwaysSet = 0x60,
        Overflow = 0x80
    };
    int a = 0, h = 0, x = 0, sp = 0xFF, pc = 0;
    int flags = AlwaysSet | Masked;

    bool operator==(const Registers &) const = default;
};

} // namespace gp32
