#pragma once

#include "build/resources/ports.h"

#include <QStringList>

#include <functional>

// Blocks may read or write all pins of a port at once, by a name that every program has.

/// "[ENTRADA_N_A]", "[SALIDA_A]", or the port itself, "[PUERTO_A]".
struct PortByte {
    Port port;
    std::optional<int> names = {};        ///< row of the names that it is made for; none: any
    std::optional<int> readingGroup = {}; ///< row of the scan group that reads it

    /// What is written there only reaches outputs.
    bool concerns(int namesRow) const { return names != row::outputs || namesRow == row::outputs; }
};

std::optional<PortByte> findPortByte(const Sistema61 &sistema, const QString &operand);

/// The names of the pins that the byte is made of, where `isMeant` says so of their cells.
QStringList namesIn(const Sistema61 &sistema, const PortByte &byte,
                    const std::function<bool(Cell)> &isMeant);

inline constexpr QStringView changedPortBytesTitle =
    u"Estos Bytes Son Puertos Enteros, y Ahora Tienen Otros Pines. Cambie los Bloques que los "
    "Usan, o los Pines";

/// "con BOMBA, sin LUZ en B0"; empty: none.
QString changeOfPins(const QStringList &others, QStringList missing);

/// "[SALIDA_C]: con MOTOR", when the operand is a byte whose pins are others here than in the
/// program that it comes from; else nothing.
QString changeOfPortByte(const Sistema61 &sistema, const Sistema61 &origin, const QString &operand);

/// Those bytes among the operands that reach pins which have come since `before`.
QStringList widenedPortBytes(const QStringList &operands, const Sistema61 &sistema,
                             const Sistema61 &before);
