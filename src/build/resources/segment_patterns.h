#pragma once

#include "model/configuration/sistema61.h"

#include <QList>

inline constexpr int segmentCount = 7, decoderInputs = 4;

/// What goes out for each character, from the code `first` on.
struct SegmentPatterns {
    int first;
    QList<int> patterns;
};

/// The user's own table, or ours for segments a to g on these bits.
SegmentPatterns segmentPatterns(const Sistema61 &sistema, const QList<int> &bits);
/// The values 0 to 15 for a decoder whose inputs are on these bits, the lightest first.
SegmentPatterns decoderPatterns(const QList<int> &bits);
