#include "chip/parts/i2c_memory.h"

namespace gp32 {

I2cMemory::I2cMemory(Pin &data, Pin &clock, const Kind &kind)
    : I2cDevice(data, clock), bytes(kind.size, '\xFF'), m_kind(kind) {}

/// With one byte of inner address, the higher bits come in the device's address.
bool I2cMemory::addressed(int address) {
    const int blocks = m_kind.addressBytes == 1 ? (m_kind.size - 1) >> 8 : 0;
    m_page.clear();
    if (isBusy() || (address & ~1 & ~(blocks << 1)) != m_kind.address)
        return false;
    m_newPointer = address >> 1 & blocks;
    m_addressBytesDue = m_kind.addressBytes;
    return true;
}

bool I2cMemory::take(int byte) {
    if (m_addressBytesDue > 0) {
        m_newPointer = m_newPointer << 8 | byte;
        if (--m_addressBytesDue == 0)
            m_pointer = m_newPointer % m_kind.size;
        return true;
    }
    if (refusesData)
        return false;
    m_page[m_pointer] = char(byte);
    m_pointer += (m_pointer + 1) % m_kind.page - m_pointer % m_kind.page;
    return true;
}

int I2cMemory::give() {
    const int byte = quint8(bytes[m_pointer]);
    m_pointer = (m_pointer + 1) % m_kind.size;
    return byte;
}

void I2cMemory::stopped() {
    for (const auto &[address, byte] : m_page)
        bytes[address] = byte;
    if (!m_page.empty())
        m_readyAt = now() + m_kind.writeTime;
    m_page.clear();
}

} // namespace gp32
