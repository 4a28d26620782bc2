#include "chip/machine/system.h"

#include "chip/machine/machine.h"

namespace gp32 {

namespace {

// Volts
constexpr double dischargedBelow = 0.1, deadBelow = 2, lowTrip = 2.6, highTrip = 4.25;
constexpr double testVoltageAboveSupply = 2.5;

} // namespace

System::System(Machine &machine) : Module(machine, CONFIG2, CONFIG1) {
    claim(SRSR, SRSR);
    claim(LVISR, LVISR);
    drive(machine.resetPin, Drive::PullUp);
    watch(machine.resetPin);
    powerUp();
    resetBy(PowerOn);
}

void System::resetBy(Cause cause) {
    m_causes |= cause;
    m_inReset = true;
    m_machine.processor.halt();
    wakeAt(now());
}

void System::wake() {
    m_machine.processor.reset();
    m_machine.monitor.reset();
    m_machine.watchdog.stop();
    for (Module *module : m_machine.modules)
        module->reset();
    if (supplyHoldsReset() || !m_machine.resetPin.level())
        return;

    m_inReset = false;
    ++m_resets;
    m_machine.watchdog.start();
    if (!m_machine.monitor.enter())
        m_machine.processor.start();
    else if (m_machine.monitor.wasEnteredBlank())
        m_causes |= BlankVector;
}

void System::powerUp() {
    m_discharged = false;
    m_options = 0;
    m_causes = PowerOn;
    m_machine.memory.fillRamWithNoise();
    m_machine.ports.fillLatchesWithNoise();
    m_machine.monitor.forget();
}

void System::supplyChanged() {
    if (circuit().supply() < dischargedBelow)
        m_discharged = true;
    else if (m_discharged && circuit().supply() > lowTrip)
        powerUp();

    if (m_inReset)
        wakeAt(now());
    else if (supplyHoldsReset())
        resetBy(LowVoltage);
}

void System::pinChanged(Pin &pin) {
    if (!pin.level())
        resetBy(ResetPin);
    else if (m_inReset)
        wakeAt(now());
}

bool System::supplyIsLow() const {
    return !has(LVIPWRD) && circuit().supply() < (has(LVI5OR3) ? highTrip : lowTrip);
}

bool System::supplyHoldsReset() const {
    return m_discharged || circuit().supply() < deadBelow || (supplyIsLow() && !has(LVIRSTD));
}

bool System::hasTestVoltage() const {
    return m_machine.irqPin.volts() >= circuit().supply() + testVoltageAboveSupply;
}

void System::enterStop() {
    m_machine.watchdog.stop();
    m_machine.clock.stop();
}

void System::leaveStop() {
    constexpr int shortRecovery = 32, longRecovery = 4096; // cycles of the crystal
    m_machine.clock.restartIn(
        m_machine.clock.crystalTime(has(SSREC) ? shortRecovery : longRecovery));
    m_machine.watchdog.start();
}

void System::reset() {
    m_options &= LVI5OR3; // only power-on brings the lower trip level back
    m_writtenOptions = 0;
}

int System::peek(int address) const {
    constexpr int LVIOUT = 0x80;
    switch (address) {
    case CONFIG1:
        return m_options & 0xFF;
    case CONFIG2:
        return m_options >> 8;
    case SRSR:
        return m_causes;
    default:
        return bitsIf(supplyIsLow(), LVIOUT);
    }
}

void System::wasRead(int address) {
    if (address == SRSR)
        m_causes = 0;
}

void System::write(int address, int value) {
    const int bits = address == CONFIG1 ? 0xFF : bitsIf(address == CONFIG2, SCIBDSRC | OSCSTOPENB);
    if (bits == 0 || (m_writtenOptions & bits))
        return;
    m_writtenOptions |= bits;
    m_options = (m_options & ~bits) | ((address == CONFIG1 ? value : value << 8) & bits);
    m_machine.watchdog.optionsChanged();
    if (supplyHoldsReset())
        resetBy(LowVoltage);
}

} // namespace gp32
