#pragma once

#include "chip/machine/module.h"

namespace gp32 {

/// The TBM. It counts the crystal clock.
class TimeBase : public Module {
public:
    explicit TimeBase(Machine &machine);

    void reset() override { write(TBCR, TACK); }
    int peek(int) const override { return m_control; }
    void write(int address, int value) override;

private:
    static constexpr int TBCR = 0x1C;
    enum Control { TBIF = 0x80, TBR = 0x70, TACK = 0x08, TBIE = 0x04, TBON = 0x02 };

    void wake() override;
    ChipTime period() const;
    void updateRequest();

    int m_control = 0;
};

} // namespace gp32
