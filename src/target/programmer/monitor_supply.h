#pragma once

#include <functional>

class Grabacion61;

/// Switches the target for monitor mode: through an old board, by asking the user, or by the modem
/// lines of the adapter, where DTR is the supply and RTS takes the test voltage from IRQ. What
/// fails throws a BurnFailure.
class MonitorSupply {
public:
    explicit MonitorSupply(Grabacion61 &link);

    bool throughBoard() const { return m_kind == Kind::Board; }
    bool byHand() const { return m_kind == Kind::Hand; }

    /// The user may have given the supply minutes to fall, and not want to wait for that.
    void off(const std::function<bool()> &isEnough);
    void onForMonitor(bool testVoltage, int baud);
    void removeTestVoltage();
    /// Off and on again: the chip runs its program.
    void restart();

private:
    enum class Kind { Board, Hand, Adapter };

    void on(bool testVoltage);
    void ask(bool on);
    void leaveBridge();

    Grabacion61 &m_link;
    const Kind m_kind;
    const bool m_boardEchoes;
    bool m_bridged = false;
};
