#pragma once

#include "chip/part.h"

namespace gp32 {

/// A slave on an I2C bus of 100 kHz, with the bus's pull-ups. A line that is driven high, and a
/// clock faster than the standard allows, are faults.
class I2cDevice : public Part {
public:
    I2cDevice(Pin &data, Pin &clock);

    ChipTime stretch{}; ///< for which it holds the clock low behind each of its acknowledgements

protected:
    /// The address has 8 bits; the lowest says "read". These two answer whether they acknowledge.
    virtual bool addressed(int address) = 0;
    virtual bool take(int byte) = 0;
    virtual int give() = 0;
    virtual void stopped() {}

private:
    enum class Phase { Idle, Address, Taking, Giving };

    void pinChanged(Pin &pin) override;
    void driveChanged(Pin &pin) override;
    void wake() override { pull(m_clock, false); }
    void clockRose();
    void clockFell();
    void pull(Pin &line, bool low) { drive(line, low ? Drive::Low : Drive::PullUp); }

    Pin &m_data, &m_clock;
    Phase m_phase = Phase::Idle;
    int m_bits = 0, m_byte = 0;
    bool m_acknowledged = false;
    ChipTime m_lastEdge = -1s, m_lastRise = -1s;
};

} // namespace gp32
