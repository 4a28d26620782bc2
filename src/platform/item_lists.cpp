#include "platform/item_lists.h"

#include "platform/prompts.h"

#include <algorithm>

QString Getitemobj(Prompts &prompts, const QStringList &items, const QString &caption,
                   const QString &fallback) {
    const int proposal = std::max(0, int(items.indexOf(fallback)));
    return items.value(prompts.pick(items, caption, proposal), fallback);
}
