#include "target/trace/plot_scale.h"

#include "platform/numbers.h"
#include "target/trace/recording.h"

namespace {

constexpr int densestGrid = 200;                             // twips
constexpr int mostLines = PlotScale::span / densestGrid + 2; // the first may lie outside

} // namespace

QList<PlotScale::GridLine> PlotScale::valueLines() const {
    QList<GridLine> lines;
    if (rounded(valueStep * height / valueRange) < densestGrid)
        return lines;
    const int bottom = -rounded((height - zero) * valueRange / height);
    for (int line = 0; line < mostLines; ++line) {
        const double value = bottom + line * valueStep;
        const int place = rounded(y(value));
        if (place >= 0 && place <= height)
            lines.append({place, decimal(value)});
    }
    return lines;
}

QList<PlotScale::GridLine> PlotScale::timeLines() const {
    QList<GridLine> lines;
    if (rounded(timeStep * span / timeRange) < densestGrid)
        return lines;
    // Whole seconds would give the lines of a finer grid the same label.
    const double parts = timeStep == wholePart(timeStep) ? 1 : 1000;
    const double edge = (first - firstSample) * scanTime;
    const double start = rounded(edge * parts) / parts;
    for (int line = 0; line < mostLines; ++line) {
        const double time = start + line * timeStep;
        const int place = rounded(left + (time - edge) * span / timeRange);
        if (place >= left && place <= span)
            lines.append({place, decimal(time)});
    }
    return lines;
}

double PlotScale::x(int sample) const {
    return left + (sample - first) * span * scanTime / timeRange;
}

double PlotScale::y(double value) const {
    return zero - value * height / valueRange;
}

int PlotScale::bitLevel(int channel, bool isSet) const {
    constexpr int parts = 17, partsOfChannel = 4, partsOfBit = 3;
    const double part = wholePart(valueRange / parts);
    const int top = rounded((parts - 1) * part - (height - zero) * valueRange / height);
    return rounded(top - (channel * partsOfChannel + (isSet ? 0 : partsOfBit)) * part);
}

int PlotScale::following(int samples) const {
    const int inView = rounded(timeRange / scanTime);
    const bool nearsEdge = 0.9 * inView + first < samples;
    const bool hasRoom = Recording::capacity - wholePart(1.25 * inView) > first;
    return nearsEdge && hasRoom ? first + std::max(1, inView / 4) : first;
}
