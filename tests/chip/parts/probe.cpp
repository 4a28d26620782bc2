#include "chip/parts/probe.h"

#include <algorithm>

namespace gp32 {

Probe::Probe(Pin &pin) : Part(pin.circuit()), m_pin(pin) {
    watch(pin);
}

int Probe::rises() const {
    return int(std::ranges::count(m_edges, true, &Edge::level));
}

std::span<const Probe::Edge> Probe::wholePeriods() const {
    if (rises() < 2)
        return {};
    return {m_edges.begin() + !m_edges.front().level, m_edges.end() - !m_edges.back().level};
}

double Probe::frequency() const {
    const auto edges = wholePeriods();
    return edges.empty() ? 0 : (rises() - 1) / inSeconds(edges.back().time - edges.front().time);
}

double Probe::duty() const {
    const auto edges = wholePeriods();
    if (edges.empty())
        return level();
    ChipTime high{};
    for (std::size_t fall = 1; fall < edges.size(); fall += 2)
        high += edges[fall].time - edges[fall - 1].time;
    return inSeconds(high) / inSeconds(edges.back().time - edges.front().time);
}

std::vector<double> Probe::pulses(bool level) const {
    std::vector<double> widths;
    for (std::size_t end = 1; end < m_edges.size(); ++end)
        if (m_edges[end].level != level)
            widths.push_back(inSeconds(m_edges[end].time - m_edges[end - 1].time));
    return widths;
}

} // namespace gp32
