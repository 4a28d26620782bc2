#include "target/trace/plot.h"

#include "platform/numbers.h"
#include "target/programmer/grabacion61.h"

using namespace std::chrono_literals;

Plot::Plot(Grabacion61 &link, Timer1::Time shortestScan)
    : settings(readPlotSettings(link.context.settings)),
      m_link(link),
      m_shortestScan(shortestScan) {
    Timertrz.setTimerType(Qt::PreciseTimer);
    connect(&Timertrz, &QTimer::timeout, this, &Plot::step);
}

Plot::~Plot() {
    m_source.reset();
    m_link.Controlpuerto(false);
    storePlotSettings(m_link.context.settings, settings);
}

TraceLink::Texts Plot::linkTexts() {
    return {
        .noLength = u"No Se Configura la Frecuencia"_s,
        .noResponse = u"Pogramador  NO  Responde, Reintente"_s,
        .noSpeed = u"Programador No Ajusta Frecuencia"_s,
        .noPeriod = u"No se Establece la Frecuencia"_s,
        .overruns = u"Hay Posible Desbordamiento de la Tarea"_s,
        .silence = u"No Hay Contacto, Reprograma MCU"_s,
        .portGone = u"No Se Puede Abrir el Puerto Serial"_s,
    };
}

void Plot::tell(const QString &message) {
    m_message = message;
    emit changed();
}

// --- Channels

void Plot::chooseVariable(int channel, const QString &name) {
    const bool on = !name.isEmpty() && canPlot(name);
    settings.channels[std::size_t(channel)] =
        on ? PlotChannel{name, channelAt(channel).format} : PlotChannel();
    m_values[std::size_t(channel)].clear();
    emit changed();
}

void Plot::chooseFormat(int channel, int format) {
    settings.channels[std::size_t(channel)].format = isOn(channel) ? format : 0;
    emit changed();
}

const PlotChannel &Plot::channelAt(int channel) const {
    return settings.channels[std::size_t(channel)];
}

ValueFormat Plot::formatOf(int channel) const {
    return channelFormats()[std::size_t(channelAt(channel).format)].format;
}

// --- Runs

void Plot::restart() {
    m_recording = {};
    rewind();
    resume();
}

void Plot::resume() {
    constexpr Timer1::Time longestStep = 5ms;
    stop();
    repairScale();
    Pausadesplazamiento = m_cycles = 0;
    m_hasNewFrame = false;
    if (std::ranges::all_of(settings.channels, &QString::isEmpty, &PlotChannel::variable))
        return tell(u"No hay Variables Seleccionadas para Trazar"_s);
    m_source = acquire();
    if (!m_source)
        return;
    m_nextTick = m_link.timer->now() + scanPeriod();
    Timertrz.start(
        std::chrono::ceil<std::chrono::milliseconds>(std::min(scanPeriod(), longestStep)));
    emit changed();
}

void Plot::stop() {
    Timertrz.stop();
    if (std::exchange(m_source, {}))
        emit changed();
}

void Plot::step() try {
    if (const std::optional<FrameCycle> cycle = m_source ? m_source->step() : std::nullopt)
        take(*cycle);
    // Ticks are counted by the clock: a computer that is busy elsewhere does not shorten the time.
    for (; m_source && m_link.timer->now() >= m_nextTick; m_nextTick += scanPeriod())
        tick();
} catch (const std::exception &) {
    stop();
    m_link.context.prompts.message({.text = u"Cierre y Abra de Nuevo el Graficador"_s});
}

void Plot::take(const FrameCycle &cycle) {
    ++m_cycles;
    if (cycle.portGone)
        stop();
    if (cycle.frame.isEmpty())
        return tell(cycle.complaint.isEmpty() ? m_message : cycle.complaint);
    for (int channel = 0; channel < channelCount; ++channel)
        if (isOn(channel))
            m_values[std::size_t(channel)] =
                valueText(cycle.frame, offsetOf(channel), formatOf(channel));
    m_hasNewFrame = true;
    tell(takeFrame(cycle.frame));
}

void Plot::tick() {
    if (m_recording.isFull())
        return stop();
    m_recording.Registramuestra(std::exchange(m_hasNewFrame, false) ? std::optional(sample())
                                                                    : std::nullopt);
    Pausadesplazamiento = std::max(0, Pausadesplazamiento - 1);
    if (Pausadesplazamiento == 0)
        m_first = scale().following(m_recording.Cantidadmuestras());
    emit sampled();
}

Recording::Sample Plot::sample() const {
    Recording::Sample sample{};
    for (int channel = 0; channel < channelCount; ++channel)
        sample[std::size_t(channel)] = formatOf(channel).isBit()
                                           ? scale().bitLevel(channel, value(channel) == bitSet)
                                           : wholeNumber(value(channel));
    return sample;
}

Timer1::Time Plot::scanPeriod() const {
    const std::chrono::milliseconds typed(rounded(number(settings.scanTime) * 1000));
    return std::max<Timer1::Time>(typed, m_shortestScan);
}

// --- What is in view

void Plot::repairScale() {
    if (number(settings.scanTime) <= 0)
        settings.scanTime = u".2"_s;
    if (number(settings.timeRange) < leastTimeRange)
        settings.timeRange = decimal(leastTimeRange);
    if (number(settings.valueRange) < leastValueRange)
        settings.valueRange = decimal(leastValueRange);
}

PlotScale Plot::scale() const {
    return {.valueRange = std::max(number(settings.valueRange), leastValueRange),
            .valueStep = number(settings.valueGrid),
            .timeRange = std::max(number(settings.timeRange), leastTimeRange),
            .timeStep = number(settings.timeGrid),
            .scanTime = std::chrono::duration<double>(scanPeriod()).count(),
            .zero = settings.zero,
            .first = m_first};
}

void Plot::scrollTo(int first) {
    constexpr Timer1::Time pause = 20s;
    m_first = first;
    Pausadesplazamiento = int(pause / scanPeriod());
}
