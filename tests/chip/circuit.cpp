#include "chip/circuit.h"

#include "chip/part.h"
#include "platform/text.h"

#include <algorithm>
#include <utility>

namespace gp32 {

void Circuit::runNextEvent() {
    m_now = m_nextEvent;
    const auto first = [this] { return *std::ranges::min_element(m_parts, {}, &Part::m_wake); };
    for (Part *part = first(); part->m_wake <= m_now; part = first()) {
        part->m_wake = never;
        part->wake();
    }
    m_nextEvent = first()->m_wake;
    if (std::exchange(m_contentionSuspected, false))
        lookForContention();
}

/// Only when all have had their say: one driver may take over from another in the same instant.
void Circuit::lookForContention() {
    for (const Pin *pin : m_pins)
        if (pin->isContended())
            fault(Fault::Contention, u"%1 is driven high and low at once"_s.arg(pin->name()));
}

void Circuit::setSupply(double volts) {
    if (std::exchange(m_supply, volts) == volts)
        return;
    for (Part *part : m_parts)
        part->supplyChanged();
}

int Circuit::noise() {
    return int(m_noise() & 0xFF);
}

} // namespace gp32
