#include "chip/parts/spi_peers.h"

namespace gp32 {

void SpiPeer::shiftOut() {
    if (m_bits == 0) {
        m_shifter = toSend.isEmpty() ? 0xFF : quint8(toSend.front());
        toSend.remove(0, 1);
    }
    drive(m_output, driveOf(m_shifter & 0x80));
}

void SpiPeer::shiftIn() {
    m_shifter = (m_shifter << 1 | m_input.level()) & 0xFF;
    m_bits = (m_bits + 1) % 8;
    if (m_bits == 0)
        received += char(m_shifter);
}

SpiSlave::SpiSlave(Pin &clock, Pin &input, Pin &output) : SpiPeer(input, output) {
    drive(clock, Drive::PullUp); // for the time in which the chip does not drive it
    watch(clock);
}

SpiMaster::SpiMaster(Pin &clock, Pin &input, Pin &output, Pin &select)
    : SpiPeer(input, output), m_clock(clock), m_select(select) {
    drive(clock, Drive::High);
    drive(select, Drive::High);
}

void SpiMaster::exchange(const QByteArray &bytes) {
    toSend = bytes;
    received.clear();
    drive(m_select, Drive::Low);
    wakeIn(halfPeriod);
}

void SpiMaster::wake() {
    if (!m_clock.level()) {
        shiftIn();
        drive(m_clock, Drive::High);
        wakeIn(bitsOfByte() == 0 ? betweenBytes : halfPeriod);
    } else if (bitsOfByte() == 0 && toSend.isEmpty()) {
        drive(m_select, Drive::High);
    } else {
        drive(m_clock, Drive::Low);
        shiftOut();
        wakeIn(halfPeriod);
    }
}

} // namespace gp32
