#pragma once

#include "build/codegen/handover.h"

#include <vector>

/// A line of a block's code.
struct CodeLine {
    QString label; ///< with its colon
    QString rest;  ///< all that stands behind it
    int row = 0;
    bool trimmable = false;
    Effects effects = {};
    std::optional<std::size_t> target = {}; ///< the line of this segment that it branches to
    Handover handover = {};

    /// For the whole of it: there is no text.
    bool standsForBlock() const { return label.isEmpty() && rest.isEmpty(); }
    AssemblyLine instruction() const { return AssemblyLine::parse(rest); }
};

/// What the blocks of a segment have become, with the ways from line to line.
class SegmentCode {
public:
    void append(const Block &block, const Handover &handover);
    /// Once all blocks are there.
    void findTargets();
    QString text() const;

    std::vector<CodeLine> lines;
};
