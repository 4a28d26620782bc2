#pragma once

#include "chip/machine/module.h"

namespace gp32 {

/// The ADC. Its reference is the supply.
class Converter : public Module {
public:
    explicit Converter(Machine &machine);

    void reset() override;
    int peek(int address) const override;
    void wasRead(int address) override;
    void write(int address, int value) override;

private:
    enum Register { ADSCR = 0x3C, ADR, ADCLK };
    enum Control { COCO = 0x80, AIEN = 0x40, ADCO = 0x20, ADCH = 0x1F };
    enum Channel { Pins = 8, HighReference = 0x1D, LowReference, Off };

    int channel() const { return m_control & ADCH; }
    void start();
    int sample() const;
    void wake() override;
    void setDone(bool done);

    int m_control = Off, m_clock = 0;
    int m_sample = 0, m_result = 0;
    bool m_done = false;
    bool m_settled = false; ///< it has converted once since it was off
};

} // namespace gp32
