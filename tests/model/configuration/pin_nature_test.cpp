#include "model/configuration/pin_nature.h"
#include "platform/text.h"
#include "support/printers.h"

#include <gtest/gtest.h>

namespace {

TEST(Ajustanatura, FollowsTheNamesOfThePin) {
    const struct {
        int name;
        QString text, before, after;
    } cases[] = {
        {1, u"X"_s, u""_s, u"0 ENTRA"_s},
        {3, u"X"_s, u"4 SALIDA"_s, u"2 ENT/SAL"_s},
        {1, u"X"_s, u"1 ENTRA PULL"_s, u"1 ENTRA PULL"_s},
        {2, u""_s, u"0 ENTRA"_s, u""_s},
        {2, u""_s, u"1 ENTRA PULL"_s, u"1 ENTRA PULL"_s},
        {1, u""_s, u"3 E / S PULL"_s, u"4 SALIDA"_s},
        {4, u"X"_s, u""_s, u"4 SALIDA"_s},
        {4, u"X"_s, u"0 ENTRA"_s, u"2 ENT/SAL"_s},
        {4, u"X"_s, u"1 ENTRA PULL"_s, u"3 E / S PULL"_s},
        {4, u""_s, u"4 SALIDA"_s, u""_s},
        {4, u""_s, u"3 E / S PULL"_s, u"1 ENTRA PULL"_s},
        {5, u""_s, u"4 SALIDA"_s, u"4 SALIDA"_s},
    };
    for (const auto &c : cases)
        EXPECT_EQ(Ajustanatura(c.name, c.text, c.before), c.after) << c.name << ' ' << c.before;
}

TEST(Ajustanatura, APinStaysAnInputAsLongAsItHasAnInputName) {
    GridPage page{.key = u"E6"_s, .cells = QList<QStringList>(37, QStringList(7))};
    page.set(5, 2, u"SUBE"_s);
    page.set(5, 5, u"VAL"_s);
    EXPECT_EQ(Ajustanatura(1, u""_s, u"0 ENTRA"_s, &page, 5), u"0 ENTRA");
    EXPECT_EQ(page.text(5, 5), u"VAL");
    EXPECT_EQ(Ajustanatura(2, u""_s, u"0 ENTRA"_s, &page, 5), u"");
    EXPECT_EQ(page.text(5, 5), u"");
}

} // namespace
