#pragma once

#include <QString>

class Prompts;
class Sistema61;

/// Asks what the display shows for each key, and answers the array of codes that follows. The chip
/// has to run with the plain array for that; another one is answered as it is.
QString calibratedKeyCodes(Prompts &prompts, const QString &codes, int keys);

/// Declares the usual variables of a keypad, `count` for the states and, if the user wants them,
/// for each kind of edge. It ends at the first that cannot be declared.
void declareKeyRegisters(Sistema61 &sistema, Prompts &prompts, int count);
