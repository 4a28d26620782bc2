#pragma once

#include "model/configuration/sistema61.h"

/// The service that writes the flash while the program runs.
struct FlashSettings {
    int group = 0;
    int mode = 0; ///< position in `flashModeNames`; that of a service without a group is 0
    QString erasedFlag = {}, writtenFlag = {};
    int eraseCycles = 0, writeCycles = 0;
    bool reserves = false; ///< room for the arrays, before the program
    QString reservedLength = {};
};

FlashSettings readFlashSettings(const Sistema61 &sistema);
/// In mode 0, it only leaves its scan group.
void writeFlashSettings(Sistema61 &sistema, const FlashSettings &flash);
