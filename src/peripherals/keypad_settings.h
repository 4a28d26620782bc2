#pragma once

#include "model/configuration/sistema61.h"
#include "peripherals/display_settings.h"

#include <array>

enum class Tipoteclado {
    None,
    Matrix,
    SerialShift,
    EskUlt,
    DecodedRoutine,
    CodedRoutine,
    EskSpi,
    EskOnewire
};

/// The display that a keypad is part of; `None` for one that stands alone.
Tipodisplay panelOf(Tipoteclado type);

/// The names of the bytes that hold a bit for each key, eight keys in each.
using KeyRegisters = std::array<QString, 4>;

struct KeypadSettings {
    enum Code { OfState, OnPress, OnRelease };

    int group = 0;
    Tipoteclado type = Tipoteclado::None;
    int rows = 4; ///< of four keys

    std::array<KeyRegisters, 3> registers = {}; ///< states, presses, releases
    std::array<QString, 3> codeRegisters = {};  ///< by their codes
    Code code = OfState;                        ///< whose register is shown

    QString scanPort = {}, scanBits = {}, returnPort = {}, returnBits = {}; ///< of a matrix
    QString everyScanBit = {}; ///< with those of rows that it has no longer
    QString selectPin = {}, clockPin = {}, dataPin = {}, returnPin = {}; ///< see pinText()
    QString routine = {};
    bool pullsUp = false, negatesScan = false, negatesReturn = false;
    int delay = 0, idleTurns = 0;

    QString codes = {}, clearCode = {}, firstKeyFlag = {}, texts = {};

    int registersInUse() const { return (rows + 1) / 2; }
    QString &codeRegister() { return codeRegisters[code]; }
};

/// A keypad that no scan group serves is of no type.
KeypadSettings readKeypad(const Sistema61 &sistema);
/// Of no type, it only leaves its scan group. Pins that are missing get the usual ones.
void writeKeypad(Sistema61 &sistema, const KeypadSettings &keypad);

/// Goes on to another code: the register gets that one, unless the keypad has several.
void chooseKeyCode(KeypadSettings &keypad, KeypadSettings::Code code);
/// Gives the keypad so many rows: those that it has, or had, stay where they are.
void resizeKeypad(KeypadSettings &keypad, int rows);
/// The same by the pins that its rows are on.
void scanKeypadBy(KeypadSettings &keypad, const QString &scanBits);
/// One that was stored, and read again, has only the pins of its type and its rows. The others come
/// back with them.
void recallPins(KeypadSettings &keypad, const KeypadSettings &typed);

/// Those that name a variable or a vector which exists.
std::array<KeyRegisters, 3> readKeyRegisters(const Sistema61 &sistema);
/// Gives one of the first `inUse` registers a name, or none; those behind it take the variables or
/// vectors that follow.
void chooseKeyRegister(const Sistema61 &sistema, KeyRegisters &registers, int inUse, int number,
                       const QString &name);
