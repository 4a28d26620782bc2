#include "tree/sheet_notes.h"

#include "project/documentation.h"

#include <QSet>

namespace {

QHash<int, QString> titlesOfSheets(const Nodosarbol &tree) {
    QHash<int, QString> titles;
    for (const Nodoarbol &node : tree.nodes())
        if (node.isSheet())
            titles.insert(node.segment, Obtienetitulo(node.caption));
    return titles;
}

} // namespace

void followSheetTitles(RichText &documentation, const Nodosarbol &before, const Nodosarbol &now) {
    const QHash<int, QString> old = titlesOfSheets(before), present = titlesOfSheets(now);
    const QSet<QString> oldTitles(old.cbegin(), old.cend());
    const QSet<QString> presentTitles(present.cbegin(), present.cend());
    for (const auto &[segment, title] : old.asKeyValueRange())
        if (const QString renamed = present.value(segment, title);
            !oldTitles.contains(renamed) && !presentTitles.contains(title))
            retitleSection(documentation, title, renamed);
}
