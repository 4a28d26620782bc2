#pragma once

#include "build/codegen/block.h"

class Programa61;

/// A block at the beginning of a line may take "[[ BIT ]]" or "[[ DATO ]]" from a block further up
/// that shows it as its output. What it finds is the last result, which one in between may have
/// left without showing it.
class ShownResults {
public:
    /// The blocks of a segment in turn, with what the code of each changes. False: this one gets
    /// another result than the sheet shows.
    bool follow(const Programa61 &programa, int row, const Block &block, Registers changed);

private:
    enum class Last { Unknown, Shown, Replaced };
    Last m_bit = Last::Unknown, m_data = Last::Unknown;
};
