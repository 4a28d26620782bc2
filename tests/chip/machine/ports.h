#pragma once

#include "chip/machine/module.h"

#include <array>
#include <deque>
#include <optional>

namespace gp32 {

/// A pin of the chip by port and bit.
struct PortBit {
    enum Port : std::size_t { A, B, C, D, E };
    Port port;
    std::size_t bit;
};

/// Ports A to E. The one driver of the chip on their pins: other modules borrow a pin from here.
class Ports : public Module {
public:
    explicit Ports(Machine &machine);

    Pin &pin(PortBit at) { return m_ports[at.port].pins[at.bit]; }
    Pin *find(const QString &name);

    /// A module decides what happens on the pin; with nothing, the port does again. A pin that it
    /// leaves open has the port's pull-up.
    void lend(PortBit at, std::optional<Drive> drive);
    /// The pin of port B that the converter has. It reads 0.
    void setAnalog(std::optional<std::size_t> bit);
    void fillLatchesWithNoise();

    void reset() override;
    int peek(int address) const override;
    void wasRead(int address) override;
    void write(int address, int value) override;

private:
    static constexpr std::size_t widest = 8;
    struct Port {
        std::deque<Pin> pins;
        std::array<std::optional<Drive>, widest> lent;
        int latch = 0, outputs = 0, pullUps = 0, analog = 0;
    };

    int levels(const Port &port) const;
    static Drive driveOn(const Port &port, std::size_t bit);
    void update(Port &port);

    std::array<Port, 5> m_ports;
    int m_noise = 0; ///< what open pins read next
};

} // namespace gp32
