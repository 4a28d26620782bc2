#pragma once

#include "build/resources/service_plan.h"

#include <QStringList>

/// Checks the keypad and works out what keypad.txt places. Figures:
///
///     keypadGroup               row of the scan group that has the service; 0: none, and no others
///     keypadKind                "matrix", "shift", "decoded" or "coded"
///     keyRows, keyBytes         of four keys, and of eight
///     keyRow0 to keyRow7        the bit of each row
///     keyRowMask                all of them; keyRowRest: those that rest high
///     keyReleases               1: only the active row is an output
///     keyColumn0 to keyColumn3  the number of each column's bit; -1: there is none
///     keyData, keyClock, keyLatch        see ServiceLines::output(); keyReturn: "7,PORTA_"
///     keyDelay                  passes of a delay
///     keyIdleTurns              between two scans
///     keyScans                  that have to agree
///     keyCodes                  by the keys' numbers; empty: they are the numbers
///     keyClear                  the code that clears; -1: none
///     keyLetters, keyLetterCount         six bytes for each code, ended by zero
///     keyLetterTurns            for which a letter can still change
void planKeypad(ServicePlan &plan);

/// The rows of a matrix, if they are inputs whenever they are not scanned.
QStringList releasedKeyRows(const Sistema61 &sistema);
