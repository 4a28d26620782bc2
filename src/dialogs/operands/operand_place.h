#pragma once

#include "model/program/operand_chooser.h"

class Sistema61;

using Tipoasigna = OperandChooser::Kind;

/// The operand that a name is chosen for.
struct OperandPlace {
    Tipoasigna kind = Tipoasigna::Bytes;
    QString instruction = {}; ///< of its block
    int device = 0;           ///< as Buscadevice() answers it
    int operand = 0;          ///< 0 to 5
    int column = 0;           ///< of the sheet: inputs stand left of the block, outputs right
    bool mayBeIndexed = false;
    int row = 0; ///< of its block in the program

    /// It is an address in a memory outside the chip.
    bool isExternalAddress() const;
};

enum class Addressing {
    Indexed, ///< ",X"
    Extended ///< vectors, flash and tables, beyond the direct page
};
/// Whether the block's device can reach its operand in this way.
bool Habilitaasignacion(const Sistema61 &sistema, const OperandPlace &place, Addressing addressing);
