#pragma once

#include "model/program/operand_chooser.h"

class Prompts;
class Sistema61;

// The uses of the converter, "Ajuste de Valores". Each answers nothing when it is cancelled.

/// A number from 0 to `maximum`, and a clock when the present value has one.
std::optional<OperandChooser::Value> adjustValue(Prompts &prompts, const Sistema61 &sistema,
                                                 int maximum, const OperandChooser::Value &present);

/// What a cell of the configuration holds.
enum class CellValue {
    Byte,           ///< "250"
    Word,           ///< "4660"
    Time,           ///< "250....[1/10 SEG.] / 2"
    Character,      ///< "65 {ASCII}", from 8 to 127
    CharacterCode,  ///< the same, of any byte
    ExternalAddress ///< "(1234):"
};
/// The new text of a cell that holds `text`.
std::optional<QString> adjustCell(Prompts &prompts, const Sistema61 &sistema, CellValue kind,
                                  const QString &text);
