#pragma once

#include "chip/part.h"

#include <vector>

namespace gp32 {

/// Records the edges of a pin. Its measures are taken over the whole periods, from the first rising
/// edge to the last, since it was attached or cleared.
class Probe : public Part {
public:
    struct Edge {
        ChipTime time;
        bool level; ///< behind it
    };

    explicit Probe(Pin &pin);

    bool level() const { return m_pin.level(); }
    const std::vector<Edge> &edges() const { return m_edges; }
    void clear() { m_edges.clear(); }

    int rises() const;
    int falls() const { return int(m_edges.size()) - rises(); }
    double frequency() const; ///< hertz; 0 without a whole period
    double duty() const;      ///< 0 to 1; without a whole period, the level
    /// Seconds that each whole pulse of this level took.
    std::vector<double> pulses(bool level = true) const;

private:
    void pinChanged(Pin &pin) override { m_edges.push_back({now(), pin.level()}); }
    std::span<const Edge> wholePeriods() const;

    Pin &m_pin;
    std::vector<Edge> m_edges;
};

} // namespace gp32
