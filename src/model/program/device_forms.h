#pragma once

class Componentes62;

// Many devices of the catalogue come in several forms, which the keys 1 to 4 step through. A form
// lasts until the catalogue is loaded again; blocks that are placed keep theirs.

inline constexpr int formKeys = 4;

bool hasForms(int device);
/// Each key does something else to it: it changes the kind of one operand.
bool hasFormsByOperand(int device);
/// `key` is 1 to 4. A device in a form that is not known stays as it is.
void switchForm(Componentes62 &componentes, int device, int key);

enum class Enabler { None, Off, On };
/// A device may take one more bit that lets it work.
Enabler enablerOf(const Componentes62 &componentes, int device);
void switchEnabler(Componentes62 &componentes, int device);
