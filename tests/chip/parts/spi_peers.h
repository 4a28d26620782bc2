#pragma once

#include "chip/part.h"

#include <QByteArray>

// The other end of an SPI line whose clock rests high: data change at its falling edge and are read
// at the rising one, the highest bit first.

namespace gp32 {

/// What both ends do at the edges.
class SpiPeer : public Part {
public:
    QByteArray toSend; ///< behind its end, ones
    QByteArray received;

protected:
    SpiPeer(Pin &input, Pin &output) : Part(input.circuit()), m_input(input), m_output(output) {}
    void shiftOut();
    void shiftIn();
    int bitsOfByte() const { return m_bits; }

private:
    Pin &m_input, &m_output;
    int m_bits = 0, m_shifter = 0;
};

/// A slave that is always selected: a chain of shift registers.
class SpiSlave : public SpiPeer {
public:
    SpiSlave(Pin &clock, Pin &input, Pin &output);

private:
    void pinChanged(Pin &clock) override { clock.level() ? shiftIn() : shiftOut(); }
};

class SpiMaster : public SpiPeer {
public:
    SpiMaster(Pin &clock, Pin &input, Pin &output, Pin &select);

    ChipTime halfPeriod = 2us, betweenBytes = 50us;
    void exchange(const QByteArray &bytes); ///< begins it

private:
    void wake() override;

    Pin &m_clock, &m_select;
};

} // namespace gp32
