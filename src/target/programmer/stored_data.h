#pragma once

#include "model/configuration/sistema61.h"
#include "target/programmer/bootloader_session.h"

/// What is to be burned, as it was when the user asked for it: he may go on working.
struct BurnJob {
    BurnJob(const LinkContext &context, const Image &program, BurnPages wanted);

    const Sistema61 sistema;
    const Image image;
    const BurnPages pages;
    const int key;
    const QList<FlashArray> arrays;
    const DataPlace data;
    const QList<int> backup; ///< the pages that the program takes for its own
    const int dataEnd;       ///< the address behind what is reserved, and behind the arrays
};

/// What a burn leaves of the data that the machine has stored in its flash.
struct StoredData {
    DataPlace place;
    QList<int> pages; ///< the arrays that stay as they are
    Image image;      ///< what is burned around them, with what the chip was given of them last
    /// `Progr` is what the chip was given last: what has not changed since need not be sent.
    bool knowsLastBurn = false;
    QStringList remarks; ///< for the user

    bool hasBackup() const { return place.backup != DataPlace::NoBackup; }
};

/// Finds the data of this project in the chip, and asks before any are lost or another's are used.
/// docs/programmer.md tells which question comes when.
StoredData findStoredData(Grabacion61 &link, BootloaderSession &session, const BurnJob &job);
