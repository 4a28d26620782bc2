#include "chip/parts/serial_line.h"

#include <utility>

namespace gp32 {

SerialLine::SerialLine(Pin &input, Pin &output, double baud)
    : Part(input.circuit()),
      format{baud},
      m_input(input),
      m_output(output),
      m_sender(
          circuit(), [this](bool level) { put(level); }, [this] { sendNext(); }),
      m_receiver(
          circuit(),
          [this] {
              return BitReceiver::Format{bitTime(), payloadBits()};
          },
          [this](const BitReceiver::Frame &frame) { receive(frame); }) {
    drive(input, Drive::PullUp); // for the time in which the other side does not drive it
    put(true);
    m_receiver.listenTo(input);
}

SerialLine::SerialLine(Pin &wire, double baud, Echo echo) : SerialLine(wire, wire, baud) {
    m_echo = echo;
}

void SerialLine::send(const QByteArray &bytes) {
    for (const char byte : bytes)
        sendFrame(quint8(byte));
}

void SerialLine::sendFrame(int data) {
    m_waiting.push_back(data);
    sendNext();
}

void SerialLine::setBreak(bool on) {
    m_breaking = on;
    sendNext();
}

void SerialLine::sendNext() {
    if (isSending() || (m_low && m_breaking))
        return;
    if (m_echo == Echo::Dropped && (m_breaking || !m_waiting.empty()))
        m_receiver.stop();
    if (m_low) { // a break ends with a stop bit
        m_sender.send(~0, 1, bitTime());
    } else if (!m_waiting.empty()) {
        const int bits = BitSender::framed(withParity(m_waiting.front()), payloadBits());
        m_waiting.pop_front();
        m_sender.send(bits, 1 + payloadBits() + format.stopBits, bitTime());
    } else if (m_breaking) {
        put(false);
    } else {
        m_receiver.listenTo(m_input);
    }
}

int SerialLine::withParity(int data) const {
    data &= (1 << format.dataBits) - 1;
    const bool counted = format.parity == Parity::Even || format.parity == Parity::Odd;
    const bool bit =
        counted ? parityOf(data, format.parity == Parity::Odd) : format.parity == Parity::Mark;
    return data | bit << format.dataBits;
}

void SerialLine::put(bool level) {
    m_low = !level;
    drive(m_output, level && &m_input == &m_output ? Drive::PullUp : driveOf(level));
}

void SerialLine::receive(const BitReceiver::Frame &frame) {
    if (frame.isBreak())
        ++m_breaks;
    else if (!frame.stopped || frame.data != withParity(frame.data))
        ++m_errors;
    const int data = frame.data & ((1 << format.dataBits) - 1);
    if (onReceived)
        onReceived(data);
    else
        m_received += char(data);
}

QByteArray SerialLine::received() {
    return std::exchange(m_received, {});
}

} // namespace gp32
