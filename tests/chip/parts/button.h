#pragma once

#include "chip/part.h"

namespace gp32 {

/// A contact from a pin to ground, or to the supply. It brings no resistor: without a pull-up the
/// released pin is open.
class Button : public Part {
public:
    explicit Button(Pin &pin, Drive pressed = Drive::Low)
        : Part(pin.circuit()), m_pin(pin), m_pressed(pressed) {}

    void press() { drive(m_pin, m_pressed); }
    void release() { drive(m_pin, Drive::Open); }
    void pressFor(ChipTime time) {
        press();
        wakeIn(time);
    }

private:
    void wake() override { release(); }

    Pin &m_pin;
    Drive m_pressed;
};

} // namespace gp32
