#include "chip/machine/time_base.h"

#include "chip/machine/machine.h"

namespace gp32 {

TimeBase::TimeBase(Machine &machine) : Module(machine, TBCR, TBCR) {}

void TimeBase::write(int, int value) {
    const bool wasOn = m_control & TBON;
    m_control = (value & (TBR | TBIE | TBON)) | bitsIf(!(value & TACK), m_control & TBIF);
    if (!(value & TBON))
        wakeAt(never);
    else if (!wasOn)
        wakeIn(period());
    updateRequest();
}

ChipTime TimeBase::period() const {
    constexpr int dividers[] = {32768, 8192, 2048, 128, 64, 32, 16, 8};
    return m_machine.clock.crystalTime(dividers[(m_control & TBR) >> 4]);
}

void TimeBase::wake() {
    wakeIn(period());
    if (m_machine.clock.isStopped() && !m_machine.system.has(System::OSCSTOPENB))
        return;
    m_control |= TBIF;
    updateRequest();
}

void TimeBase::updateRequest() {
    m_machine.processor.request(Vector::TimeBase, (m_control & TBIF) && (m_control & TBIE));
}

} // namespace gp32
