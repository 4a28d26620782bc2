#include "platform/item_lists.h"
#include "support/printers.h"
#include "support/scripted_prompts.h"

#include <gmock/gmock.h>

TEST(ItemLists, AnswerTheFallbackWithoutAPick) {
    const QStringList items{u"a"_s, u"b"_s};
    ScriptedPrompts prompts;
    prompts.reply(1).cancel();
    EXPECT_EQ(Getitemobj(prompts, items, {}, u"0"_s), u"b"_s);
    EXPECT_EQ(Getitemobj(prompts, items, {}, u"0"_s), u"0"_s);
}
