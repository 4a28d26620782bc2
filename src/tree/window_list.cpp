#include "tree/window_list.h"

#include "tree/keys.h"

void WindowList::visit(const Nodosarbol &tree, const Nodoarbol &sheet) {
    QString path = u'\\' + sheet.caption;
    for (Nodoarbol group = tree.Consultanodo(sheet.Relativo);
         group.exists() && group.Llave != treeKey::root; group = tree.Consultanodo(group.Relativo))
        path.prepend(u'\\' + left(group.Texto(), 1) + lower(mid(group.Texto(), 2)));
    m_entries.removeIf([&](const Entry &entry) { return entry.caption == sheet.caption; });
    m_entries.prepend({sheet.Llave, sheet.caption, path});
}

QStringList WindowList::paths() const {
    QStringList paths;
    for (const Entry &entry : m_entries)
        paths.append(entry.path);
    return paths;
}
