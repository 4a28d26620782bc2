#pragma once

#include "build/resources/trace_map.h"

/// The variables that the chip sends: those of the trace map from the first to the last traced one.
class TracedRange {
public:
    TracedRange() = default;
    TracedRange(const Sistema61 &sistema, const TraceMap &map);

    QStringList names() const;
    const TracedVariable *named(const QString &name) const; ///< null: it is not sent
    const TracedVariable *labelled(const QString &source) const;
    /// Of its first byte in a frame.
    int offsetOf(const TracedVariable &variable) const;

private:
    QList<TracedVariable> m_variables;
};

/// One of the scan groups sends the trace.
bool isTraceConfigured(const Sistema61 &sistema);
