#pragma once

#include "chip/machine/ports.h"

#include <array>
#include <optional>

namespace gp32 {

/// A TIM with its two channels. It wakes only for the counts at which something happens.
class Timer : public Module {
public:
    struct Place {
        int address;
        Vector firstVector;
        std::size_t firstPin; ///< of port D
    };
    static constexpr Place first{0x20, Vector::Timer1Channel0, 4};
    static constexpr Place second{0x2B, Vector::Timer2Channel0, 6};

    Timer(Machine &machine, const Place &place);

    void reset() override;
    int peek(int address) const override;
    void wasRead(int address) override;
    void write(int address, int value) override;
    void busClockChanged() override { schedule(); }

private:
    enum Register { SC, CNTH, CNTL, MODH, MODL, Channels, RegisterCount = Channels + 6 };
    enum ChannelRegister { CSC, CHH, CHL, ChannelSize };
    enum Control { FLAG = 0x80, IE = 0x40, TSTOP = 0x20, TRST = 0x10, PS = 0x07 };
    enum ChannelControl { MSB = 0x20, MSA = 0x10, ELS = 0x0C, TOV = 0x02, CHMAX = 0x01 };
    enum Edge { Rising = 0x04, Falling = 0x08 };
    enum Action { Toggle = 0x04, Clear = 0x08, Set = 0x0C };

    /// A control register. Its flag is cleared by reading it as 1 and then writing 0.
    struct Status {
        int bits = 0;
        bool seen = false;
        void raise();
        void write(int value);
        bool requests() const { return (bits & FLAG) && (bits & IE); }
    };
    struct Channel {
        Status status;
        int value = 0;
        bool halfDone = false; ///< the high byte was written, or read; the low one not yet
        bool output = true;
        bool full = false; ///< CHMAX, as it was when this period began
        bool compares() const { return status.bits & (MSA | MSB); }
    };

    void writeControl(int value);
    void writeChannel(std::size_t index, int part, int value);
    bool isBuffered() const { return m_channels[0].status.bits & MSB; }
    bool isAlive(std::size_t index) const { return index == 0 || !isBuffered(); }
    std::optional<int> compareValue(std::size_t index) const;
    PortBit pinOf(std::size_t index) const { return {PortBit::D, m_place.firstPin + index}; }

    int count() const;
    int top() const { return m_count > m_modulo ? 0xFFFF : m_modulo; }
    void catchUp();
    void schedule();
    void wake() override;
    void overflow();
    void compare(Channel &channel);
    void pinChanged(Pin &pin) override;
    void update();

    Place m_place;
    Status m_status;
    std::array<Channel, 2> m_channels;
    int m_modulo = 0;
    bool m_moduloHalfWritten = false;
    std::optional<int> m_frozenLowByte;
    std::size_t m_buffer = 0, m_nextBuffer = 0; ///< the channel whose value a buffered one uses
    int m_count = 0;
    std::int64_t m_countedAt = 0; ///< the bus cycle in which the counter got that value
};

} // namespace gp32
