#include "chip/parts/shift_register.h"

#include "platform/text.h"

#include <utility>

namespace gp32 {

ShiftRegister::ShiftRegister(Pin &clock, Pin &data, Pin *latch, int length)
    : Part(clock.circuit()), m_clock(clock), m_data(data), m_latch(latch) {
    for (int output = 0; output < length; ++output)
        m_outputs.emplace_back(circuit(), u"Q%1"_s.arg(output));
    watch(clock);
    if (latch)
        watch(*latch);
}

std::vector<Pin *> ShiftRegister::outputs(int first, int count) {
    std::vector<Pin *> pins;
    for (int output = first; output < first + count; ++output)
        pins.push_back(&m_outputs.at(std::size_t(output)));
    return pins;
}

void ShiftRegister::pinChanged(Pin &pin) {
    if (!pin.level())
        return;
    if (&pin == &m_clock)
        m_bits = m_bits << 1 | m_data.level();
    if (m_latch && &pin != m_latch)
        return;
    std::vector<Driven> levels;
    for (Pin &output : m_outputs)
        levels.push_back({&output, driveOf(m_bits >> levels.size() & 1)});
    drive(levels);
}

ClockedLine::ClockedLine(Pin &clock, Pin &data, bool negatedClock, bool negatedData)
    : Part(clock.circuit()),
      m_data(data),
      m_negatedClock(negatedClock),
      m_negatedData(negatedData) {
    watch(clock);
}

void ClockedLine::pinChanged(Pin &clock) {
    if (clock.level() == m_negatedClock)
        return;
    m_bits = m_bits << 1 | (m_data.level() != m_negatedData);
    if (m_bits > 0xFF)
        received += char(std::exchange(m_bits, 1));
}

} // namespace gp32
