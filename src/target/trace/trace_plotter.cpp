#include "target/trace/trace_plotter.h"

#include "target/programmer/grabacion61.h"

TracePlotter::TracePlotter(Grabacion61 &link, const TraceMap &map)
    : Plot(link, std::chrono::milliseconds(20)), m_range(link.context.sistema, map) {
    settings.channels = {};
}

std::unique_ptr<FrameSource> TracePlotter::acquire() {
    auto trace = std::make_unique<TraceLink>(m_link, linkTexts());
    const QString refusal = m_link.Controlpuerto(true) ? trace->start() : linkTexts().portGone;
    tell(refusal.isEmpty() ? u"Trazando la Memoria del Microcontrolador"_s : refusal);
    if (!refusal.isEmpty())
        return {};
    return trace;
}

/// A part of a name is enough, or nobody could type one.
bool TracePlotter::canPlot(const QString &name) const {
    return !m_range.names().filter(name).isEmpty();
}

int TracePlotter::offsetOf(int channel) const {
    const TracedVariable *variable = m_range.named(channelAt(channel).variable);
    return variable ? m_range.offsetOf(*variable) : -1;
}
