#include "dialogs/hmi/formatovisualizacion.h"
#include "platform/text.h"
#include "support/printers.h"

#include <gtest/gtest.h>

namespace {

/// What a sign does: the keys < > (arrows), { } (with Ctrl), ← (Backspace), × (Delete) and blank;
/// the buttons ¹ to ⁴ and ⁰ of the kinds, and | that ends a group. Any other is typed.
void work(Formatovisualizacion &editor, QChar sign) {
    static const QHash<QChar, CellKey> keys = {{u'<', {Qt::Key_Left}},
                                               {u'>', {Qt::Key_Right}},
                                               {u'{', {Qt::Key_Left, true}},
                                               {u'}', {Qt::Key_Right, true}},
                                               {u'←', {Qt::Key_Backspace}},
                                               {u'×', {Qt::Key_Delete}},
                                               {u' ', {Qt::Key_Space, false, u" "_s}}};
    if (const qsizetype kind = u"⁰¹²³⁴"_s.indexOf(sign); kind >= 0)
        editor.setKind(Formatovisualizacion::Kind(kind));
    else if (sign == u'|')
        editor.endGroup();
    else
        editor.takeKey(keys.value(sign, {.text = sign}));
}

TEST(FormatEditor, KeysAndButtonsComposeTheText) {
    const struct {
        QString before;
        int cell;
        QString signs, after;
        int cellAfter;
        bool sevenSegments = false;
    } cases[] = {
        {u"ABCDEFGH"_s, 3, u"X"_s, u"ABCXDEFG"_s, 4},
        {u"ABCDEF"_s, 3, u"←"_s, u"ABDEF   "_s, 2},
        {u"ABCDEF"_s, 3, u"×"_s, u"ABCEF   "_s, 3},
        {u"ABCDEF"_s, 3, u"}}{"_s, u"ABC DEF "_s, 4},
        {u"ABCDEFGH"_s, 0, u"←<{"_s, u"ABCDEFGH"_s, 0},
        {u"ABCDEFGH"_s, 7, u">}XY"_s, u"ABCDEFGY"_s, 7},
        {u"ABCDEFGH"_s, 7, u" "_s, u"ABCDEFG "_s, 7},
        {u"."_s, 0, u"A"_s, u"A       "_s, 1},
        {u""_s, 0, u"T(C)(¹)"_s, u"TC(#)     "_s, 3},
        {u""_s, 0, u"T=¹²³<X"_s, u"T=(#0@)   "_s, 4},
        {u"(00)"_s, 1, u"⁴"_s, u"(0.)      "_s, 1},
        {u"(0.0)"_s, 0, u">>"_s, u"(0 0)     "_s, 2},
        {u""_s, 1, u"²²²²²"_s, u" (0000)(0)  "_s, 6},
        {u""_s, 0, u"²²⁴⁴⁴>²²³"_s, u"(00:00)(@)  "_s, 6},
        {u"(0000)"_s, 1, u"|"_s, u"(00)(00)    "_s, 1},
        {u""_s, 0, u"²²|²²"_s, u"(00)(00)    "_s, 4},
        {u"(0)(0000)"_s, 0, u">"_s, u"(0)(0000)   "_s, 1},
        {u"(0000)"_s, 1, u"⁰"_s, u"(0) (00)    "_s, 1},
        {u"(00h00)"_s, 7, u""_s, u"(00h00)   "_s, 7},
        {u"(0a 0&&)"_s, 7, u""_s, u"(0a 0&&)  "_s, 7},
        {u"(00h00)"_s, 5, u"²"_s, u"(00h00)(0)  "_s, 6},
        {u"A(0000)"_s, 0, u"²"_s, u"A(0000)   "_s, 0},
        {u"(0000)"_s, 0, u" <²"_s, u"(0000)(0)   "_s, 1},
        {u"@(@@)"_s, 3, u"ak-w\t"_s, u"@(@@)A-   "_s, 5, true},
    };
    for (const auto &c : cases) {
        Formatovisualizacion editor(8, 8, c.sevenSegments);
        EXPECT_TRUE(editor.Armadigitos(c.before));
        editor.Ubicatexto(c.cell);
        for (const QChar sign : c.signs)
            work(editor, sign);
        EXPECT_EQ(editor.text(), c.after) << c.before << ' ' << c.signs;
        EXPECT_EQ(editor.cells().current, c.cellAfter) << c.before << ' ' << c.signs;
    }
}

} // namespace
