#pragma once

#include <QString>

class OperandChooser;
class Programa61;
class Prompts;
class Sistema61;
struct Ubicacion61;

/// Lets the user choose a value for the operand that was clicked, and stores it as the operand's
/// kind asks for. True: the program changed, and its state before belongs into the undo ring.
bool Asigna(Programa61 &programa, const Sistema61 &sistema, const Ubicacion61 &ubicacion,
            OperandChooser &chooser, Prompts &prompts);

/// Some operands cannot work with the bit or the byte that the processor holds.
bool takesValue(const Programa61 &programa, int row, int operand, const QString &text);

/// Number of variables in the direct RAM.
int Cuentadatos(const Sistema61 &sistema);
