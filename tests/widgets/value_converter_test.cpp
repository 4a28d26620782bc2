#include "platform/boxes.h"
#include "platform/text.h"
#include "support/controls.h"
#include "support/printers.h"
#include "widgets/options_form.h"
#include "widgets/value_converter.h"

#include <QAbstractButton>
#include <QAbstractSpinBox>
#include <QLineEdit>
#include <QTest>

#include <gtest/gtest.h>

namespace {

QString shownForms(ValueConverter &form) {
    QStringList texts;
    for (const QString &name :
         {u"Textodecimal"_s, u"Textohex"_s, u"Textobinario"_s, u"Textoascii"_s})
        texts.append(control<QLineEdit>(form, name).text());
    return texts.join(u'|');
}

TEST(ValueConverter, ShowsWhatIsTypedInTheOtherForms) {
    const struct {
        int maximum;
        QStringView field, typed;
        int value;
        QStringView shown;
    } cases[] = {
        {255, u"Textodecimal", u"65", 65, u"65|41|0000000001000001|A"},
        {255, u"Textodecimal", u"300", 255, u"255|FF|0000000011111111|"},
        {255, u"Textodecimal", u"2.5", 2, u"2.5|2|0000000000000010|STX"},
        {100, u"Textodecimal", u"-4", 0, u"-4|0|0000000000000000|NUL"},
        {65535, u"Textodecimal", u"-4", 65532, u"-4|FFFC|1111111111111100|"},
        {255, u"Textohex", u"1ff", 255, u"255|FF|0000000011111111|"},
        {65535, u"Textohex", u"FFFF", 65535, u"65535|FFFF|1111111111111111|"},
        {255, u"Textobinario", u"111111111", 255, u"255|FF|11111111|"},
        {255, u"Textobinario", u"10000000000001101", 13, u"13|D|10000000000001101|CR "},
    };
    for (const auto &[maximum, field, typed, value, shown] : cases) {
        ValueBox box{.prompt = {}, .value = 7, .maximum = maximum};
        ValueConverter form(box);
        control<QLineEdit>(form, field.toString()).setText(typed.toString());
        EXPECT_EQ(box.value, value);
        EXPECT_EQ(shownForms(form), shown.toString());
    }
}

TEST(ValueConverter, ArrowsStopAtTheEndsAndClocksKeepTheirNumbers) {
    ValueBox box{.prompt = {},
                 .value = 9,
                 .maximum = 10,
                 .timeBases = {u"[UNO]"_s, {}, u"[TRES]"_s},
                 .minimum = 8};
    ValueConverter form(box);
    for (const auto &[key, value] : {std::pair{Qt::Key_Up, 10}, {Qt::Key_Down, 8}}) {
        for (int times = 0; times < 3; ++times)
            QTest::keyClick(&control<QAbstractSpinBox>(form, u"VScroll1"_s), key);
        EXPECT_EQ(box.value, value);
        EXPECT_TRUE(shownForms(form).startsWith(QString::number(value) + u'|'));
    }
    EXPECT_EQ(form.findChild<QAbstractButton *>(u"Option1_2"_s), nullptr);
    control<QAbstractButton>(form, u"Option1_3"_s).click();
    EXPECT_EQ(box.timeBase, 2);
}

TEST(OptionsForm, WritesEachClickIntoItsLine) {
    OptionsBox box{{}, {}, {{u"PUERTO A"_s}, {u"1"_s, {u"Uno"_s, u"Dos"_s}, 1}}};
    OptionsForm form(box);
    control<QAbstractButton>(form, u"Check5_0"_s).click();
    control<QAbstractButton>(form, u"Labelestado_1"_s).click();
    EXPECT_EQ(box.lines[0].state, 1);
    EXPECT_EQ(box.lines[1].state, 0);
    EXPECT_EQ(control<QAbstractButton>(form, u"Labelestado_1"_s).text(), u"Uno");
}

} // namespace
