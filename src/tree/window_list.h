#pragma once

#include "tree/nodosarbol.h"

#include <QStringList>

/// The sheets that the user has gone to, the latest first, each once.
class WindowList {
public:
    void visit(const Nodosarbol &tree, const Nodoarbol &sheet);
    void remove(qsizetype place) { m_entries.removeAt(place); }

    bool empty() const { return m_entries.isEmpty(); }
    /// Each with the groups above it: "\Grupo_de_10_hertz_(lento)\034=Nivel".
    QStringList paths() const;
    QString key(qsizetype place) const { return m_entries[place].key; }

private:
    struct Entry {
        QString key, caption, path;
    };
    QList<Entry> m_entries;
};
