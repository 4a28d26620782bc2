#include "chip/parts/i2c_device.h"

#include "platform/text.h"

#include <utility>

namespace gp32 {

I2cDevice::I2cDevice(Pin &data, Pin &clock) : Part(data.circuit()), m_data(data), m_clock(clock) {
    for (Pin *line : {&data, &clock}) {
        pull(*line, false);
        watch(*line);
    }
}

void I2cDevice::driveChanged(Pin &pin) {
    if (pin.driveWithout(*this) == Drive::High)
        report(u"%1 is driven high on an I2C bus"_s.arg(pin.name()));
}

void I2cDevice::pinChanged(Pin &pin) {
    if (&pin == &m_clock) {
        const bool rose = pin.level();
        if (now() - std::exchange(m_lastEdge, now()) < (rose ? 4700ns : 4000ns)
            || (rose && now() - std::exchange(m_lastRise, now()) < 10us))
            report(u"the I2C clock is faster than 100 kHz"_s);
        return rose ? clockRose() : clockFell();
    }
    if (!m_clock.level())
        return;
    if (pin.level())
        stopped();
    m_phase = pin.level() ? Phase::Idle : Phase::Address;
    m_bits = 0;
}

void I2cDevice::clockRose() {
    if (++m_bits <= 8)
        m_byte = (m_byte << 1 | m_data.level()) & 0xFF;
    else if (m_phase == Phase::Giving)
        m_acknowledged = !m_data.level();
}

void I2cDevice::clockFell() {
    if (m_phase == Phase::Idle)
        return;
    if (m_bits == 8) {
        m_acknowledged = m_phase == Phase::Address ? addressed(m_byte)
                                                   : m_phase == Phase::Taking && take(m_byte);
        return pull(m_data, m_acknowledged);
    }
    if (m_bits == 9) {
        m_bits = 0;
        if (m_acknowledged && m_phase != Phase::Giving && stretch > 0s) {
            pull(m_clock, true);
            wakeIn(stretch);
        }
        if (!m_acknowledged)
            m_phase = Phase::Idle;
        else if (m_phase == Phase::Address)
            m_phase = m_byte & 1 ? Phase::Giving : Phase::Taking;
        if (m_phase == Phase::Giving)
            m_byte = give();
    }
    pull(m_data, m_phase == Phase::Giving && !(m_byte & 0x80));
}

} // namespace gp32
