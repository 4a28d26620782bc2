#include "files/macro_blocks.h"
#include "platform/text.h"
#include "support/printers.h"

#include <gtest/gtest.h>

namespace {

/// Lines are parted by "/" here; "<A", "A>" and "=A" stand for the lines that begin, end and use
/// the block A.
QString text(const QString &lines) {
    QStringList result;
    for (const QString &line : lines.split(u'/')) {
        if (line.startsWith(u'<'))
            result.append(u";SETMACRO:[["_s + line.sliced(1) + u"]]"_s);
        else if (line.endsWith(u'>'))
            result.append(u";ENDMACRO:[["_s + line.chopped(1) + u"]]"_s);
        else if (line.startsWith(u'='))
            result.append(u";GETMACRO:[["_s + line.sliced(1) + u"]]"_s);
        else
            result.append(line);
    }
    return result.join(u"\r\n"_s);
}

TEST(MacroBlocks, StandInThePlaceOfTheirUses) {
    const struct {
        const char *what;
        QString source, expected;
    } cases[] = {
        {"used before and after", u"1/=A/2/<A/a/b/A>/3/=A/4"_s, u"1/a/b/23/a/b/4"_s},
        {"neighbours", u"1//<A/a/A>/<B/b/B>/=B/=A/2"_s, u"1//b/a/2"_s},
        {"one uses the other", u"1/<A/a/=B/A>//<B/b/B>//=A/2"_s, u"1/a/b/2"_s},
        {"one defines the other", u"1/<A/a/<B/b/B>//A>//=A/=B/2"_s, u"1/a/b/2"_s},
        {"defined twice", u"1/<A/a/A>//<A/b/A>//=A/2"_s, u"1/a/2"_s},
        {"not defined", u"1/=A/2/=A/3"_s, u"1/2/3"_s},
        {"not defined, at the end", u"1/=A"_s, u"1/=A"_s},
        {"not ended", u"1/<A/a/=A/2"_s, u"1/<A/a/2"_s},
        {"not ended, before others", u"1/<A/a/<B/b/B>//=B/2"_s, u"1/<A/a/b/2"_s},
        {"without a line", u"1/<A/A>/=A/2"_s, u"1/<A/A>/2"_s},
        {"uses itself", u"1/<A/a/=A/A>//=A/2"_s, u"1/a/2"_s},
        {"use each other", u"1/<A/a/=B/A>//<B/b/=A/B>//=A/2"_s, u"1/a/b/2"_s},
        {"at the very start", u"/<A/a/A>/1/=A/2"_s, u"1/a/2"_s},
    };
    for (const auto &[what, source, expected] : cases)
        EXPECT_EQ(Extraebloques(text(source)), text(expected)) << what;
}

TEST(MacroBlocks, WhatFollowsTheNameOfAUseStaysBehindTheBlock) {
    const QString source = text(u"1//<A/a/A>/=A"_s) + u" ;why\r\n2"_s;
    EXPECT_EQ(Extraebloques(source), u"1\r\n\r\na ;why\r\n2"_s);
}

TEST(MacroBlocks, RefuseToFillTheMemory) {
    const auto doubling = [](int blocks) {
        QString lines = u"1"_s;
        for (int i = 0; i < blocks; ++i)
            lines += u"/<%1/=%2/=%2/%1>/"_s.arg(i).arg(i + 1);
        return text(lines + u"/<%1/a/%1>//=0"_s.arg(blocks));
    };
    EXPECT_EQ(Extraebloques(doubling(3)), text(u"1/a/a/a/a/a/a/a/a"_s));
    EXPECT_EQ(Extraebloques(doubling(60)), std::nullopt);
}

/// Takes minutes where the work grows with the square of the text.
TEST(MacroBlocks, ManyBlocksAreNoMoreWorkThanALongText) {
    QString lines = u"1"_s;
    constexpr int blocks = 50'000;
    for (int i = 0; i < blocks; ++i)
        lines += u"/<%1/=%2/%1>//<open%1"_s.arg(i).arg(i + 1);
    const std::optional<QString> result = Extraebloques(text(lines + u"/=0/2"_s));
    ASSERT_TRUE(result);
    EXPECT_EQ(result->count(u"MACRO"_s), blocks);
}

} // namespace
