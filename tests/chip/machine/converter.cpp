#include "chip/machine/converter.h"

#include "chip/machine/machine.h"
#include "platform/text.h"

#include <algorithm>
#include <cmath>

namespace gp32 {

Converter::Converter(Machine &machine) : Module(machine, ADSCR, ADCLK) {}

void Converter::reset() {
    m_clock = 0;
    write(ADSCR, Off);
}

int Converter::peek(int address) const {
    if (address == ADSCR)
        return m_control | bitsIf(m_done && !(m_control & AIEN), COCO);
    return address == ADR ? m_result : m_clock;
}

void Converter::wasRead(int address) {
    if (address == ADR)
        setDone(false);
}

void Converter::write(int address, int value) {
    if (address == ADCLK)
        m_clock = value & 0xF0;
    if (address != ADSCR)
        return;
    m_control = value & ~COCO;
    setDone(false);
    m_machine.ports.setAnalog(channel() < Pins ? std::optional(std::size_t(channel()))
                                               : std::nullopt);
    if (channel() != Off)
        return start();
    m_settled = false;
    wakeAt(never);
}

void Converter::start() {
    constexpr int ADICLK = 0x10, clocks = 17;
    constexpr double slowest = 500'000, fastest = 1'048'576;
    const ClockGenerator &source = m_machine.clock;
    const double hertz = (m_clock & ADICLK ? source.busFrequency() : source.crystal())
                         / (1 << std::min(m_clock >> 5, 4));
    if (hertz < slowest || hertz > fastest)
        report(u"the converter's clock has %1 Hz"_s.arg(hertz, 0, 'f', 0), Fault::ConverterClock);
    m_sample = m_settled ? sample() : circuit().noise();
    wakeIn(fromSeconds(clocks / hertz));
}

int Converter::sample() const {
    constexpr int fullScale = 0xFF;
    if (channel() == HighReference || channel() == LowReference)
        return bitsIf(channel() == HighReference, fullScale);
    if (channel() >= Pins)
        return circuit().noise();
    const Pin &pin = m_machine.ports.pin({PortBit::B, std::size_t(channel())});
    if (pin.isOpen())
        return circuit().noise();
    return int(std::lround(std::clamp(pin.volts() / circuit().supply(), 0.0, 1.0) * fullScale));
}

void Converter::wake() {
    m_result = m_sample;
    m_settled = true;
    setDone(true);
    if (m_control & ADCO)
        start();
}

void Converter::setDone(bool done) {
    m_done = done;
    m_machine.processor.request(Vector::Converter, done && (m_control & AIEN));
}

} // namespace gp32
