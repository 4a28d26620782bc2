#include "chip/machine/module.h"

#include "chip/machine/machine.h"

namespace gp32 {

Module::Module(Machine &machine, int first, int last) : Part(machine.circuit), m_machine(machine) {
    machine.modules.push_back(this);
    claim(first, last);
}

void Module::claim(int first, int last) {
    for (int address = first; address <= last; ++address)
        m_machine.memory.map(address, *this);
}

} // namespace gp32
