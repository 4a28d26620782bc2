#include "chip/machine/watchdog.h"

#include "chip/machine/machine.h"
#include "platform/text.h"

namespace gp32 {

Watchdog::Watchdog(Machine &machine) : Part(machine.circuit), m_machine(machine) {}

void Watchdog::start() {
    serve();
    wakeAt(deadline());
}

ChipTime Watchdog::deadline() const {
    constexpr int shortTime = 8176, longTime = 262'128;
    const System &system = m_machine.system;
    if (system.has(System::COPD))
        return never;
    return m_served + m_machine.clock.crystalTime(system.has(System::COPRS) ? shortTime : longTime);
}

void Watchdog::wake() {
    if (m_machine.monitor.restsWatchdog())
        serve();
    if (deadline() > now()) {
        wakeAt(deadline());
        return;
    }
    report(u"the watchdog was not served"_s, Fault::Watchdog);
    m_machine.system.resetBy(System::WatchdogTimeout);
}

} // namespace gp32
