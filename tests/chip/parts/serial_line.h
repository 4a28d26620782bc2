#pragma once

#include "chip/uart.h"

#include <QByteArray>

#include <deque>
#include <functional>

namespace gp32 {

/// The far end of an asynchronous line: bytes to bits and back.
class SerialLine : public Part {
public:
    enum class Parity { None, Even, Odd, Space, Mark };
    struct Format {
        double baud = 9600;
        Parity parity = Parity::None;
        int dataBits = 8, stopBits = 1;
    };

    /// It reads `input` and drives `output`: for the SCI, E0 and E1.
    SerialLine(Pin &input, Pin &output, double baud = 9600);
    /// One wire for both ways, with a pull-up. With `echo` it receives what it sends.
    enum class Echo { Heard, Dropped };
    explicit SerialLine(Pin &wire, double baud = 9600, Echo echo = Echo::Heard);

    Format format; ///< a frame takes it as it begins

    /// Back to back, behind what is still waiting.
    void send(const QByteArray &bytes);
    void sendFrame(int data); ///< for nine bits
    bool isSending() const { return m_sender.isBusy(); }
    /// Holds the line low, from the end of what is waiting until it is let go.
    void setBreak(bool on);

    /// Since the last call. As in a PC, a break and a damaged frame arrive as bytes too.
    QByteArray received();
    qsizetype available() const { return m_received.size(); }
    /// Gets each frame in the middle of its stop bit, in the place of received().
    std::function<void(int data)> onReceived;
    int breaks() const { return m_breaks; }
    int errors() const {
        return m_errors;
    } ///< frames with a wrong parity or stop bit, but no break

private:
    int payloadBits() const { return format.dataBits + (format.parity != Parity::None); }
    int withParity(int data) const;
    ChipTime bitTime() const { return fromSeconds(1 / format.baud); }
    void sendNext();
    void put(bool level);
    void receive(const BitReceiver::Frame &frame);

    Pin &m_input, &m_output;
    Echo m_echo = Echo::Heard;
    BitSender m_sender;
    BitReceiver m_receiver;
    std::deque<int> m_waiting;
    QByteArray m_received;
    bool m_breaking = false, m_low = false;
    int m_breaks = 0, m_errors = 0;
};

} // namespace gp32
