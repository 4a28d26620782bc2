#include "chip/part.h"

#include <algorithm>

namespace gp32 {

Part::Part(Circuit &circuit) : m_circuit(circuit) {
    circuit.m_parts.push_back(this);
}

Part::~Part() {
    std::erase(m_circuit.m_parts, this);
    for (Pin *pin : m_circuit.m_pins)
        pin->forget(*this);
}

void Part::watch(Pin &pin) {
    if (std::ranges::count(pin.m_watchers, this) == 0)
        pin.m_watchers.push_back(this);
}

void Part::drive(Pin &pin, Drive drive) {
    if (pin.put(this, drive))
        pin.settle();
}

void Part::drive(std::span<Driven> pins) {
    for (Driven &driven : pins)
        if (!driven.pin->put(this, driven.drive))
            driven.pin = nullptr;
    for (const Driven &driven : pins)
        if (driven.pin)
            driven.pin->settle();
}

void Part::wakeAt(ChipTime time) {
    m_wake = std::max(time, now());
    m_circuit.m_nextEvent = std::min(m_circuit.m_nextEvent, m_wake);
}

void Part::report(const QString &what, Fault fault) const {
    m_circuit.fault(fault, what);
}

} // namespace gp32
