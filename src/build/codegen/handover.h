#pragma once

#include "build/codegen/block.h"

#include <QSet>

// A block finds "[[ DATO ]]", "[[ BIT ]]" and the registers as earlier blocks have left them. Those
// may have been passed over, or others may have used the place since.

class SegmentCode;

/// What is there, on all ways of the program or on any: a set of bits for
/// - the registers that hold a value of the user's,
/// - the last results: the boolean, and the data in each of their places,
/// - the registers, conditions and cells that are given: he has left a value there on purpose, and
///   no block has read it since,
/// - the conditions and cells that are awaited: a functional module has an input there, and no
///   block has read it yet,
/// - the registers that are loaded: he has ever left one there, whoever has read it since,
/// - the cells that are unspoilt: no call has used them since a block left something there.
using Values = quint64;
inline constexpr Values lastBit = 1 << 3, firstDataPlace = lastBit << 1,
                        lastData = 0b111111 * firstDataPlace; ///< in any of its places

/// What a block takes from those before it and does to what they have left.
struct Handover {
    Values needed = 0, made = 0, lost = 0;
    Registers conditions = 0;      ///< and cells that it reads by their names
    Registers leftByUsersCode = 0; ///< it may leave anything there
};

/// `changed` is what the code of the block changes.
Handover handoverOf(const Block &block, Registers changed);

/// The block may leave another last boolean, since what it calls does.
void loseBit(Handover &handover);
/// The same for the cells among these registers.
void loseCells(Handover &handover, Registers registers);
/// What the block calls does nothing with these registers: whatever is there stays, unless its
/// operands need them.
void passOver(Handover &handover, Registers registers);
Registers cellsLostBy(const Handover &handover);
/// Where a segment may have left something on purpose when it ends, besides what these of its
/// blocks call.
Registers leftBehind(const SegmentCode &code, const QSet<int> &calls);

/// What a segment finds when it begins: the registers, and in these places a result, or none. Those
/// of its inputs are as if it had loaded them.
Values valuesAtStart(QChar bit, QChar data, Registers inputs);

/// The first block that may not find what it needs, or that takes the result of a functional module
/// out of the register in which its caller will look for it.
std::optional<CompileFailure> checkHandovers(const SegmentCode &code, Values atStart,
                                             Registers result);
