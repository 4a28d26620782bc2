#include "files/section.h"
#include "platform/text.h"
#include "support/printers.h"

#include <gtest/gtest.h>

namespace {

TEST(Section, RunsFromItsTitleToTheEndMarker) {
    const QString text = u"x [B] y\r\n[A]\r\na1\r\n a[2]\r\n[B]\r\nb\r\n[LAST]\r\nz\r\n"_s;
    const struct {
        QString title, whole, withoutTitle;
    } cases[] = {
        {u"[A]"_s, u"[A]\r\na1\r\n a[2]"_s, u"a1\r\n a[2]"_s},
        {u"[B]"_s, u"[B] y"_s, u"[B] y"_s}, // the first place, within a line too
        {u"[LAST]"_s, u"[LAST]\r\nz\r\n"_s, u"z\r\n"_s},
        {u"[a]"_s, u""_s, u""_s},
        {u""_s, u"x [B] y"_s, u"x [B] y"_s},
    };
    for (const auto &[title, whole, withoutTitle] : cases) {
        EXPECT_EQ(sectionOf(text, title), whole);
        EXPECT_EQ(sectionOf(text, title, TitleLine::Dropped), withoutTitle);
    }
    EXPECT_EQ(sectionOf(text, u"[A]", TitleLine::Kept, u"2"), u"[A]\r\na1\r\n a[");
    EXPECT_EQ(sectionOf(text, u"[A]", TitleLine::Kept, u""), u"");
    EXPECT_EQ(sectionOf(u"[A]\r\n", u"[A]", TitleLine::Dropped), u"");
}

} // namespace
