#pragma once

#include "model/configuration/cells.h"

#include <QString>

class Prompts;
class Sistema61;

/// What both asynchronous serial ports can be told.
struct SerialSettings {
    enum class Mode { Off, Receives, Sends, Both, Simultaneous };
    enum class Parity { Unchosen = -1, None, Even, Odd };

    int group = 0; ///< that serves the port
    Mode mode = Mode::Off;
    QString rate = {}, rateError = {}; ///< "9600", "   0 %"
    QString restoreCycles = {}, dataBits = {}, controlPin = {};
    Parity parity = Parity::None;
    bool convertsToAscii = false, controlsFlow = false, exchanged = false;
    bool pinShared = false, pinSharable = false;
    QString receiveBuffer = {}, receiveCounter = {}, receiveFlag = {};
    QString transmitBuffer = {}, transmitCount = {};
    int xon = 0, xoff = 0, modeCharacter = 0, smallest = 0, largest = 255;
};

struct FirstSerialSettings : SerialSettings {
    bool hasFrameTables = false; ///< of the user's, which stay when the port is switched off
    bool sharesBuffer = false, hasFinalCharacter = false;
    int receiveLength = 0, transmitLength = 0, finalCharacter = 255;
    QString transmitFlag = {};
};

struct SecondSerialSettings : SerialSettings {
    QString transmitCounter = {}, modeFlag = {};
};

FirstSerialSettings readFirstSerialPort(const Sistema61 &sistema);
void writeFirstSerialPort(Sistema61 &sistema, Prompts &prompts, const FirstSerialSettings &port);

SecondSerialSettings readSecondSerialPort(const Sistema61 &sistema);
void writeSecondSerialPort(Sistema61 &sistema, Prompts &prompts, const SecondSerialSettings &port);

/// Gives the rate that was typed its error, and stores its register value.
void workOutRate(Sistema61 &sistema, Prompts &prompts, SerialSettings &port, Cell registerValue);
