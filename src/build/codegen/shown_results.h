#pragma once

#include "build/codegen/block.h"
#include "model/program/structure_check.h"

#include <QList>

class Programa61;

/// A block at the beginning of a line may take "[[ BIT ]]" or "[[ DATO ]]". Its author sees the
/// nearest output above it; but what it finds is the last result, which a block in between may have
/// left without having such an output.
class ShownResults {
public:
    /// The blocks of a segment in turn, with what the code of each changes. False: this one gets
    /// another result than the sheet shows.
    bool follow(const Programa61 &programa, int row, const Block &block, Registers changed);

private:
    /// The nearest output above.
    struct Result {
        QString name = {}; ///< empty: it is not known
        bool isReplaced = false;
        bool isWord = false;
        bool isCut = false; ///< a comparison of bytes has left one of it
        bool operator==(const Result &) const = default;
    };
    struct Results {
        Result bit = {}, data = {};
        bool operator==(const Results &) const = default;
    };
    /// Where a conditional block or a selector has opened.
    struct Opening {
        Results above;
        bool isChanged = false; ///< in one of its branches
    };
    void changeWays(Structure structure);

    Results m_last;
    QList<Opening> m_openings;
};
