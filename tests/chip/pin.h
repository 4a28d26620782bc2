#pragma once

#include "chip/circuit.h"

#include <QString>

#include <optional>
#include <vector>

namespace gp32 {

/// What one side does to a wire. Of two, the later one in this list wins.
enum class Drive { Open, PullUp, PullDown, High, Low };

constexpr Drive driveOf(bool level) {
    return level ? Drive::High : Drive::Low;
}

/// A wire. Besides those of the chip, a test or a part may have wires of its own.
class Pin {
public:
    Pin(Circuit &circuit, const QString &name);
    ~Pin();
    Q_DISABLE_COPY_MOVE(Pin)

    Circuit &circuit() const { return m_circuit; }
    const QString &name() const { return m_name; }

    /// An open wire is low for the parts, as it is for a lamp. The chip's ports read noise from it.
    bool level() const { return m_level; }
    bool isOpen() const { return m_drive == Drive::Open && !m_volts; }
    double volts() const;
    Drive drive() const { return m_drive; }     ///< the one that wins
    Drive driveWithout(const Part &part) const; ///< the one that would win without this part

    /// What the test itself does to the wire. It takes the place of a voltage.
    void set(Drive drive);
    void set(bool level) { set(driveOf(level)); }
    /// A source that is stronger than a pull and weaker than a driver, such as a potentiometer.
    void setVolts(double volts);

private:
    friend class Circuit;
    friend class Part;

    struct Driver {
        const Part *part; ///< null for the test
        Drive drive;
    };

    bool put(const Part *part, Drive drive); ///< false when nothing changes
    void settle();
    void forget(const Part &part);
    bool isContended() const;

    Circuit &m_circuit;
    QString m_name;
    std::vector<Driver> m_drivers;
    std::vector<Part *> m_watchers;
    std::optional<double> m_volts;
    Drive m_drive = Drive::Open;
    bool m_level = false, m_toldLevel = false;
};

} // namespace gp32
