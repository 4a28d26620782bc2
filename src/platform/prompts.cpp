#include "platform/prompts.h"

bool Prompts::menu(const QList<Item> &items) {
    const Item *chosen = chooseItem(items);
    if (chosen && chosen->action)
        chosen->action();
    return chosen;
}
