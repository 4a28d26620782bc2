#pragma once

#include "chip/part.h"

#include <QStringList>

#include <array>
#include <functional>

namespace gp32 {

/// A character display with an HD44780, whose R/W is at ground. It reports a write that comes while
/// it is busy, and a pulse that is too short.
class Lcd : public Part {
public:
    /// `data` is D4 to D7, or D0 to D7.
    Lcd(Pin &enable, Pin &mode, std::vector<Pin *> data, int lines, int width);

    bool negatedData = false; ///< there are inverters in front of it
    std::function<void()> onChanged;

    /// Blank while it is off.
    QStringList lines() const;
    QString text() const { return lines().join(u'|'); }
    /// Noise makes it miss the next pulse. What is no fault of the program is not reported then.
    void missPulse() { m_misses = m_disturbed = true; }

private:
    void pinChanged(Pin &) override;
    void supplyChanged() override;
    void take(int levels);
    void obey(int command);
    void write(int character);

    Pin &m_enable, &m_mode;
    std::vector<Pin *> m_data;
    int m_lines, m_width;

    struct Controller {
        ChipTime ready;
        std::array<char, 0x80> memory = {};
        int address = 0, step = 1, shift = 0, functions = 0;
        bool wide = true, twoLines = false, on = false;
        std::optional<int> half = {};
    } m_state;
    ChipTime m_rise{};
    bool m_misses = false, m_disturbed = false;
};

} // namespace gp32
