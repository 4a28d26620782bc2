#pragma once

#include "chip/machine/clock_generator.h"
#include "chip/machine/converter.h"
#include "chip/machine/flash.h"
#include "chip/machine/memory.h"
#include "chip/machine/monitor.h"
#include "chip/machine/pin_interrupts.h"
#include "chip/machine/ports.h"
#include "chip/machine/processor.h"
#include "chip/machine/sci.h"
#include "chip/machine/spi.h"
#include "chip/machine/system.h"
#include "chip/machine/time_base.h"
#include "chip/machine/timer.h"
#include "chip/machine/watchdog.h"

namespace gp32 {

/// The inside of the chip. Its modules reach each other through this; tests use TestChip.
struct Machine {
    Circuit circuit;
    Pin irqPin{circuit, QStringLiteral("IRQ")}, resetPin{circuit, QStringLiteral("RST")};
    std::vector<Module *> modules;
    Memory memory{*this};
    Processor processor{*this};

    Ports ports{*this};
    ClockGenerator clock{*this};
    Irq irq{*this};
    Keyboard keyboard{*this};
    Timer timer1{*this, Timer::first}, timer2{*this, Timer::second};
    TimeBase timeBase{*this};
    Converter converter{*this};
    Sci sci{*this};
    Spi spi{*this};
    Flash flash{*this};
    Watchdog watchdog{*this};
    Monitor monitor{*this};
    System system{*this};
};

} // namespace gp32
