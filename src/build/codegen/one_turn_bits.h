#pragma once

#include "build/resources/build_context.h"

#include <QHash>

/// The booleans that are on for one turn: the edge of an input or a key, a clock's tick, the begin
/// of a state, and what blocks make of such.
class OneTurnBits {
public:
    explicit OneTurnBits(const BuildContext &context);

    bool has(const QString &name, int depth = 0) const;
    /// The block gives its result for one turn.
    bool areMadeBy(int row, int depth = 0) const;
    /// The rows of the blocks that write the boolean.
    QList<int> writersOf(const QString &name) const { return m_writers.value(name); }

private:
    const BuildContext &m_context;
    QStringList m_given;                  ///< by the system and by keys
    QHash<QString, QList<int>> m_writers; ///< see writersOf()
};
