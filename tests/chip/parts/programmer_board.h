#pragma once

#include "chip/parts/serial_line.h"
#include "chip/test_chip.h"

#include <vector>

namespace gp32 {

/// A programmer board as docs/programmer.md describes it: it supplies the chip, and talks to one of
/// its pins.
class ProgrammerBoard : public Part {
public:
    enum class Generation { Old, New };
    ProgrammerBoard(TestChip &chip, Pin &pin, Generation generation);

    SerialLine &computer() { return m_computer; } ///< the end that a Cable takes

    bool echoes = false;     ///< sends each command back before its reply
    bool knowsStatus = true; ///< the oldest boards do not
    bool slow = false;       ///< keeps a piece until it is whole, and is deaf while it passes it on
    int overruns = 0;        ///< so many trace frames from now report one

private:
    void takeFromComputer(int byte);
    void obey(const QByteArray &command);
    bool obeyOwn(const QByteArray &command);
    bool isPassing() const;
    void passToChip(const QByteArray &bytes);
    void takeFromChip(int byte);
    void openBridge();
    void wake() override; ///< the bridge ends
    void pinChanged(Pin &pin) override;
    void answerWithFrame();

    TestChip &m_chip;
    const bool m_isNew;

    QByteArray m_command;
    ChipTime m_lastByte{}, m_passesUntil{};
    bool m_bridged = false;

    bool m_tracing = false, m_frameWanted = false, m_frameBegun = false;
    ChipTime m_traceBit{}, m_lastEdge{};
    std::vector<bool> m_frameBits;

    // Last, so that they go first: a line that lets go of its pin makes an edge there.
    Pin m_fromComputer, m_toComputer;
    SerialLine m_computer, m_host, m_pin, m_monitor;
};

} // namespace gp32
