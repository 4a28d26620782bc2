#pragma once

#include "chip/parts/serial_line.h"
#include "chip/wall_clock.h"
#include "support/pseudo_terminal.h"

#include <functional>
#include <optional>

namespace gp32 {

/// A serial adapter between a program that opens device() and a line of the chip. Speed, frame and
/// BREAK are the program's.
class Cable {
public:
    /// In real time the chip runs by itself; else whoever runs it calls exchange() in between.
    enum class Pace { RealTime, ByCaller };
    Cable(TestChip &chip, SerialLine &line, Pace pace = Pace::RealTime);

    QString device() const { return m_terminal->device(); }
    QString systemName() const { return m_terminal->systemName(); }
    void exchange();

    /// The device disappears. Plugged in again, it has another name.
    void pullOut() { m_terminal.reset(); }
    void plugIn() { m_terminal.emplace(); }

    /// From now on DTR on is the supply, and RTS off is VTST on IRQ.
    void switchSupplyByModemLines() { m_switchesSupply = true; }

    /// What a faulty line makes of the bytes on their way.
    using Filter = std::function<QByteArray(const QByteArray &)>;
    Filter towardsChip, fromChip;

private:
    void takeInput();
    void handOver();
    void followModemLines();

    TestChip &m_chip;
    SerialLine &m_line;
    std::optional<PseudoTerminal> m_terminal{std::in_place};
    std::optional<WallClock> m_clock;
    QByteArray m_input;
    bool m_switchesSupply = false;
    bool m_dtr = true, m_rts = true, m_breaking = false; ///< as they were seen last
};

} // namespace gp32
