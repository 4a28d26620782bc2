#pragma once

#include "build/resources/build_context.h"

#include <QHash>
#include <QString>

#include <optional>

/// The procedures of a chip library that are placed only where the template asks for them, each
/// from a line with "=[NAME]" to a closing line of asterisks.
class StoredProcedures {
public:
    StoredProcedures() = default;
    explicit StoredProcedures(const QString &text);

    std::optional<QString> find(const QString &name) const;

private:
    QString m_text;
    QHash<QString, qsizetype> m_titles; ///< the end of each title
};

/// What stands behind the title line of an editable device, which is called by its name or by that
/// line. Nothing: the program has no such device.
std::optional<QString> deviceLines(const Programa61 &programa, const QString &name);

/// The text that a line such as ";INCLUDE CODE_FILE=name" is replaced by.
struct Inclusion {
    /// The user's routines and his devices are his own assembly. A device that a block calls ends
    /// at the first empty line behind its code.
    enum class Kind { Template, Routines, Device, CalledDevice };
    QString text; ///< empty: there is none to be had
    Kind kind;
};
/// Nothing: the line asks for no text.
std::optional<Inclusion> includedText(BuildContext &context, const StoredProcedures &procedures,
                                      const QString &line);
