#pragma once

#include "build/codegen/effects.h"
#include "build/codegen/result_places.h"

#include <QChar>
#include <QString>

#include <optional>

/// Linked conditions become one block, and so do the items of a selector. Its texts are gathered in
/// this row of the program, which no sheet shows.
inline constexpr int gatheredRow = 0;

/// The block that is being turned into code.
struct Block {
    int row = 0;    ///< where its texts stand in the program, perhaps gathered
    int number = 0; ///< the row where it stands on its sheet, which names its labels
    int segment = 0;
    int level = 0, nextLevel = 0; ///< place on its line, and that of the block behind it
    bool hasEnabler = false;      ///< or could have one: it may stand behind a block that has
    ResultPlaces outputs = {};    ///< of results that are its operands; "M": where the last was

    // What its operands ask for.
    bool readsBit = false;
    QChar readsData = {};          ///< the place where it expects the last result
    Registers readsRegisters = 0;  ///< that the user has named
    Registers writesRegisters = 0; ///< likewise
    bool handsDataOn = false;      ///< its result has no other place: "[[ DATO ]]"
    bool handsBitOn = false;       ///< likewise: "[[ BIT ]]"

    // What its routine made of it.
    QString code = {};
    bool skips = false;         ///< the first branch passes over what is behind it
    bool runsUsersCode = false; ///< a routine, a functional module or an editable device
    Registers usedByCall = 0;   ///< by the operands of a functional module, not by its blocks
    bool trimmable = false;     ///< instructions whose results nothing takes may be left out
    ResultPlaces left = {};     ///< where its results are for the next block
    std::optional<QString> message = {}; ///< why it cannot be compiled
    int faultyRow = 0;                   ///< the block to show for that, when it is another one

    bool isGathered() const { return row == gatheredRow; }
    /// `changed` is what its code changes: a subroutine may write the result bit, too.
    bool leavesBit(Registers changed) const {
        return !left.bit.isNull() || (changed & reg::resultBit) != 0;
    }
    bool leavesData() const { return !left.data.isNull(); }
};

/// Why a program cannot be compiled, and the block to show; row 0 when it is no block's fault.
struct CompileFailure {
    QString text;
    int row = 0;
};
