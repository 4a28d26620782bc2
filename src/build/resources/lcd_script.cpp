#include "build/resources/lcd_script.h"

#include <algorithm>
#include <cmath>
#include <utility>

namespace {

class LcdScriptWriter {
public:
    explicit LcdScriptWriter(const LcdSettings &lcd) : m_lcd(lcd) {
        constexpr int foldedLength = 16; // such a line is two halves in the module's memory
        if (lcd.lines == 1 && lcd.length == foldedLength)
            m_lcd.lines = 2;
    }

    LcdScript write() {
        constexpr double powerOn = 50e-3;
        command(none, powerOn);
        setUp(true);
        frame();
        command(on);

        m_script.loop = int(m_script.bytes.size());
        m_script.turnsOfFrame = 0;
        if (m_lcd.refreshes)
            setUp(false);
        frame();
        if (m_lcd.refreshes || m_lcd.switches)
            command(on);
        return m_script;
    }

private:
    static constexpr int none = 0, home = 0x02, increments = 0x06, off = 0x08, on = 0x0C,
                         fourBits = 0x20, eightBits = 0x30, twoLines = 0x08, onlyNibble = 0x40,
                         address = 0x80;

    void add(int code, int turns) {
        m_script.bytes << code << turns;
        m_script.turnsOfFrame += 1 + turns;
    }

    /// The turn that follows may come early, so whole ones stand in between.
    void command(int code, double seconds = 0) {
        constexpr int mostTurns = 0xFF, longestWait = 16 * mostTurns;
        int turns = int(std::min<double>(std::ceil(seconds * m_lcd.frequency), longestWait));
        do {
            const int part = std::min(turns, mostTurns);
            add(std::exchange(code, none), part);
            turns -= part;
        } while (turns > 0);
    }

    /// Three times "eight bits" bring the module there from any state, also from half a byte. Where
    /// it sees the number of lines, too, that is right each time, or the second one would blink.
    void setUp(bool first) {
        const int lines = m_lcd.lines > 1 ? twoLines : 0;
        const int wake = eightBits | (m_lcd.wide ? lines : onlyNibble);
        command(wake, 5e-3);
        command(wake, 100e-6);
        command(wake);
        if (!m_lcd.wide) {
            command(fourBits | onlyNibble);
            command(fourBits | lines);
        }
        if (first)
            command(off);
        command(increments);
        command(home, 2.5e-3); // a disturbed module may have shifted its lines
    }

    void frame() {
        constexpr int secondLine = 0x40;
        const int width = std::max(1, m_lcd.length / m_lcd.lines);
        for (int line = 0; line < m_lcd.lines; ++line)
            add(address | (line % 2 * secondLine + line / 2 * width), width);
    }

    LcdSettings m_lcd;
    LcdScript m_script;
};

} // namespace

LcdScript lcdScript(const LcdSettings &lcd) {
    return LcdScriptWriter(lcd).write();
}
