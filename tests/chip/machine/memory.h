#pragma once

#include "chip/machine/module.h"

#include <array>
#include <bitset>
#include <cstdint>

namespace gp32 {

/// What answers at each address.
class Memory {
public:
    explicit Memory(Machine &machine);
    void map(int address, Module &module);

    int read(int address) {
        if (isRam(address) || (m_flashAtRest && address >= flashStart && address < flashEnd))
            return cell(address);
        return readElsewhere(address);
    }
    void write(int address, int value) {
        if (isRam(address))
            poke(address, value);
        else
            writeElsewhere(address, value);
    }
    bool exists(int address) const;

    int peek(int address) const; ///< changes no flag, and sees into locked flash
    /// RAM and flash as they are, without any rule.
    int cell(int address) const { return m_cells[std::size_t(address)]; }
    void poke(int address, int value) {
        m_cells[std::size_t(address)] = std::uint8_t(value);
        m_written[std::size_t(address)] = true;
    }

    void fillRamWithNoise();
    /// RAM that holds what it woke up with.
    bool isNoise(int address) const { return isRam(address) && !m_written[std::size_t(address)]; }

    /// Else the flash module has to see every read.
    void setFlashAtRest(bool atRest) { m_flashAtRest = atRest; }

private:
    static constexpr int systemRegisters = flashEnd, systemRegisterCount = 0x10;

    static int slotOf(int address); ///< in m_registers; negative where no register can be
    Module *moduleAt(int address) const;
    int readElsewhere(int address);
    void writeElsewhere(int address, int value);
    void reportNothingAt(int address) const;

    Machine &m_machine;
    std::array<std::uint8_t, memorySize> m_cells;
    std::bitset<memorySize> m_written;
    std::array<Module *, ramStart + systemRegisterCount> m_registers{};
    bool m_flashAtRest = true;
};

} // namespace gp32
