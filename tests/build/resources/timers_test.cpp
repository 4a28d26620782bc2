#include "build/resources/timers.h"
#include "support/settings.h"

namespace {

TEST(Timers, ThreeSettingsMakeTheModeOfAChannel) {
    constexpr Cell edge{timer::captureEdge1, row::timers + 1};
    constexpr Cell action{edge.cell + 1, edge.row}, use{edge.cell + 2, edge.row};
    constexpr Cell mode{timer::mode1, edge.row};
    const struct {
        QString use, edge, action, mode;
        Settings filled;
    } cases[] = {{u"1"_s, u"3"_s, u"2"_s, u"3"_s, {}},
                 {u"1"_s, u""_s, u"2"_s, u"1"_s, {{edge, u"1"_s}}},
                 {u"2"_s, u"1"_s, u"3"_s, u"3"_s, {}},
                 {u"2"_s, u"1"_s, u""_s, u"0"_s, {{action, u"0"_s}}},
                 {u"1.5"_s, u"1"_s, u"3"_s, u"0"_s, {}},
                 {u""_s, u""_s, u""_s, u"0"_s, {{edge, u""_s}, {action, u""_s}}}};
    for (const auto &c : cases) {
        Sistema61 sistema = configured({{use, c.use}, {edge, c.edge}, {action, c.action}});
        Modotimer(sistema, edge, timer::mode1);
        EXPECT_EQ(sistema[mode], c.mode) << c.use;
        expectSettings(sistema, c.filled);
    }
}

TEST(LongVariables, AreCountedUpToTheEndOfEachList) {
    Sistema61 sistema = configured({{{0, row::ramVariables}, u"4: A"_s},
                                    {{1, row::ramVariables}, u"B"_s},
                                    {{2, row::ramVariables}, u"2: C"_s},
                                    {{4, row::ramVariables}, u"16: behind a gap"_s},
                                    {{0, row::ramVariables + 1}, u"8: D"_s}});
    EXPECT_EQ(Cuentalongvariables(sistema), 14);
}

TEST(LongVariables, WithoutVariablesAndFlagsTheFlagRowsAreEmptied) {
    constexpr Cell flag{5, row::flags + 2}, property{33, row::flags + 2};
    for (const QString &firstFlag : {u"BANDERAS"_s, u""_s}) {
        Sistema61 sistema =
            configured({{{0, row::flags}, firstFlag}, {flag, u"FLAG"_s}, {property, u"stays"_s}});
        EXPECT_EQ(Cuentalongvariables(sistema), 0);
        expectSettings(sistema,
                       {{flag, firstFlag.isEmpty() ? u""_s : u"FLAG"_s}, {property, u"stays"_s}});
    }
}

} // namespace
