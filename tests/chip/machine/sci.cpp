#include "chip/machine/sci.h"

#include "chip/machine/machine.h"
#include "platform/text.h"

#include <utility>

namespace gp32 {

Sci::Sci(Machine &machine)
    : Module(machine, SCC1, SCBR),
      m_loop(circuit(), u"the loop of the SCI"_s),
      m_sender(
          circuit(), [this](bool level) { put(level); }, [this] { sendNext(); }),
      m_receiver(
          circuit(), [this] { return format(); },
          [this](const BitReceiver::Frame &frame) { receive(frame); }) {}

void Sci::reset() {
    m_control2 = m_control3 = m_rate = m_seen = 0;
    m_status = 0;
    m_breakReceived = false;
    writeControl1(0);
    updateRequests();
}

int Sci::peek(int address) const {
    switch (address) {
    case SCC1:
        return m_control1;
    case SCC2:
        return m_control2;
    case SCC3:
        return m_control3;
    case SCS1:
        return m_status;
    case SCS2:
        return bitsIf(m_breakReceived, BKF) | bitsIf(m_receiver.isBusy(), RPF);
    case SCDR:
        return m_received;
    default:
        return m_rate;
    }
}

void Sci::wasRead(int address) {
    if (address == SCS1) {
        m_seen = m_status;
    } else if (address == SCDR) {
        m_status &= ~(m_seen & (SCRF | IDLE | errors));
        m_seen &= SCTE;
        m_breakReceived = m_breakReceived && (m_status & FE);
        updateRequests();
    }
}

void Sci::write(int address, int value) {
    if (address == SCC1)
        writeControl1(value);
    else if (address == SCC2)
        writeControl2(value);
    else if (address == SCC3)
        m_control3 = (m_control3 & R8) | (value & (T8 | errors));
    else if (address == SCDR)
        writeData(value);
    else if (address == SCBR)
        m_rate = value & 0x37;
    updateRequests();
}

/// A preamble that began on a slow crystal ends at the speed of the PLL.
void Sci::busClockChanged() {
    m_sender.changeBitTime(format().bitTime);
}

void Sci::writeControl1(int value) {
    m_control1 = value;
    if (value & ENSCI) {
        m_machine.ports.lend(receivePin, Drive::Open);
        if (!m_sender.isBusy())
            put(true);
    } else {
        m_sender.stop();
        m_status |= SCTE | TC;
        m_preambleDue = m_breakDue = false;
        for (const PortBit pin : {transmitPin, receivePin})
            m_machine.ports.lend(pin, {});
    }
    connectReceiver();
}

void Sci::writeControl2(int value) {
    if (value & RWU)
        report(u"the standby of the SCI's receiver is not modelled"_s, Fault::UnknownRegister);
    if (!(m_control1 & ENSCI))
        value = (value & ~(TE | RE)) | (m_control2 & (TE | RE));
    m_preambleDue |= bool(value & ~m_control2 & TE);
    m_breakDue |= bool(value & SBK);
    m_control2 = value;
    connectReceiver();
    sendNext();
}

void Sci::writeData(int value) {
    m_toSend = value;
    m_status &= ~(m_seen & SCTE);
    m_seen &= ~SCTE;
    sendNext();
}

BitReceiver::Format Sci::format() const {
    constexpr int prescalers[] = {1, 3, 4, 13}, clocksPerBit = 64;
    const int clocks = clocksPerBit * prescalers[m_rate >> 4] << (m_rate & 7);
    const ClockGenerator &clock = m_machine.clock;
    return {m_machine.system.has(System::SCIBDSRC) ? clocks * clock.busPeriod()
                                                   : clock.crystalTime(clocks),
            m_control1 & M ? 9 : 8};
}

void Sci::sendNext() {
    if (m_sender.isBusy() || !(m_control1 & ENSCI))
        return;
    const ChipTime bitTime = format().bitTime;
    if (m_control2 & TE) {
        if (std::exchange(m_preambleDue, false)) {
            m_sender.send(~0, frameBits(), bitTime);
        } else if (std::exchange(m_breakDue, false) || (m_control2 & SBK)) {
            m_sender.send(0, frameBits(), bitTime);
        } else if (!m_loop.level()) { // a break ends with a stop bit
            m_sender.send(~0, 1, bitTime);
        } else if (!(m_status & SCTE)) {
            m_status |= SCTE;
            m_sender.send(BitSender::framed(outgoing(), format().dataBits), frameBits(), bitTime);
        }
    }
    m_status = withBits(m_status, TC, !m_sender.isBusy() && (m_status & SCTE));
    updateRequests();
}

/// The parity takes the place of the highest bit.
int Sci::outgoing() const {
    const int highest = 1 << (format().dataBits - 1);
    const int data = m_toSend | bitsIf((m_control1 & M) && (m_control3 & T8), highest);
    if (!(m_control1 & PEN))
        return data;
    return withBits(data, highest, parityOf(data & ~highest, m_control1 & PTY));
}

void Sci::put(bool level) {
    drive(m_loop, driveOf(level));
    m_machine.ports.lend(transmitPin, driveOf(level != bool(m_control1 & TXINV)));
}

void Sci::connectReceiver() {
    if ((m_control1 & ENSCI) && (m_control2 & RE))
        return m_receiver.listenTo(m_control1 & LOOPS ? m_loop : m_machine.ports.pin(receivePin));
    m_receiver.stop();
    wakeAt(never);
}

void Sci::receive(const BitReceiver::Frame &frame) {
    if (m_status & SCRF) {
        m_status |= OR;
    } else {
        const bool wrongParity = (m_control1 & PEN) && parityOf(frame.data, m_control1 & PTY);
        m_received = frame.data & 0xFF;
        m_control3 = withBits(m_control3, R8, frame.data >> (format().dataBits - 1));
        m_status |=
            SCRF | bitsIf(frame.noisy, NF) | bitsIf(!frame.stopped, FE) | bitsIf(wrongParity, PE);
        m_breakReceived = frame.isBreak();
    }
    wakeAt(frame.stopped ? now() + frameBits() * format().bitTime + format().bitTime / 2 : never);
    updateRequests();
}

void Sci::wake() {
    if (!m_receiver.isBusy())
        m_status |= IDLE;
    updateRequests();
}

void Sci::updateRequests() {
    Processor &processor = m_machine.processor;
    processor.request(Vector::SciError, m_status & m_control3 & errors);
    processor.request(Vector::SciReceive, m_status & m_control2 & (SCRF | IDLE));
    processor.request(Vector::SciTransmit,
                      (m_control1 & ENSCI) && (m_status & m_control2 & (SCTE | TC)));
}

} // namespace gp32
