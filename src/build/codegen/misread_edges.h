#pragma once

#include "build/resources/build_context.h"

#include <optional>

struct MisreadEdge {
    int row;
    QString edge;
    bool isMissed; ///< or it is counted several times
};

/// The edge of an input lasts one turn of the group that reads its port. Finds the first block that
/// waits for one in a slower group, or counts one in a faster group.
std::optional<MisreadEdge> findMisreadEdge(const BuildContext &context);
