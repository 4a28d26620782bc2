#pragma once

#include "chip/chip_time.h"
#include "chip/fault.h"

#include <QString>

#include <functional>
#include <random>
#include <vector>

namespace gp32 {

class Part;
class Pin;

/// What the chip and all parts around it share: the time, the supply and the noise. It outlives its
/// parts and pins.
class Circuit {
public:
    static constexpr double usualSupply = 5;

    Circuit() = default;
    Q_DISABLE_COPY_MOVE(Circuit)

    ChipTime now() const { return m_now; }
    /// Nothing happens before this time but what the processor does.
    ChipTime nextEvent() const { return m_nextEvent; }
    void moveTo(ChipTime time) { m_now = time; } ///< not beyond the next event
    void runNextEvent();

    double supply() const { return m_supply; } ///< volts
    void setSupply(double volts);

    int noise(); ///< a byte; the same series in every run

    std::function<void(Fault, const QString &what)> fault;

private:
    friend class Part;
    friend class Pin;

    void lookForContention();

    ChipTime m_now{}, m_nextEvent = never;
    double m_supply = usualSupply;
    bool m_contentionSuspected = false;
    std::vector<Part *> m_parts;
    std::vector<Pin *> m_pins;
    std::mt19937 m_noise;
};

} // namespace gp32
