#pragma once

#include "chip/machine/module.h"

namespace gp32 {

/// The crystal, the PLL, and the bus clock that is made of one of them.
class ClockGenerator : public Module {
public:
    static constexpr int usualCrystal = 32'768;
    static constexpr ChipTime lockTime = 25ms;

    explicit ClockGenerator(Machine &machine);

    void setCrystal(double hertz);
    double crystal() const { return m_crystal; }
    ChipTime crystalTime(int cycles) const { return fromSeconds(cycles / m_crystal); }

    double busFrequency() const;
    ChipTime busPeriod() const { return m_period; }
    std::int64_t cycles() const;               ///< of the bus, since the chip was made
    ChipTime timeOf(std::int64_t cycle) const; ///< if the clock stays as it is
    ChipTime nextCycle() const { return timeOf(cycles() + 1); }

    void stop();
    void restartIn(ChipTime recovery);
    bool isStopped() const { return m_since == never; }

    /// What the monitor can do to the clock.
    void halveDivider();
    void selectMonitorPll();

    void reset() override;
    int peek(int address) const override;
    void wasRead(int address) override;
    void write(int address, int value) override;

private:
    enum Register { PCTL = 0x36, PBWC, PMSH, PMSL, PMRS, PMDS };
    enum Control { PLLIE = 0x80, PLLF = 0x40, PLLON = 0x20, BCS = 0x10, PRE = 0x0C, VPR = 0x03 };
    enum Bandwidth { AUTO = 0x80, LOCK = 0x40, ACQ = 0x20 };
    static constexpr int usualDivider = 4;

    void writeControl(int value);
    void writeSetting(int &setting, int value);
    void switchPll(bool on);
    void wake() override;
    void setLocked(bool locked);
    double reference() const;
    double oscillator() const;
    bool canLock() const;
    void retime(ChipTime since);
    void updateRequest();

    double m_crystal = usualCrystal;
    int m_divider = usualDivider;
    int m_control = 0, m_multiplier = 0, m_range = 0, m_referenceDivider = 0;
    bool m_automatic = false, m_locked = false;

    ChipTime m_period{1}, m_since{}; ///< the bus has had this period since then
    std::int64_t m_cyclesBefore = 0;
};

} // namespace gp32
