#include "chip/machine/spi.h"

#include "chip/machine/machine.h"

namespace gp32 {

Spi::Spi(Machine &machine) : Module(machine, SPCR, SPDR) {
    watch(machine.ports.pin(select));
    watch(machine.ports.pin(serialClock));
}

void Spi::reset() {
    m_status = m_seen = 0;
    writeControl(SPMSTR | CPHA);
    update();
}

int Spi::peek(int address) const {
    return address == SPCR ? m_control : address == SPSCR ? m_status : m_received;
}

void Spi::wasRead(int address) {
    if (address == SPSCR) {
        m_seen = m_status;
    } else if (address == SPDR) {
        m_status &= ~(m_seen & (SPRF | OVRF));
        m_seen &= MODF;
        update();
    }
}

void Spi::write(int address, int value) {
    constexpr int settings = ERRIE | MODFEN | SPR;
    if (address == SPCR) {
        m_status &= ~(m_seen & MODF);
        m_seen &= ~MODF;
        writeControl(value & ~0x40);
    } else if (address == SPSCR) {
        m_status = (m_status & ~settings) | (value & settings);
    } else if (has(SPE)) {
        m_toSend = value;
        m_status &= ~SPTE;
        load();
    }
    update();
}

void Spi::writeControl(int value) {
    m_control = value;
    if (has(SPE))
        return;
    m_status |= SPTE;
    m_shifting = m_loaded = false;
    m_edges = 0;
    wakeAt(never);
}

bool Spi::isSelected() const {
    return !m_machine.ports.pin(select).level();
}

/// From the data register into the shifter, as soon as that is free.
void Spi::load() {
    if (m_shifting || m_loaded || (m_status & SPTE))
        return;
    m_shifter = m_toSend;
    m_loaded = true;
    m_status |= SPTE;
    if (has(SPMSTR)) {
        begin();
        wakeIn(halfPeriod());
    }
}

void Spi::begin() {
    m_shifting = true;
    m_loaded = false;
    m_edges = 0;
    if (!has(CPHA))
        m_output = m_shifter & 0x80;
}

ChipTime Spi::halfPeriod() const {
    return (1 << 2 * (m_status & SPR)) * m_machine.clock.busPeriod();
}

/// The input is read before the edge and the output changes behind it, as hold times have it.
void Spi::wake() {
    const bool input = read(miso);
    ++m_edges;
    update();
    shift(input);
    if (m_edges < edgesPerByte)
        wakeIn(halfPeriod());
    else
        finish();
    update();
}

void Spi::pinChanged(Pin &pin) {
    if (!has(SPE))
        return;
    if (&pin == &m_machine.ports.pin(select)) {
        selectChanged();
    } else if (!has(SPMSTR) && isSelected()) {
        if (!m_shifting && has(CPHA) && pin.level() != has(CPOL))
            begin();
        if (!m_shifting)
            return;
        ++m_edges;
        shift(read(mosi));
        if (m_edges == edgesPerByte)
            finish();
    } else {
        return;
    }
    update();
}

void Spi::selectChanged() {
    const bool faulty = has(SPMSTR) ? isSelected() : !isSelected() && m_shifting;
    if (faulty && (m_status & MODFEN)) {
        m_status |= MODF;
        if (has(SPMSTR))
            return writeControl(m_control & ~SPE);
    }
    if (has(SPMSTR))
        return;
    m_shifting = false;
    load();
    if (isSelected() && !has(CPHA))
        begin();
}

void Spi::shift(bool input) {
    const bool leading = m_edges % 2 == 1;
    if (leading != has(CPHA))
        m_shifter = (m_shifter << 1 | input) & 0xFF;
    else if (m_edges < edgesPerByte)
        m_output = m_shifter & 0x80;
}

void Spi::finish() {
    if (m_status & (SPRF | OVRF)) {
        m_status |= OVRF;
    } else {
        m_received = m_shifter;
        m_status |= SPRF;
    }
    m_shifting = false;
    load();
}

bool Spi::read(PortBit at) const {
    const Pin &pin = m_machine.ports.pin(at);
    return pin.isOpen() ? circuit().noise() & 1 : pin.level();
}

void Spi::update() {
    const auto lend = [this](PortBit at, bool isOutput, bool level) {
        const Drive drive = !isOutput || (level && has(SPWOM)) ? Drive::Open : driveOf(level);
        m_machine.ports.lend(at, has(SPE) ? std::optional(drive) : std::nullopt);
    };
    const bool master = has(SPMSTR);
    lend(serialClock, master, has(CPOL) != (m_edges % 2 == 1));
    lend(mosi, master, m_output);
    lend(miso, !master && isSelected(), m_output);
    if (master && !(m_status & MODFEN))
        m_machine.ports.lend(select, {});
    else
        lend(select, false, false);

    const bool error = (m_status & ERRIE) && (m_status & (OVRF | MODF));
    m_machine.processor.request(Vector::SpiReceive, error || (has(SPRIE) && (m_status & SPRF)));
    m_machine.processor.request(Vector::SpiTransmit, has(SPE) && has(SPTIE) && (m_status & SPTE));
}

} // namespace gp32
