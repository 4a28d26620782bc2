#pragma once

#include "model/configuration/cells.h"

// The flags of the user's variables: the name of each byte, and behind it those of its bits.

inline constexpr int flagByteCount = 32, flagsInByte = 8;

constexpr Cell flagByteCell(int index) {
    constexpr int perRow = 4, inFirstRows = 16;
    const int firstRow = index < inFirstRows ? row::flags : row::moreFlags;
    return {index % perRow * (1 + flagsInByte), firstRow + index % inFirstRows / perRow};
}

constexpr Cell flagCell(int byte, int bit) {
    return {flagByteCell(byte).cell + 1 + bit, flagByteCell(byte).row};
}
