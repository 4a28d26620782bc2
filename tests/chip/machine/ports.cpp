#include "chip/machine/ports.h"

#include "chip/machine/machine.h"
#include "platform/text.h"

#include <algorithm>
#include <utility>

namespace gp32 {

namespace {

constexpr int noRegister = -1;
constexpr struct PortLayout {
    char16_t letter;
    int pins, data, direction, pullUps;
} portLayouts[] = {{u'A', 8, 0x00, 0x04, 0x0D},
                   {u'B', 8, 0x01, 0x05, noRegister},
                   {u'C', 7, 0x02, 0x06, 0x0E},
                   {u'D', 8, 0x03, 0x07, 0x0F},
                   {u'E', 2, 0x08, 0x0C, noRegister}};

std::size_t portWith(int address) {
    const auto *layout = std::ranges::find_if(portLayouts, [=](const PortLayout &port) {
        return address == port.data || address == port.direction || address == port.pullUps;
    });
    return std::size_t(layout - portLayouts);
}

} // namespace

Ports::Ports(Machine &machine) : Module(machine, 0x00, 0x08) {
    claim(0x0C, 0x0F);
    for (std::size_t port = 0; port < m_ports.size(); ++port)
        for (int bit = 0; bit < portLayouts[port].pins; ++bit)
            m_ports[port].pins.emplace_back(circuit(),
                                            QChar(portLayouts[port].letter) + QString::number(bit));
}

Pin *Ports::find(const QString &name) {
    for (Port &port : m_ports)
        for (Pin &pin : port.pins)
            if (pin.name() == name)
                return &pin;
    return nullptr;
}

void Ports::lend(PortBit at, std::optional<Drive> drive) {
    Port &port = m_ports[at.port];
    if (std::exchange(port.lent[at.bit], drive) != drive)
        Part::drive(pin(at), driveOn(port, at.bit));
}

void Ports::setAnalog(std::optional<std::size_t> bit) {
    Port &port = m_ports[PortBit::B];
    port.analog = bit ? 1 << *bit : 0;
    update(port);
}

void Ports::fillLatchesWithNoise() {
    for (Port &port : m_ports)
        port.latch = circuit().noise() & ((1 << port.pins.size()) - 1);
}

void Ports::reset() {
    for (Port &port : m_ports) {
        port.outputs = port.pullUps = port.analog = 0;
        port.lent = {};
        update(port);
    }
}

int Ports::peek(int address) const {
    const std::size_t index = portWith(address);
    const Port &port = m_ports[index];
    if (address == portLayouts[index].data)
        return (port.latch & port.outputs) | (levels(port) & ~port.outputs & ~port.analog);
    return address == portLayouts[index].direction ? port.outputs : port.pullUps;
}

void Ports::wasRead(int) {
    m_noise = circuit().noise();
}

int Ports::levels(const Port &port) const {
    int levels = 0, bit = 1;
    for (const Pin &pin : port.pins) {
        levels |= pin.isOpen() ? m_noise & bit : bitsIf(pin.level(), bit);
        bit <<= 1;
    }
    return levels;
}

void Ports::write(int address, int value) {
    const std::size_t index = portWith(address);
    Port &port = m_ports[index];
    int &target = address == portLayouts[index].data        ? port.latch
                  : address == portLayouts[index].direction ? port.outputs
                                                            : port.pullUps;
    value &= (1 << port.pins.size()) - 1;
    if (std::exchange(target, value) != value)
        update(port);
}

Drive Ports::driveOn(const Port &port, std::size_t bit) {
    if (port.analog >> bit & 1)
        return Drive::Open;
    const bool isOutput = port.outputs >> bit & 1;
    const Drive drive =
        port.lent[bit].value_or(isOutput ? driveOf(port.latch >> bit & 1) : Drive::Open);
    return drive == Drive::Open && !isOutput && (port.pullUps >> bit & 1) ? Drive::PullUp : drive;
}

void Ports::update(Port &port) {
    std::array<Driven, widest> driven{};
    for (std::size_t bit = 0; bit < port.pins.size(); ++bit)
        driven[bit] = {&port.pins[bit], driveOn(port, bit)};
    drive(std::span(driven).first(port.pins.size()));
}

} // namespace gp32
