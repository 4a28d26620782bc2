#pragma once

#include <QStringList>
#include <QStringView>

#include <optional>

/// A line of assembly in its parts; views into the text it was read from.
struct AssemblyLine {
    QStringView text;  ///< all of it
    QStringView label; ///< with its colon
    QStringView mnemonic;
    QStringView operand;
    QStringView comment; ///< from its ";" on

    static AssemblyLine parse(QStringView text);
    QString withOperand(const QString &other) const; ///< the line as it is but for its operand

    /// Bytes that the instruction takes when its operand lies in the direct page; 0 for a line
    /// without one, -1 when the line is no instruction.
    int size() const;

    /// Bytes that the instruction puts on the stack for others to take; negative when it takes
    /// them.
    int bytesPushed() const;

    /// "* + 4": how many bytes a jump without a label leads on from the start of the line.
    std::optional<int> relativeTarget() const;
};

/// What the user's assembly does: its lines without remarks, but with the directives among them.
QStringList workingLines(QStringView assembly);
