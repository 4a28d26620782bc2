#pragma once

#include "chip/pin.h"

#include <span>

namespace gp32 {

/// Something on the wires: it watches some, drives some, and asks to be woken. It is attached as
/// long as it lives, and must not outlive the chip. parts/button.h is the smallest example.
class Part {
public:
    explicit Part(Circuit &circuit);
    virtual ~Part();
    Q_DISABLE_COPY_MOVE(Part)

protected:
    /// The level of a watched pin has changed, whoever did it. All pins of a port that the chip
    /// writes at once have their new levels by then.
    virtual void pinChanged(Pin &) {}
    /// Somebody drives a watched pin in another way, even if its level stays: for switches.
    virtual void driveChanged(Pin &) {}
    virtual void supplyChanged() {}
    virtual void wake() {}

    void watch(Pin &pin);
    void drive(Pin &pin, Drive drive);
    struct Driven {
        Pin *pin;
        Drive drive;
    };
    void drive(std::span<Driven> pins); ///< in one instant

    /// A part has one alarm; this replaces the time it was set to. `never` turns it off.
    void wakeAt(ChipTime time);
    void wakeIn(ChipTime time) { wakeAt(now() + time); }

    Circuit &circuit() const { return m_circuit; }
    ChipTime now() const { return m_circuit.now(); }
    void report(const QString &what, Fault fault = Fault::Part) const;

private:
    friend class Circuit;
    friend class Pin;

    Circuit &m_circuit;
    ChipTime m_wake = never;
};

} // namespace gp32
