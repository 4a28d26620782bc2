#include "platform/item_lists.h"

#include "platform/prompts.h"
#include "platform/text.h"

QStringList Loadlist(const QString &text, QChar separator) {
    constexpr int mostItems = 256;
    QStringList items;
    for (const QString &item : trim(text).split(separator)) {
        if (item.isEmpty() || items.size() == mostItems)
            break;
        items.append(item);
    }
    return items;
}

QString Getitemobj(Prompts &prompts, const QStringList &items, const QString &caption,
                   const QString &fallback) {
    return items.value(prompts.pick(items, caption), fallback);
}
