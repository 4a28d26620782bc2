#pragma once

#include "target/trace/plot_scale.h"
#include "target/trace/plot_settings.h"
#include "target/trace/trace_link.h"

#include <QObject>
#include <QTimer>

#include <memory>

/// Up to four channels against time: what plotter and grapher share. Frames come as fast as the
/// chip gives them, and a sample is taken of the newest one at each scan time.
class Plot : public QObject {
    Q_OBJECT
public:
    static constexpr double leastTimeRange = 0.1, leastValueRange = 10;
    inline static const QString noVariable = QStringLiteral("(( No Trazar ))");

    ~Plot() override; ///< stores the settings

    /// The window writes what the user types; channels change through the functions below.
    PlotSettings settings;

    // --- Channels

    virtual QStringList variableNames() const = 0;
    /// A name that cannot be plotted switches the channel off.
    void chooseVariable(int channel, const QString &name);
    void chooseFormat(int channel, int format);
    bool isOn(int channel) const { return !channelAt(channel).variable.isEmpty(); }
    const PlotChannel &channelAt(int channel) const;
    QString value(int channel) const { return m_values[std::size_t(channel)]; }

    // --- Runs. One that goes on is stopped first.

    void restart(); ///< "Iniciar"
    void resume();  ///< "Seguir"
    void stop();
    void step();
    bool Adquiriendo() const { return m_source != nullptr; }
    const Recording &recording() const { return m_recording; }
    /// Takes over the samples of an earlier plot, to save them or to go on behind them.
    void adopt(const Recording &earlier) { m_recording = earlier; }
    QString message() const { return m_message; }
    int cycles() const { return m_cycles; } ///< of this run, with or without a frame

    // --- What is in view

    /// Puts usable numbers in the place of ranges and scan times that are none.
    void repairScale();
    PlotScale scale() const;
    /// The user's doing: for a while the plot does not follow the newest sample.
    void scrollTo(int first);
    void rewind() { m_first = PlotScale::firstSample; }

signals:
    void changed(); ///< values, message, whether it runs
    void sampled();

protected:
    Plot(Grabacion61 &link, Timer1::Time shortestScan);

    /// Opens the port and starts to fetch frames. Null: it has told why not.
    virtual std::unique_ptr<FrameSource> acquire() = 0;
    virtual bool canPlot(const QString &name) const = 0;
    /// Of the channel's first byte; -1: frames do not have it.
    virtual int offsetOf(int channel) const = 0;
    /// Answers how the frame is shown.
    virtual QString takeFrame(const QByteArray &frame) = 0;

    static TraceLink::Texts linkTexts();
    ValueFormat formatOf(int channel) const;
    FrameSource *source() const { return m_source.get(); }
    void tell(const QString &message);

    Grabacion61 &m_link;

private:
    void take(const FrameCycle &cycle);
    void tick();
    Recording::Sample sample() const;
    Timer1::Time scanPeriod() const;

    Timer1::Time m_shortestScan, m_nextTick{};
    std::unique_ptr<FrameSource> m_source;
    QTimer Timertrz;
    std::array<QString, channelCount> m_values;
    Recording m_recording;
    QString m_message;
    int m_cycles = 0;
    bool m_hasNewFrame = false;
    int m_first = PlotScale::firstSample;
    int Pausadesplazamiento = 0; ///< ticks until the plot follows again
};
