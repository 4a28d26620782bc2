#include "chip/machine/clock_generator.h"

#include "chip/machine/machine.h"
#include "platform/text.h"

#include <algorithm>
#include <cmath>
#include <utility>

namespace gp32 {

ClockGenerator::ClockGenerator(Machine &machine) : Module(machine, PCTL, PMDS) {}

void ClockGenerator::setCrystal(double hertz) {
    m_crystal = hertz;
    retime(now());
}

double ClockGenerator::reference() const {
    return m_crystal / std::max(m_referenceDivider, 1);
}

double ClockGenerator::oscillator() const {
    return reference() * std::max(m_multiplier, 1) * (1 << ((m_control & PRE) >> 2));
}

double ClockGenerator::busFrequency() const {
    return (m_control & BCS ? oscillator() : m_crystal) / m_divider;
}

std::int64_t ClockGenerator::cycles() const {
    return m_cyclesBefore + (now() > m_since ? (now() - m_since) / m_period : 0);
}

ChipTime ClockGenerator::timeOf(std::int64_t cycle) const {
    return isStopped() ? never : m_since + (cycle - m_cyclesBefore) * m_period;
}

void ClockGenerator::retime(ChipTime since) {
    constexpr double fastestBus = 8.2e6;
    m_cyclesBefore = cycles();
    m_since = since;
    m_period = fromSeconds(1 / busFrequency());
    if (busFrequency() > fastestBus)
        report(u"the bus runs at %1 Hz"_s.arg(busFrequency(), 0, 'f', 0), Fault::BusTooFast);
    for (Module *module : m_machine.modules)
        module->busClockChanged();
}

/// The chip wakes up on the crystal.
void ClockGenerator::stop() {
    m_control &= ~BCS;
    setLocked(false);
    wakeAt(never);
    retime(never);
}

void ClockGenerator::restartIn(ChipTime recovery) {
    switchPll(m_control & PLLON);
    retime(now() + recovery);
}

void ClockGenerator::halveDivider() {
    m_divider = usualDivider / 2;
    retime(now());
}

void ClockGenerator::selectMonitorPll() {
    m_multiplier = 0x12C;
    m_range = 0x80;
    m_control = PLLON | BCS | 1;
    m_automatic = m_locked = true;
    wakeAt(never);
    retime(now());
}

void ClockGenerator::reset() {
    m_divider = usualDivider;
    m_control = 0;
    m_multiplier = m_range = 0x40;
    m_referenceDivider = 1;
    m_automatic = false;
    switchPll(true);
    retime(now());
}

int ClockGenerator::peek(int address) const {
    switch (address) {
    case PCTL:
        return m_control;
    case PBWC:
        return bitsIf(m_automatic, AUTO | bitsIf(m_locked, LOCK | ACQ));
    case PMSH:
        return m_multiplier >> 8;
    case PMSL:
        return m_multiplier & 0xFF;
    case PMRS:
        return m_range;
    default:
        return m_referenceDivider;
    }
}

void ClockGenerator::wasRead(int address) {
    if (address != PCTL)
        return;
    m_control &= ~PLLF;
    updateRequest();
}

void ClockGenerator::write(int address, int value) {
    switch (address) {
    case PCTL:
        return writeControl(value);
    case PBWC:
        m_automatic = value & AUTO;
        return;
    case PMSH:
        return writeSetting(m_multiplier, (value & 0xF) << 8 | (m_multiplier & 0xFF));
    case PMSL:
        return writeSetting(m_multiplier, (m_multiplier & 0xF00) | value);
    case PMRS:
        return writeSetting(m_range, value);
    default:
        return writeSetting(m_referenceDivider, value & 0xF);
    }
}

void ClockGenerator::writeSetting(int &setting, int value) {
    if (!(m_control & PLLON))
        setting = value;
    else if (setting != value)
        report(u"the PLL is changed while it is on"_s, Fault::PllChanged);
}

void ClockGenerator::writeControl(int value) {
    const bool wasOn = m_control & PLLON, wasSelected = m_control & BCS;
    // One write cannot change both.
    const bool on = (value & PLLON) || wasSelected;
    const bool selected = (value & BCS) && wasOn && on;

    int exponents = m_control & (PRE | VPR);
    if (!wasOn || (value & PLLON)) // who turns it off does not mean the other bits
        writeSetting(exponents, value & (PRE | VPR));
    m_control = (m_control & (PLLF | PLLON)) | bitsIf(m_automatic, value & PLLIE)
                | bitsIf(selected, BCS) | exponents;
    if (on != wasOn)
        switchPll(on);
    if (selected && !wasSelected && !m_locked)
        report(u"the PLL is selected before it has locked"_s, Fault::PllUnlocked);
    if (selected != wasSelected)
        retime(now());
    updateRequest();
}

void ClockGenerator::switchPll(bool on) {
    m_control = withBits(m_control, PLLON, on);
    setLocked(false);
    wakeAt(on && canLock() ? now() + lockTime : never);
}

bool ClockGenerator::canLock() const {
    constexpr double lowestReference = 30e3, highestReference = 100e3;
    constexpr double rangeStep = 38'400, reach = 0.25; // around the middle of the range
    const int exponent = m_control & VPR;
    const double middle = m_range * rangeStep * (1 << exponent);
    return reference() >= lowestReference && reference() <= highestReference && exponent != VPR
           && std::abs(oscillator() - middle) <= reach * middle;
}

void ClockGenerator::wake() {
    setLocked(true);
}

void ClockGenerator::setLocked(bool locked) {
    if (std::exchange(m_locked, locked) != locked && m_automatic)
        m_control |= PLLF;
    updateRequest();
}

void ClockGenerator::updateRequest() {
    m_machine.processor.request(Vector::Pll, (m_control & PLLIE) && (m_control & PLLF));
}

} // namespace gp32
