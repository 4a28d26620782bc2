#pragma once

#include "chip/part.h"

#include <QByteArray>

#include <deque>

namespace gp32 {

/// A chain of registers like the 74HC595: a rise of the clock takes a bit into output 0, one of the
/// latch shows them all. Without a latch they show at once.
class ShiftRegister : public Part {
public:
    ShiftRegister(Pin &clock, Pin &data, Pin *latch, int length);

    /// `count` outputs from this one on.
    std::vector<Pin *> outputs(int first, int count);

private:
    void pinChanged(Pin &pin) override;

    Pin &m_clock, &m_data;
    Pin *m_latch;
    std::deque<Pin> m_outputs;
    quint64 m_bits = 0;
};

/// The far end of a clocked line: bytes with the highest bit first, valid when the clock leaves its
/// rest.
class ClockedLine : public Part {
public:
    ClockedLine(Pin &clock, Pin &data, bool negatedClock = false, bool negatedData = false);

    QByteArray received;

private:
    void pinChanged(Pin &clock) override;

    Pin &m_data;
    bool m_negatedClock, m_negatedData;
    int m_bits = 1; ///< behind a leading 1
};

} // namespace gp32
