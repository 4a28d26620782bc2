#pragma once

#include "build/codegen/block.h"

#include <QList>

class Programa61;

/// Of blocks that the same wire enables each has let the next one work.
bool isEnabledByLastBit(const Programa61 &programa, int row);
/// What a comparison leaves is its first operand. The upper end of a range has that of the lower
/// one.
bool comparesLastData(const Programa61 &programa, int row);

/// On the sheet a block may hang on the output of another one of its line. What it finds is the
/// last result, which a block between the two may have replaced, or kept from it: one that is not
/// enabled passes over all behind it.
class JoinedWires {
public:
    /// The blocks of a segment in turn, with what the code of each changes. False: this one does
    /// not get what its wire shows.
    bool follow(const Programa61 &programa, int segment, int row, const Block &block,
                Registers changed);

private:
    /// A block after which the last results may be others.
    struct Change {
        int row;
        bool enabled; ///< it works only while its enabler says so
        bool ofBit, ofData;
    };
    QList<Change> m_changes; ///< on the line, so far
};
