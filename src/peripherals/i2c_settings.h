#pragma once

#include <QString>

class Sistema61;

/// The I2C bus that the firmware drives on two port pins.
struct I2cSettings {
    /// 0: off; then short and extended RAM, each with the simple and the extended bus.
    int mode = 0;
    QString dataPin = {}, clockPin = {}; ///< "A2"
    QString readFlag = {}, writeFlag = {};
    QString controlRegister = {}, ramPointer = {}, devicePointer = {}; ///< their names
};

I2cSettings readI2cBus(const Sistema61 &sistema);
/// A bus that is switched off keeps its data pin and the names of its registers.
void writeI2cBus(Sistema61 &sistema, const I2cSettings &bus);
