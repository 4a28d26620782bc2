#pragma once

#include "chip/machine/ports.h"

namespace gp32 {

/// The synchronous serial port, master or slave, bit by bit on D0 to D3.
class Spi : public Module {
public:
    explicit Spi(Machine &machine);

    void reset() override;
    int peek(int address) const override;
    void wasRead(int address) override;
    void write(int address, int value) override;

private:
    enum Register { SPCR = 0x10, SPSCR, SPDR };
    enum Control {
        SPRIE = 0x80,
        SPMSTR = 0x20,
        CPOL = 0x10,
        CPHA = 0x08,
        SPWOM = 0x04,
        SPE = 0x02,
        SPTIE = 0x01
    };
    enum Status {
        SPRF = 0x80,
        ERRIE = 0x40,
        OVRF = 0x20,
        MODF = 0x10,
        SPTE = 0x08,
        MODFEN = 0x04,
        SPR = 0x03
    };
    static constexpr PortBit select{PortBit::D, 0}, miso{PortBit::D, 1}, mosi{PortBit::D, 2},
        serialClock{PortBit::D, 3};
    static constexpr int edgesPerByte = 16;

    bool has(Control bit) const { return m_control & bit; }
    bool isSelected() const;
    void writeControl(int value);
    void load();
    void begin();
    void wake() override; ///< the master's next edge
    void pinChanged(Pin &pin) override;
    void selectChanged();
    void shift(bool input);
    void finish();
    bool read(PortBit at) const;
    ChipTime halfPeriod() const;
    void update();

    int m_control = 0, m_status = SPTE;
    int m_seen = 0; ///< the flags that SPSCR was read with
    int m_toSend = 0, m_received = 0, m_shifter = 0;
    int m_edges = 0;
    bool m_loaded = false; ///< the shifter holds a byte that has not been sent yet
    bool m_shifting = false, m_output = true;
};

} // namespace gp32
