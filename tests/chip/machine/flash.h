#pragma once

#include "chip/machine/module.h"

#include <QByteArray>

#include <map>
#include <optional>

namespace gp32 {

/// The sequences that change the flash, with all their rules and times.
class Flash : public Module {
public:
    static constexpr int erased = 0xFF, pageSize = 128, rowSize = 64;

    explicit Flash(Machine &machine);

    /// An operation is an erase, or the programming of one byte.
    int operations() const { return m_operations; }
    int erases() const;
    int erases(int address) const; ///< of the page
    /// The supply goes in the middle of this operation from now; 1 is the next, 0 none. It leaves
    /// noise in the byte or page in work.
    void cutSupplyAt(int operation);

    QByteArray contents() const; ///< from $8000 to $FFFF
    void setContents(const QByteArray &bytes);

    /// By the monitor, until it has got the security bytes.
    void setLocked(bool locked);
    bool isLocked() const { return m_locked; }

    int readCell(int address);
    void writeCell(int address, int value);

    void reset() override;
    int peek(int) const override { return m_control; }
    void write(int address, int value) override;

private:
    static constexpr int FLCR = 0xFE08;
    enum Control { PGM = 0x01, ERASE = 0x02, MASS = 0x04, HVEN = 0x08 };
    /// What was done last.
    enum class Step {
        Nothing,
        ModeChosen,
        ProtectionRead,
        AddressLatched,
        HighVoltage,
        ModeCleared
    };
    struct Byte {
        int address, value;
    };

    bool advance(int value);
    void raiseVoltage();
    bool isAllowed();
    void program(int address, int value);
    void endByte();
    void endErase();
    void endHighVoltage();
    void erase(bool completely);
    void countOperation(ChipTime length);
    void wake() override { circuit().setSupply(0); }
    void go(Step step);
    bool took(const QString &what, ChipTime least, ChipTime most = never) const;
    bool isMassErase() const { return m_mode == (ERASE | MASS); }

    int m_control = 0;
    Step m_step = Step::Nothing;
    ChipTime m_stepAt = -1s, m_highVoltageAt{};
    int m_mode = 0, m_protection = erased, m_latched = 0;
    bool m_allowed = false, m_locked = false;
    std::optional<Byte> m_byte;            ///< in work
    std::map<int, int> m_erases;           ///< by page
    std::map<int, ChipTime> m_highVoltage; ///< by row, since its erase
    int m_operations = 0, m_cutAt = 0;
};

} // namespace gp32
