#include "chip/pin.h"

#include "chip/part.h"

#include <algorithm>
#include <utility>

namespace gp32 {

Pin::Pin(Circuit &circuit, const QString &name) : m_circuit(circuit), m_name(name) {
    circuit.m_pins.push_back(this);
}

Pin::~Pin() {
    std::erase(m_circuit.m_pins, this);
}

double Pin::volts() const {
    if (m_volts && m_drive < Drive::High)
        return *m_volts;
    return m_level ? m_circuit.supply() : 0;
}

Drive Pin::driveWithout(const Part &part) const {
    Drive strongest = Drive::Open;
    for (const Driver &driver : m_drivers)
        if (driver.part != &part)
            strongest = std::max(strongest, driver.drive);
    return strongest;
}

void Pin::set(Drive drive) {
    m_volts.reset();
    put(nullptr, drive);
    settle();
}

void Pin::setVolts(double volts) {
    m_volts = volts;
    put(nullptr, Drive::Open);
    settle();
}

bool Pin::put(const Part *part, Drive drive) {
    auto driver = std::ranges::find(m_drivers, part, &Driver::part);
    if (driver == m_drivers.end())
        driver = m_drivers.insert(driver, {part, Drive::Open});
    const bool changes = std::exchange(driver->drive, drive) != drive;

    m_drive = std::ranges::max(m_drivers, {}, &Driver::drive).drive;
    m_level = m_volts && m_drive < Drive::High ? *m_volts > Circuit::usualSupply / 2
                                               : m_drive == Drive::High || m_drive == Drive::PullUp;
    return changes;
}

void Pin::settle() {
    if (isContended()) {
        m_circuit.m_contentionSuspected = true;
        m_circuit.m_nextEvent = m_circuit.m_now;
    }
    for (Part *part : m_watchers)
        part->driveChanged(*this);
    if (std::exchange(m_toldLevel, m_level) != m_level)
        for (Part *part : m_watchers)
            part->pinChanged(*this);
}

void Pin::forget(const Part &part) {
    std::erase(m_watchers, &part);
    if (std::ranges::count(m_drivers, &part, &Driver::part) > 0 && put(&part, Drive::Open))
        settle();
}

bool Pin::isContended() const {
    return m_drive == Drive::Low && std::ranges::count(m_drivers, Drive::High, &Driver::drive) > 0;
}

} // namespace gp32
