#include "target/programmer/chip_notes.h"

#include "target/programmer/bytes.h"
#include "target/programmer/image.h"

QByteArray statePageOf(int fingerprint, int key, const DataPlace &data) {
    constexpr int complete = 0x5AC3, erased = 0xFFFF, starts = 3;
    constexpr int flash = 0x8000; // an address without this bit is none of it
    static_assert(starts * DataPlace::MostBackups <= Image::pageLength);
    const int place = data.end + data.start + starts * data.backup;
    return (wordBytes(fingerprint == Image::noFingerprint ? erased : complete)
            + wordBytes(fingerprint) + wordBytes(key)
            + wordBytes(data.hasOwner ? place - flash : place))
        .leftJustified(Image::pageLength, Image::blank);
}

std::optional<DataPlace> notedPlace(int sumOfStatePage, const Identity &chip) {
    const bool duringBurn = chip.fingerprint == Image::noFingerprint;
    const int backups = duringBurn ? DataPlace::FirstBackup : DataPlace::MostBackups;
    for (int end = chip.firstPage; end <= chip.statePage; end += Image::pageLength)
        for (const auto start : {DataPlace::Unknown, DataPlace::First, DataPlace::Later})
            for (int backup = 0; backup < backups; ++backup)
                for (const bool hasOwner : {false, true})
                    if (const DataPlace place{start, end, backup, hasOwner};
                        sumOfStatePage == crc16(statePageOf(chip.fingerprint, chip.key, place)))
                        return place;
    return {};
}

QByteArray ownersMark(int key, int backup) {
    return statePageOf(Image::noFingerprint, key, {.backup = backup});
}

std::optional<int> markedBackup(int sumOfMark, int key) {
    for (int backup = DataPlace::UnknownBackup; backup < DataPlace::MostBackups; ++backup)
        if (sumOfMark == crc16(ownersMark(key, backup)))
            return backup;
    return {};
}
