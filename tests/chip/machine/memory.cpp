#include "chip/machine/memory.h"

#include "chip/machine/machine.h"
#include "platform/numbers.h"
#include "platform/text.h"

namespace gp32 {

Memory::Memory(Machine &machine) : m_machine(machine) {
    m_cells.fill(Flash::erased);
}

int Memory::slotOf(int address) {
    if (address < ramStart)
        return address;
    const int system = address - systemRegisters;
    return system >= 0 && system < systemRegisterCount ? ramStart + system : -1;
}

void Memory::map(int address, Module &module) {
    m_registers.at(std::size_t(slotOf(address))) = &module;
}

Module *Memory::moduleAt(int address) const {
    const int slot = slotOf(address);
    return slot < 0 ? nullptr : m_registers[std::size_t(slot)];
}

bool Memory::exists(int address) const {
    return isRam(address) || isFlash(address) || moduleAt(address);
}

int Memory::peek(int address) const {
    const Module *module = moduleAt(address);
    return module ? module->peek(address) : cell(address);
}

int Memory::readElsewhere(int address) {
    if (Module *module = moduleAt(address)) {
        const int value = module->peek(address);
        module->wasRead(address);
        return value;
    }
    if (isFlash(address))
        return m_machine.flash.readCell(address);
    reportNothingAt(address);
    return m_machine.circuit.noise();
}

void Memory::writeElsewhere(int address, int value) {
    if (address == watchdogControl)
        m_machine.watchdog.serve();
    if (Module *module = moduleAt(address))
        module->write(address, value);
    else if (isFlash(address))
        m_machine.flash.writeCell(address, value);
    else
        reportNothingAt(address);
}

void Memory::reportNothingAt(int address) const {
    m_machine.circuit.fault(slotOf(address) < 0 ? Fault::IllegalAddress : Fault::UnknownRegister,
                            u"nothing answers at $"_s + hexadecimal(address, 4));
}

void Memory::fillRamWithNoise() {
    for (int address = ramStart; address < ramEnd; ++address)
        poke(address, m_machine.circuit.noise());
    m_written.reset();
}

} // namespace gp32
