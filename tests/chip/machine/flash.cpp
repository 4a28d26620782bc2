#include "chip/machine/flash.h"

#include "chip/machine/machine.h"
#include "platform/numbers.h"
#include "platform/text.h"

#include <utility>

namespace gp32 {

namespace {

constexpr ChipTime beforeHighVoltage = 10us, beforeFirstByte = 5us;
constexpr ChipTime shortestByte = 30us, longestByte = 40us;
constexpr ChipTime shortestErase = 1ms, thoroughErase = 4ms, longestErase = 5500us;
constexpr ChipTime hold = 5us, holdOfMassErase = 100us, recovery = 1us;
constexpr ChipTime mostHighVoltage = 4ms;
constexpr int erasesOfAFreshPage = 1000;
constexpr double slowestBus = 1e6;
constexpr int lockedReading = 0xAD;

QString place(int address) {
    return u'$' + hexadecimal(address, 4);
}

} // namespace

Flash::Flash(Machine &machine) : Module(machine, FLCR, FLCR) {}

int Flash::erases() const {
    int sum = 0;
    for (const auto &[page, count] : m_erases)
        sum += count;
    return sum;
}

int Flash::erases(int address) const {
    const auto page = m_erases.find(address / pageSize);
    return page == m_erases.end() ? 0 : page->second;
}

void Flash::cutSupplyAt(int operation) {
    m_cutAt = m_operations + operation;
}

QByteArray Flash::contents() const {
    QByteArray bytes;
    for (int address = flashStart; address < memorySize; ++address)
        bytes += char(m_machine.memory.cell(address));
    return bytes;
}

void Flash::setContents(const QByteArray &bytes) {
    for (int address = flashStart; address < memorySize; ++address)
        if (isFlash(address))
            m_machine.memory.poke(address, bytes.at(address - flashStart));
}

void Flash::setLocked(bool locked) {
    m_locked = locked;
    m_machine.memory.setFlashAtRest(false);
}

int Flash::readCell(int address) {
    const int value = m_machine.memory.cell(address);
    if (address == blockProtection && m_step == Step::ModeChosen) {
        m_protection = value;
        go(Step::ProtectionRead);
    } else if (m_control != 0 && address != blockProtection) {
        report(u"%1 is read while FLCR is not 0"_s.arg(place(address)), Fault::FlashBusy);
        return circuit().noise();
    } else if (m_control == 0 && took(u"the flash's return to reading"_s, recovery)) {
        m_machine.memory.setFlashAtRest(!m_locked);
    }
    return m_locked ? lockedReading : value;
}

void Flash::writeCell(int address, int value) {
    const bool programming = m_step == Step::HighVoltage && m_mode == PGM;
    const bool inRow = address / rowSize == m_latched / rowSize;
    const bool latching = m_step == Step::ProtectionRead;
    if (address == watchdogControl && !(programming && inRow) && !(latching && m_mode == PGM)) {
        if (m_control != 0)
            report(u"the watchdog is served while FLCR is not 0"_s, Fault::FlashBusy);
    } else if (m_control == 0) {
        report(u"a store into the flash at %1"_s.arg(place(address)), Fault::FlashStore);
    } else if (latching) {
        m_latched = address;
        go(Step::AddressLatched);
    } else if (!programming) {
        report(u"%1 is written out of turn"_s.arg(place(address)), Fault::FlashOrder);
    } else if (!inRow) {
        report(u"%1 is not in the row of %2"_s.arg(place(address), place(m_latched)),
               Fault::FlashRow);
    } else {
        program(address, value);
    }
}

void Flash::reset() {
    if (m_byte) {
        if (now() - m_stepAt < shortestByte)
            m_byte->value |= circuit().noise();
        m_stepAt = now() - shortestByte;
        endByte();
    } else if (m_step == Step::HighVoltage && m_mode != PGM) {
        erase(false);
    }
    m_control = 0;
    m_step = Step::Nothing;
    m_stepAt = now() - recovery;
    wakeAt(never);
}

void Flash::write(int, int value) {
    value &= PGM | ERASE | MASS | HVEN;
    if (value == m_control)
        return;
    if (!advance(value)) {
        report(u"FLCR goes from $%1 to $%2 out of turn"_s.arg(hexadecimal(m_control, 2),
                                                              hexadecimal(value, 2)),
               Fault::FlashOrder);
        reset();
        return;
    }
    m_control = value;
    m_machine.memory.setFlashAtRest(false);
}

/// False when the sequence does not go on with this value of FLCR.
bool Flash::advance(int value) {
    const int mode = value & (PGM | ERASE);
    if (m_step == Step::Nothing && (value == PGM || (value & ~MASS) == ERASE)) {
        m_mode = value;
        go(Step::ModeChosen);
    } else if (m_step == Step::AddressLatched && value == (m_mode | HVEN)) {
        raiseVoltage();
    } else if (m_step == Step::HighVoltage && (value & HVEN) && mode == 0) {
        if (m_mode == PGM)
            endByte();
        else
            endErase();
        go(Step::ModeCleared);
    } else if (m_step == Step::ModeCleared && value == 0) {
        endHighVoltage();
    } else if (m_step < Step::HighVoltage && value == 0) { // given up in time
        go(Step::Nothing);
    } else {
        return false;
    }
    return true;
}

void Flash::raiseVoltage() {
    took(u"the wait before the high voltage"_s, beforeHighVoltage);
    if (m_machine.clock.busFrequency() < slowestBus)
        report(u"the bus is too slow for the flash"_s, Fault::FlashTime);
    m_allowed = isAllowed();
    m_highVoltageAt = now();
    go(Step::HighVoltage);
    if (m_mode != PGM)
        countOperation(shortestErase);
}

bool Flash::isAllowed() {
    if (m_locked && !(isMassErase() && m_latched == blockProtection))
        return false;
    if (m_protection == erased || m_machine.system.hasTestVoltage()
        || (!isMassErase() && m_latched < flashStart + m_protection * pageSize))
        return true;
    report(u"FLBPR protects %1"_s.arg(isMassErase() ? u"the flash"_s : place(m_latched)),
           Fault::FlashProtected);
    return false;
}

void Flash::program(int address, int value) {
    if (m_byte)
        endByte();
    else
        took(u"the wait before the first byte"_s, beforeFirstByte);
    if (m_allowed && value != erased && m_machine.memory.cell(address) != erased)
        report(u"%1 is programmed twice"_s.arg(place(address)), Fault::FlashTwice);
    m_byte = {address, value};
    go(Step::HighVoltage);
    countOperation(shortestByte);
}

void Flash::endByte() {
    if (!m_byte)
        return;
    auto [address, value] = *std::exchange(m_byte, {});
    if (!took(u"programming "_s + place(address), shortestByte, longestByte))
        value |= circuit().noise();
    if (m_allowed)
        m_machine.memory.poke(address, m_machine.memory.cell(address) & value);
}

void Flash::endErase() {
    const bool worn = erases(m_latched) >= erasesOfAFreshPage;
    const ChipTime least = isMassErase() || worn ? thoroughErase : shortestErase;
    took(u"the erase"_s, least, isMassErase() ? never : longestErase);
    erase(now() - m_stepAt >= least);
}

void Flash::erase(bool completely) {
    if (!m_allowed)
        return;
    const int first = isMassErase() ? flashStart : m_latched / pageSize * pageSize;
    const int end = isMassErase() ? memorySize : first + pageSize;
    for (int address = first; address < end; ++address) {
        if (isFlash(address))
            m_machine.memory.poke(address, completely ? erased : circuit().noise());
        if (address % rowSize == 0)
            m_highVoltage.erase(address / rowSize);
        if (address % pageSize == 0)
            ++m_erases[address / pageSize];
    }
}

void Flash::endHighVoltage() {
    took(u"the hold of the high voltage"_s, isMassErase() ? holdOfMassErase : hold);
    if (m_mode == PGM
        && (m_highVoltage[m_latched / rowSize] += now() - m_highVoltageAt) > mostHighVoltage)
        report(u"the row of %1 has had too much high voltage"_s.arg(place(m_latched)),
               Fault::FlashHighVoltage);
    go(Step::Nothing);
}

void Flash::countOperation(ChipTime length) {
    if (++m_operations == m_cutAt)
        wakeIn(length / 2);
}

void Flash::go(Step step) {
    m_step = step;
    m_stepAt = now();
}

/// Whether the time since the last step is within these limits; else that is a fault.
bool Flash::took(const QString &what, ChipTime least, ChipTime most) const {
    constexpr ChipTime rounding = 1ns; // a bus period is a whole number of picoseconds
    const ChipTime time = now() - m_stepAt;
    if (time + rounding >= least && time - rounding <= most)
        return true;
    report(u"%1 takes %2 µs"_s.arg(what).arg(inSeconds(time) * 1e6, 0, 'f', 1), Fault::FlashTime);
    return false;
}

} // namespace gp32
