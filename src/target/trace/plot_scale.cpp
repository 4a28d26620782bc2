#include "target/trace/plot_scale.h"

#include "platform/numbers.h"
#include "target/trace/recording.h"

namespace {

constexpr int densestGrid = 200; // twips

} // namespace

QList<PlotScale::GridLine> PlotScale::valueLines() const {
    const double step = valueStep * height / valueRange;
    const int bottom = -rounded((height - zero) * valueRange / height);
    QList<GridLine> lines;
    for (int line = 0; rounded(step) >= densestGrid && rounded(line * step) <= height; ++line)
        lines.append({height - rounded(line * step), decimal(bottom + line * valueStep)});
    return lines;
}

QList<PlotScale::GridLine> PlotScale::timeLines() const {
    const double step = timeStep * span / timeRange;
    // Whole seconds would give the lines of a finer grid the same label.
    const double parts = timeStep == wholePart(timeStep) ? 1 : 1000;
    const double start = rounded((first - firstSample) * scanTime * parts) / parts;
    QList<GridLine> lines;
    for (int line = 0; rounded(step) >= densestGrid && left + line * step <= span; ++line)
        lines.append({left + rounded(line * step), decimal(start + line * timeStep)});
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
