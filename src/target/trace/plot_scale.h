#pragma once

#include <QList>
#include <QString>

/// Where times and values lie on a plot. It has a size of its own, in twips from its upper left
/// corner, which the window stretches.
struct PlotScale {
    static constexpr int height = 6300, span = 10640, left = 100;
    static constexpr int firstSample = 1;

    double valueRange = 0, valueStep = 0;
    double timeRange = 0, timeStep = 0, scanTime = 0; ///< in seconds
    int zero = height / 2;                            ///< place of the zero line
    int first = firstSample;                          ///< sample at the left edge

    struct GridLine {
        int place;
        QString label;
    };
    /// From the bottom up, and from the left, each exactly where its label says. None when they
    /// would be too dense.
    QList<GridLine> valueLines() const;
    QList<GridLine> timeLines() const;

    double x(int sample) const;
    double y(double value) const;

    /// The value at which a channel draws a bit, so that those of all four are in view.
    int bitLevel(int channel, bool isSet) const;
    /// What `first` becomes so that the newest of so many samples stays in view.
    int following(int samples) const;
};
