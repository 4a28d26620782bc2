#pragma once

#include "chip/machine/module.h"

namespace gp32 {

/// Resets and their causes, the CONFIG registers, the low-voltage inhibit and the stop mode.
class System : public Module {
public:
    /// As in SRSR.
    enum Cause {
        LowVoltage = 0x02,
        BlankVector = 0x04,
        IllegalAddress = 0x08,
        IllegalOpcode = 0x10,
        WatchdogTimeout = 0x20,
        ResetPin = 0x40,
        PowerOn = 0x80
    };
    /// The bits of CONFIG1, and above them those of CONFIG2.
    enum Option {
        COPD = 0x01,
        STOP = 0x02,
        SSREC = 0x04,
        LVI5OR3 = 0x08,
        LVIPWRD = 0x10,
        LVIRSTD = 0x20,
        COPRS = 0x80,
        SCIBDSRC = 0x100,
        OSCSTOPENB = 0x200
    };

    explicit System(Machine &machine);

    bool has(Option option) const { return m_options & option; }
    /// The processor halts at once; the modules follow when the instruction in work is over.
    void resetBy(Cause cause);
    int resets() const { return m_resets; }
    bool hasTestVoltage() const; ///< on IRQ

    void enterStop();
    void leaveStop();

    void reset() override;
    int peek(int address) const override;
    void wasRead(int address) override;
    void write(int address, int value) override;

private:
    enum Register { CONFIG2 = 0x1E, CONFIG1 = 0x1F, SRSR = 0xFE01, LVISR = 0xFE0C };

    void supplyChanged() override;
    void pinChanged(Pin &pin) override;
    void wake() override;
    void powerUp();
    bool supplyIsLow() const;
    bool supplyHoldsReset() const;

    int m_options = 0, m_writtenOptions = 0;
    int m_causes = 0;
    int m_resets = -1; ///< the first start is none
    bool m_inReset = false, m_discharged = true;
};

} // namespace gp32
