#pragma once

#include "chip/parts/serial_line.h"
#include "chip/wall_clock.h"
#include "support/pseudo_terminal.h"

#include <functional>

namespace gp32 {

/// A serial adapter between a program that opens device() and a line of the chip. Speed, frame and
/// BREAK are the program's. While it exists, the chip runs in real time.
class Cable {
public:
    Cable(TestChip &chip, SerialLine &line);

    QString device() const { return m_terminal.device(); }

    /// From now on DTR on is the supply, and RTS off is VTST on IRQ.
    void switchSupplyByModemLines() { m_switchesSupply = true; }

    /// What a faulty line makes of the bytes on their way.
    using Filter = std::function<QByteArray(const QByteArray &)>;
    Filter towardsChip, fromChip;

private:
    void exchange();
    void followModemLines();

    TestChip &m_chip;
    SerialLine &m_line;
    PseudoTerminal m_terminal;
    WallClock m_clock;
    bool m_switchesSupply = false;
    bool m_dtr = true, m_rts = true, m_breaking = false; ///< as they were seen last
};

} // namespace gp32
