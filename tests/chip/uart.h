#pragma once

#include "chip/part.h"

#include <functional>

// The two halves of an asynchronous serial line, for the SCI, the monitor and SerialLine.

namespace gp32 {

/// Shifts bits out, the lowest first. The line stays at the level of the last one.
class BitSender : public Part {
public:
    BitSender(Circuit &circuit, std::function<void(bool level)> put, std::function<void()> done);

    /// `data` between a start bit and as many stop bits as are sent.
    static constexpr int framed(int data, int dataBits) { return (data | ~0 << dataBits) << 1; }

    void send(int bits, int count, ChipTime bitTime);
    /// For what is left of the bit in work, and for those behind it.
    void changeBitTime(ChipTime bitTime);
    void stop();
    bool isBusy() const { return m_busy; }

private:
    void wake() override;

    std::function<void(bool)> m_put;
    std::function<void()> m_done;
    ChipTime m_bitTime{}, m_bitEnds{};
    int m_bits = 0, m_left = 0;
    bool m_busy = false;
};

/// Waits for a falling edge, and reads each bit in its middle, up to the first stop bit.
class BitReceiver : public Part {
public:
    struct Format {
        ChipTime bitTime;
        int dataBits; ///< with the parity
    };
    struct Frame {
        int data = 0;
        bool stopped = false; ///< the stop bit was high
        bool noisy = false;   ///< an edge came close to the middle of a bit
        bool isBreak() const { return data == 0 && !stopped; }
    };
    /// The format is asked for at each start bit.
    BitReceiver(Circuit &circuit, std::function<Format()> format,
                std::function<void(const Frame &)> received);

    void listenTo(Pin &pin);
    void stop(); ///< and drops the frame in work
    bool isBusy() const { return m_bit != idle; }

private:
    static constexpr int idle = -2, startBit = -1;

    void pinChanged(Pin &pin) override;
    void wake() override;

    std::function<Format()> m_askFormat;
    std::function<void(const Frame &)> m_received;
    Pin *m_pin = nullptr;
    Format m_format{};
    Frame m_frame;
    ChipTime m_lastEdge{};
    int m_bit = idle;
};

/// The bit that makes the number of ones even, or odd.
bool parityOf(int data, bool odd);

} // namespace gp32
