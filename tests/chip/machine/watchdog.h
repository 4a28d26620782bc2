#pragma once

#include "chip/part.h"

namespace gp32 {

struct Machine;

/// The COP. It counts the crystal clock.
class Watchdog : public Part {
public:
    explicit Watchdog(Machine &machine);

    void start();
    void stop() { wakeAt(never); }
    void serve() { m_served = now(); }
    void optionsChanged() { wakeAt(deadline()); }

private:
    void wake() override;
    ChipTime deadline() const;

    Machine &m_machine;
    ChipTime m_served{};
};

} // namespace gp32
