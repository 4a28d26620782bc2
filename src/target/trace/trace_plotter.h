#pragma once

#include "target/trace/plot.h"
#include "target/trace/traced_range.h"

/// Plots variables of the trace.
class TracePlotter final : public Plot {
public:
    TracePlotter(Grabacion61 &link, const TraceMap &map);

    QStringList variableNames() const override { return m_range.names(); }

private:
    std::unique_ptr<FrameSource> acquire() override;
    bool canPlot(const QString &name) const override;
    int offsetOf(int channel) const override;
    QString takeFrame(const QByteArray &frame) override { return frameText(frame); }

    TracedRange m_range;
};
