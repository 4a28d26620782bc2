#pragma once

#include "build/resources/alias_table.h"
#include "model/configuration/sistema61.h"

// Names of pins, ports and peripherals. A peripheral that no task uses gives none, and neither does
// an empty cell.

void addKeyboardNames(const Sistema61 &sistema, AliasTable &aliases);
void addSerialNames(const Sistema61 &sistema, AliasTable &aliases);
void addSynchronousNames(const Sistema61 &sistema, AliasTable &aliases);
void addI2cNames(const Sistema61 &sistema, AliasTable &aliases);
void addSecondSerialNames(const Sistema61 &sistema, AliasTable &aliases);
void addClockNames(const Sistema61 &sistema, AliasTable &aliases);
void addPulseNames(const Sistema61 &sistema, AliasTable &aliases);
void addTimerNames(const Sistema61 &sistema, AliasTable &aliases);

/// The flags of the I2C port in software, which have names of their own by then.
void addSoftwareI2cNames(const Sistema61 &sistema, AliasTable &aliases);

/// What the chip library declares: ";DEFINE <[0053]", TAB, "SPDR_:" gives the name in cell 0 of
/// row 53 this real operand, without the "]" as it stands there.
void addLibraryNames(const Sistema61 &sistema, AliasTable &aliases, const QString &lines);

/// Registers of whole ports.
void addPortNames(const Sistema61 &sistema, AliasTable &aliases);
/// What the fast tasks read of the first four ports.
void addInputRegisterNames(const Sistema61 &sistema, AliasTable &aliases);
/// A pin without the letter of a scan group is the one that the fast tasks see.
void addPinNames(const Sistema61 &sistema, AliasTable &aliases);
