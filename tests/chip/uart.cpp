#include "chip/uart.h"

#include <bit>
#include <utility>

namespace gp32 {

BitSender::BitSender(Circuit &circuit, std::function<void(bool)> put, std::function<void()> done)
    : Part(circuit), m_put(std::move(put)), m_done(std::move(done)) {}

void BitSender::send(int bits, int count, ChipTime bitTime) {
    m_bits = bits;
    m_left = count;
    m_bitTime = bitTime;
    m_busy = true;
    wake();
}

void BitSender::changeBitTime(ChipTime bitTime) {
    if (!m_busy || bitTime == m_bitTime)
        return;
    const double bitLeft = inSeconds(m_bitEnds - now()) / inSeconds(m_bitTime);
    m_bitTime = bitTime;
    m_bitEnds = now() + std::chrono::round<ChipTime>(bitLeft * bitTime);
    wakeAt(m_bitEnds);
}

void BitSender::stop() {
    m_busy = false;
    wakeAt(never);
}

void BitSender::wake() {
    if (m_left == 0) {
        m_busy = false;
        m_done();
        return;
    }
    const bool level = m_bits & 1;
    m_bits >>= 1;
    --m_left;
    m_bitEnds = now() + m_bitTime;
    wakeAt(m_bitEnds);
    m_put(level);
}

BitReceiver::BitReceiver(Circuit &circuit, std::function<Format()> format,
                         std::function<void(const Frame &)> received)
    : Part(circuit), m_askFormat(std::move(format)), m_received(std::move(received)) {}

void BitReceiver::listenTo(Pin &pin) {
    watch(pin);
    m_pin = &pin;
}

void BitReceiver::stop() {
    m_pin = nullptr;
    m_bit = idle;
    wakeAt(never);
}

void BitReceiver::pinChanged(Pin &pin) {
    if (&pin != m_pin)
        return;
    m_lastEdge = now();
    if (isBusy() || pin.level())
        return;
    m_format = m_askFormat();
    m_frame = {};
    m_bit = startBit;
    wakeIn(m_format.bitTime / 2);
}

void BitReceiver::wake() {
    constexpr int samplesPerBit = 16;
    const bool level = m_pin->level();
    m_frame.noisy |= now() - m_lastEdge < m_format.bitTime / samplesPerBit;
    if (m_bit == startBit && level) {
        m_bit = idle; // only a spike
    } else if (m_bit == m_format.dataBits) {
        m_bit = idle;
        m_frame.stopped = level;
        m_received(m_frame);
    } else {
        if (level)
            m_frame.data |= 1 << m_bit;
        ++m_bit;
        wakeIn(m_format.bitTime);
    }
}

bool parityOf(int data, bool odd) {
    return (std::popcount(unsigned(data)) % 2 == 1) != odd;
}

} // namespace gp32
