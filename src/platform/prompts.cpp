#include "platform/prompts.h"

#include "platform/boxes.h"

QString listedUnder(const QString &text, QStringList names, const QString &between) {
    names.removeAll(QString());
    names.removeDuplicates();
    return names.isEmpty() ? QString() : text + u":\n"_s + names.join(between);
}

void Prompts::notice(QStringList texts) {
    texts.removeAll(QString());
    texts.removeDuplicates();
    if (!texts.isEmpty())
        message({.text = texts.join(u"\n\n"), .icon = Icon::Exclamation});
}

int Prompts::pick(const QStringList &items, const QString &caption, int proposal) {
    return pickFrom({.items = items, .caption = caption, .proposal = proposal});
}

bool Prompts::menu(const QList<Item> &items) {
    const Item *chosen = chooseItem(items);
    if (chosen && chosen->action)
        chosen->action();
    return chosen;
}
