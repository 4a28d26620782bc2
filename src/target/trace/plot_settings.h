#pragma once

#include "target/trace/grapher_frames.h"
#include "target/trace/recording.h"

class QSettings;

struct PlotChannel {
    QString variable; ///< empty: the channel is off
    int format = 0;   ///< position among `channelFormats()`
};

/// What plotter and grapher keep from one run of the program to the next. Numbers stay as they were
/// typed.
struct PlotSettings {
    static constexpr int groupFields = 4;

    QString Baudiosgraficador;
    QString scanTime, timeGrid, valueGrid, timeRange, valueRange;
    int zero = 0; ///< as in `PlotScale`
    std::array<PlotChannel, channelCount> channels;
    std::array<CommandField, groupFields + 1> fields; ///< the last one is sent alone
    bool showsVariables = false;
};

PlotSettings readPlotSettings(const QSettings &settings);
void storePlotSettings(QSettings &settings, const PlotSettings &plot);
