#include "platform/item_lists.h"

#include "platform/prompts.h"

QString Getitemobj(Prompts &prompts, const QStringList &items, const QString &caption,
                   const QString &fallback) {
    return items.value(prompts.pick(items, caption), fallback);
}
