#pragma once

#include "model/configuration/sistema61.h"
#include "platform/text.h"

// What display and keypad share when they say where they are connected.

/// "PORTB3_B3" for "B3": as the list of the pins has it. Empty for no pin.
QString pinText(const QString &pin);
/// The pin that a text ends with, a port's letter and a digit; empty when it ends otherwise.
QString pinOfText(const QString &text);

/// A cell of logic holds "0" for lines that are negated, and "1" for plain ones.
bool isNegatedLogic(const QString &text);
QString logicText(bool negated);

/// Leaves a device's mark in one scan group, or in none.
void markOnlyGroup(Sistema61 &sistema, int resource, int group, const QString &mark);
