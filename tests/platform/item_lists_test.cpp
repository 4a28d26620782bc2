#include "platform/item_lists.h"
#include "support/printers.h"
#include "support/scripted_prompts.h"

#include <gmock/gmock.h>

TEST(ItemLists, EndAtAGapAndAnswerTheFallbackWithoutAPick) {
    const QStringList items = Loadlist(u" a,b,,c"_s);
    EXPECT_THAT(items, testing::ElementsAre(u"a"_s, u"b"_s));
    EXPECT_EQ(Loadlist(u"x\n"_s.repeated(300), u'\n').size(), 256);

    ScriptedPrompts prompts;
    prompts.reply(1).cancel();
    EXPECT_EQ(Getitemobj(prompts, items, {}, u"0"_s), u"b"_s);
    EXPECT_EQ(Getitemobj(prompts, items, {}, u"0"_s), u"0"_s);
}
