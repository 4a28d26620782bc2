#include "chip/parts/lcd.h"

#include "platform/text.h"

#include <utility>

namespace gp32 {

Lcd::Lcd(Pin &enable, Pin &mode, std::vector<Pin *> data, int lines, int width)
    : Part(enable.circuit()),
      m_enable(enable),
      m_mode(mode),
      m_data(std::move(data)),
      m_lines(lines),
      m_width(width) {
    watch(enable);
    Lcd::supplyChanged();
}

void Lcd::supplyChanged() {
    m_state = {now() + 40ms};
    m_state.memory.fill('?'); // nobody may rely on what it holds
}

void Lcd::pinChanged(Pin &) {
    if (m_enable.level()) {
        m_rise = now();
        return;
    }
    if (m_enable.isOpen() || std::exchange(m_misses, false))
        return;
    if (now() - m_rise < 450ns)
        report(u"the LCD's E is too short"_s);
    if (now() < m_state.ready) {
        if (!m_disturbed)
            report(u"the LCD is written while it is busy"_s);
        return;
    }
    int levels = 0;
    for (const Pin *pin : m_data)
        levels = levels >> 1 | (pin->level() != negatedData) << 7;
    take(levels);
}

void Lcd::take(int levels) {
    if (!m_state.wide && !m_state.half) {
        m_state.half = levels & 0xF0;
        return;
    }
    const int byte = m_state.wide ? levels : *std::exchange(m_state.half, {}) | levels >> 4;
    const QStringList before = onChanged ? lines() : QStringList();
    m_state.ready = now() + 50us;
    if (m_mode.level())
        write(byte);
    else
        obey(byte);
    if (onChanged && lines() != before)
        onChanged();
}

void Lcd::obey(int command) {
    if (command & 0x80) {
        m_state.address = command & 0x7F;
    } else if (command & 0x40) { // the characters that a program may draw itself are not modelled
    } else if (command & 0x20) {
        m_state.wide = command & 0x10;
        m_state.twoLines = command & 0x08;
        if (++m_state.functions <= 2)
            m_state.ready = now() + (m_state.functions == 1 ? 4100us : 100us);
    } else if (command & 0x10) {
        if (command & 0x08)
            m_state.shift += command & 0x04 ? -1 : 1;
    } else if (command & 0x08) {
        m_state.on = command & 0x04;
    } else if (command & 0x04) {
        m_state.step = command & 0x02 ? 1 : -1;
    } else if (command != 0) {
        if (command == 1)
            m_state.memory.fill(' ');
        m_state.address = m_state.shift = 0;
        m_state.ready = now() + 2ms;
    }
}

void Lcd::write(int character) {
    m_state.memory[std::size_t(m_state.address)] = char(character);
    m_state.address = (m_state.address + m_state.step) & 0x7F;
}

QStringList Lcd::lines() const {
    constexpr int secondLine = 0x40, folded = 16;
    QStringList shown;
    for (int line = 0; line < m_lines; ++line) {
        QString text;
        for (int column = 0; column < m_width; ++column) {
            const int address = m_lines == 1 && m_width == folded
                                    ? column / (folded / 2) * secondLine + column % (folded / 2)
                                    : line % 2 * secondLine + line / 2 * m_width + column;
            const bool driven = m_state.twoLines || address < secondLine || address == column;
            text += QLatin1Char(m_state.on && driven
                                    ? m_state.memory[std::size_t((address + m_state.shift) & 0x7F)]
                                    : ' ');
        }
        shown += text;
    }
    return shown;
}

} // namespace gp32
