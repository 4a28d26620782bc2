#pragma once

#include "platform/text.h"

#include <QList>
#include <QStringList>

/// A line of a source, and where it stands.
struct PlacedLine {
    QString text;
    QString place; ///< "moves.txt:12"
};
using PlacedLines = QList<PlacedLine>;

/// What is wrong with a library, each fault as "moves.txt:12: reason".
class Faults {
public:
    void add(const QString &place, const QString &reason) {
        m_faults.append(place + u": "_s + reason);
    }
    const QStringList &all() const { return m_faults; }

private:
    QStringList m_faults;
};

/// The lines of a source. It is UTF-8 with whatever line ends the version control gives it; every
/// character must have a place in code page 1252.
PlacedLines readSource(const QString &path, Faults &faults);
