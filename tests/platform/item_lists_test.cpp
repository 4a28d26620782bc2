#include "platform/item_lists.h"
#include "support/printers.h"
#include "support/scripted_prompts.h"

#include <gmock/gmock.h>

TEST(ItemLists, ProposeTheFallbackAndAnswerItWithoutAPick) {
    const QStringList items{u"a"_s, u"b"_s};
    ScriptedPrompts prompts;
    prompts.reply(1).cancel();
    EXPECT_EQ(Getitemobj(prompts, items, {}, u"0"_s), u"b"_s);
    EXPECT_EQ(prompts.lists.last().proposal, 0);
    EXPECT_EQ(Getitemobj(prompts, items, {}, u"0"_s), u"0"_s);
    prompts.cancel();
    EXPECT_EQ(Getitemobj(prompts, items, {}, u"b"_s), u"b"_s);
    EXPECT_EQ(prompts.lists.last().proposal, 1);
}
