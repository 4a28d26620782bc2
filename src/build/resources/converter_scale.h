#pragma once

#include "build/resources/converter_channel.h"

/// The line through two points by which a channel turns readings into values.
struct ConverterScale {
    int measuredHigh = 0, measuredLow = 0, presentedHigh = 0, presentedLow = 0;
    bool isWhole = true; ///< all four, as they are written

    /// Without points, a channel presents what it measures.
    static ConverterScale of(const ConverterChannel &channel, int largestReading);

    bool isPlain() const { return measuredHigh == presentedHigh && measuredLow == presentedLow; }
    /// Why the converter cannot have it; empty: it can. Nothing is brought into its range, which
    /// would make another scale of it.
    QString objection(const ConverterFormat &format, int largestReading) const;
    double presentedFor(double reading) const;
};

/// The variables that both programs measure, and that are another number here for the same voltage.
/// Boards that are calibrated apart differ less. And those that only one of them measures: the
/// other has a number of its own there.
QStringList measuresOfOtherScale(const Sistema61 &sistema, const Sistema61 &other);
