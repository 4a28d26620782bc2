#include "chip/machine/pin_interrupts.h"

#include "chip/machine/machine.h"

namespace gp32 {

PinInterrupt::PinInterrupt(Machine &machine, int first, int last, Vector vector)
    : Module(machine, first, last), m_vector(vector) {}

void PinInterrupt::reset() {
    m_control = 0;
    m_latched = false;
    m_wasLow = isLow();
    updateRequest();
}

int PinInterrupt::peek(int) const {
    return m_control | bitsIf(isPending(), FLAG);
}

void PinInterrupt::write(int, int value) {
    m_control = value & (MODE | IMASK);
    if (value & ACK)
        m_latched = false;
    updateRequest();
}

void PinInterrupt::vectorFetched(Vector vector) {
    if (vector == m_vector)
        PinInterrupt::write(0, m_control | ACK);
}

void PinInterrupt::look() {
    const bool low = isLow();
    m_latched |= low && !m_wasLow;
    m_wasLow = low;
    updateRequest();
}

void PinInterrupt::updateRequest() {
    m_machine.processor.request(m_vector, isPending() && !(m_control & IMASK));
}

Irq::Irq(Machine &machine) : PinInterrupt(machine, INTSCR, INTSCR, Vector::Irq) {
    drive(machine.irqPin, Drive::PullUp);
    watch(machine.irqPin);
}

bool Irq::isLow() const {
    return !m_machine.irqPin.level();
}

Keyboard::Keyboard(Machine &machine) : PinInterrupt(machine, INTKBSCR, INTKBIER, Vector::Keyboard) {
    for (std::size_t bit = 0; bit < pins; ++bit)
        watch(machine.ports.pin({PortBit::A, bit}));
}

void Keyboard::reset() {
    m_enabled = 0;
    PinInterrupt::reset();
}

int Keyboard::peek(int address) const {
    return address == INTKBIER ? m_enabled : PinInterrupt::peek(address);
}

void Keyboard::write(int address, int value) {
    if (address == INTKBSCR)
        return PinInterrupt::write(address, value);
    m_enabled = value;
    look(); // before the pull-ups have raised the pins: the false first request
    for (std::size_t bit = 0; bit < pins; ++bit)
        m_machine.ports.lend({PortBit::A, bit},
                             value >> bit & 1 ? std::optional(Drive::PullUp) : std::nullopt);
}

bool Keyboard::isLow() const {
    for (std::size_t bit = 0; m_enabled >> bit != 0; ++bit)
        if ((m_enabled >> bit & 1) && !m_machine.ports.pin({PortBit::A, bit}).level())
            return true;
    return false;
}

} // namespace gp32
