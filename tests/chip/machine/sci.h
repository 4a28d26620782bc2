#pragma once

#include "chip/machine/ports.h"
#include "chip/uart.h"

namespace gp32 {

/// The asynchronous serial port, bit by bit on E0 and E1.
class Sci : public Module {
public:
    explicit Sci(Machine &machine);

    void reset() override;
    int peek(int address) const override;
    void wasRead(int address) override;
    void write(int address, int value) override;
    void busClockChanged() override;

private:
    enum Register { SCC1 = 0x13, SCC2, SCC3, SCS1, SCS2, SCDR, SCBR };
    enum Control1 { LOOPS = 0x80, ENSCI = 0x40, TXINV = 0x20, M = 0x10, PEN = 0x02, PTY = 0x01 };
    /// The upper four bits let through the flags of SCS1 at their places, as do the lower four of
    /// SCC3.
    enum Control2 { TE = 0x08, RE = 0x04, RWU = 0x02, SBK = 0x01 };
    enum Control3 { R8 = 0x80, T8 = 0x40 };
    enum Status {
        SCTE = 0x80,
        TC = 0x40,
        SCRF = 0x20,
        IDLE = 0x10,
        OR = 8,
        NF = 4,
        FE = 2,
        PE = 1
    };
    enum Status2 { BKF = 0x02, RPF = 0x01 };
    static constexpr int errors = OR | NF | FE | PE;
    static constexpr PortBit transmitPin{PortBit::E, 0}, receivePin{PortBit::E, 1};

    void writeControl1(int value);
    void writeControl2(int value);
    void writeData(int value);
    BitReceiver::Format format() const;
    int frameBits() const { return format().dataBits + 2; }
    void sendNext();
    int outgoing() const;
    void put(bool level);
    void connectReceiver();
    void receive(const BitReceiver::Frame &frame);
    void wake() override; ///< the line has been idle for a frame
    void updateRequests();

    Pin m_loop; ///< from the transmitter to the receiver
    BitSender m_sender;
    BitReceiver m_receiver;
    int m_control1 = 0, m_control2 = 0, m_control3 = 0, m_rate = 0;
    int m_status = SCTE | TC;
    int m_seen = 0; ///< the flags that SCS1 was read with: using SCDR clears them
    int m_toSend = 0, m_received = 0;
    bool m_preambleDue = false, m_breakDue = false, m_breakReceived = false;
};

} // namespace gp32
