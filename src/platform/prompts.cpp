#include "platform/prompts.h"

#include "platform/boxes.h"

int Prompts::pick(const QStringList &items, const QString &caption, int proposal) {
    return pickFrom({.items = items, .caption = caption, .proposal = proposal});
}

bool Prompts::menu(const QList<Item> &items) {
    const Item *chosen = chooseItem(items);
    if (chosen && chosen->action)
        chosen->action();
    return chosen;
}
