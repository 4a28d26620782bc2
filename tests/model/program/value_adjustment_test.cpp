#include "model/configuration/sistema61.h"
#include "model/program/value_adjustment.h"
#include "support/printers.h"
#include "support/scripted_prompts.h"

#include <gtest/gtest.h>

TEST(ValueAdjustment, ACellOpensOnItsValueAndGetsItBackInItsForm) {
    using enum CellValue;
    const struct {
        CellValue kind;
        QStringView before;
        Typed typed;
        QStringView after;
    } cases[] = {
        {Byte, u"300", {}, u"44"},
        {Word, u"-1", {}, u"65535"},
        {Word, u"$9876", {}, u"39030"},
        {Character, u"", {}, u"8 {ASCII}"},
        {CharacterCode, u"200 {ASCII}", {}, u"200 {ASCII}"},
        {ExternalAddress, u"(A0F0):", {}, u"(A0F0):"},
        {ExternalAddress, u"", {.number = 0x34}, u"(0034):"},
        {Time, u"25", {}, u"25....[DECIMA] / 2"},
        {Time, u"25....[FUE] / 5", {}, u"25....[PERIODO_TAREA] / 1"},
        {Time, u"25....[DECIMA] / 2", {.number = 9, .option = 2}, u"9....[SEGUNDO] / 3"},
        {Time, u"300....[DECIMA] / 2", {}, u"300....[DECIMA] / 2"},
    };
    Sistema61 sistema;
    sistema.set(inRows(cell::firstClock, 1), u"DECIMA"_s);
    sistema.set(inRows(cell::firstClock, 2), u"SEGUNDO"_s);
    ScriptedPrompts prompts;
    for (const auto &[kind, before, typed, after] : cases)
        EXPECT_EQ(adjustCell(prompts.reply(typed), sistema, kind, before.toString()),
                  after.toString());
    EXPECT_EQ(adjustCell(prompts.cancel(), sistema, Byte, u"1"_s), std::nullopt);
}
