#pragma once

#include <QString>

#include <optional>

class Nodosarbol;
class Programa61;
class Sistema61;
struct Ubicacion61;

/// Where the thing is defined that an operand names.
struct Destination {
    QString key;
    QString text = {}; ///< to be found there, when that is a document
};

/// Of the operand under the cursor: a state, routine, functional module, assembler routine or
/// editable device, or the sequence of a state selector.
std::optional<Destination> destinationOfOperand(const Nodosarbol &tree, const Sistema61 &sistema,
                                                const Programa61 &programa,
                                                const Ubicacion61 &cursor);
