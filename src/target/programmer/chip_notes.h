#pragma once

#include "target/programmer/loader.h"

/// What a burn notes in the chip for the next one. No byte of that can be read, only the sum of a
/// page. So each note has few possible contents, and its sum tells which one it is.

/// Where a program has its arrays and its backup. The arrays begin the flash, unless a display
/// would take that for RAM. The place of no arrays at all is First. Only earlier versions have left
/// something unknown.
struct DataPlace {
    enum Start { Unknown, First, Later } start = Unknown;
    int end = 0; ///< the address behind the arrays

    /// Tells one place of a backup from another. There is room for a small number only.
    enum Backup { UnknownBackup, NoBackup, FirstBackup, MostBackups = 39 };
    int backup = UnknownBackup;

    /// During a burn: the owner's mark tells whose data these are, and of which backup.
    bool hasOwner = false;
};

/// What the state page holds. Without a complete program it tells only where the data lie that the
/// last one has left.
QByteArray statePageOf(int fingerprint, int key, const DataPlace &data);
inline constexpr int noKey = 0xFFFF;
/// What the state page of this chip tells, by its sum. Nothing: no burn has written that.
std::optional<DataPlace> notedPlace(int sumOfStatePage, const Identity &chip);

/// The owner's mark: it stands in the place of the jump table until all else is burned, and tells
/// whose data stay, and which backup. In the state page that would hide where the arrays lie.
QByteArray ownersMark(int key, int backup);
/// The backup that the mark of this project tells, by the sum of its page. Nothing: no such mark.
std::optional<int> markedBackup(int sumOfMark, int key);
