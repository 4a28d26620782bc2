#pragma once

#include "build/resources/build_context.h"

#include <QSet>

/// The control registers of the chip's modules that the program itself works on: then no service
/// may take them for its own.
class RegistersSetUp {
public:
    explicit RegistersSetUp(const BuildContext &context);

    /// By the whole register, "T1SC0_", by one bit of it, or in assembly.
    bool contains(const QString &control, QChar bit = {}) const;

private:
    bool isInAssembly(const QString &control) const;

    QString m_registers;     ///< where the chip's library declares them
    QString m_assembly;      ///< the user's
    QSet<QString> m_written; ///< operands as the assembler takes them
};
