#include "target/trace/plot_scale.h"

#include "platform/numbers.h"
#include "target/trace/recording.h"

namespace {

constexpr int densestGrid = 200; // twips

} // namespace

QList<PlotScale::GridLine> PlotScale::valueLines() const {
    const int step = rounded(std::min(valueStep / valueRange, 2.0) * height);
    const int belowZero = rounded((height - zero) * valueRange / height);
    QList<GridLine> lines;
    for (int above = 0; step >= densestGrid && above <= height; above += step)
        lines.append(
            {height - above, decimal(double(rounded(above * valueRange / height)) - belowZero)});
    return lines;
}

QList<PlotScale::GridLine> PlotScale::timeLines() const {
    const int step = rounded(std::min(timeStep / timeRange, 2.0) * span);
    // Whole seconds would give the lines of a finer grid the same label.
    const double parts = timeStep == wholePart(timeStep) ? 1 : timeStep < 0.1 ? 1000 : 100;
    const int start = rounded((first - firstSample) * scanTime * parts);
    QList<GridLine> lines;
    for (int place = left; step >= densestGrid && place <= span; place += step) {
        const double ahead = rounded(double(lines.size()) * timeStep * parts);
        lines.append({place, decimal((start + ahead) / parts)});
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
