#pragma once

#include "chip/parts/i2c_device.h"

#include <QByteArray>

#include <map>

namespace gp32 {

/// Bytes behind an inner address: an EEPROM of the 24 family, or the registers of a clock chip.
/// Writing wraps in a page, and takes effect at the stop; then it does not answer for a while.
class I2cMemory : public I2cDevice {
public:
    struct Kind {
        int address, size, page, addressBytes;
        ChipTime writeTime;
    };
    static constexpr Kind eeprom24C02{0xA0, 256, 8, 1, 5ms};
    static constexpr Kind eeprom24C16{0xA0, 2048, 16, 1, 5ms};
    static constexpr Kind eeprom24C256{0xA0, 32768, 64, 2, 5ms};
    static constexpr Kind clockChip{0xD0, 64, 64, 1, 0ms}; ///< whose time stands still

    I2cMemory(Pin &data, Pin &clock, const Kind &kind);

    QByteArray bytes;
    bool refusesData = false; ///< as with its write control pin high
    bool isBusy() const { return now() < m_readyAt; }

private:
    bool addressed(int address) override;
    bool take(int byte) override;
    int give() override;
    void stopped() override;

    Kind m_kind;
    int m_pointer = 0, m_newPointer = 0, m_addressBytesDue = 0;
    std::map<int, char> m_page;
    ChipTime m_readyAt{};
};

/// Eight lines that are written and read without an inner address.
class I2cExpander : public I2cDevice {
public:
    using I2cDevice::I2cDevice;
    static constexpr int address = 0x40;

    int outputs = 0xFF, pulledLow = 0;

private:
    bool addressed(int called) override { return (called & ~1) == address; }
    bool take(int byte) override {
        outputs = byte;
        return true;
    }
    int give() override { return outputs & ~pulledLow; }
};

} // namespace gp32
