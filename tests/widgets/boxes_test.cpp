#include "platform/boxes.h"
#include "support/controls.h"
#include "support/printers.h"
#include "support/scripted_prompts.h"
#include "widgets/entry_fields.h"
#include "widgets/frminput61.h"
#include "widgets/frmlist.h"
#include "widgets/frmvalor61.h"
#include "widgets/value_converter.h"

#include <QApplication>
#include <QClipboard>
#include <QLabel>
#include <QLineEdit>
#include <QListWidget>
#include <QRadioButton>
#include <QScreen>
#include <QSlider>
#include <QTest>
#include <QToolButton>

#include <gtest/gtest.h>

namespace {

TEST(TextInputBox, DropsLineEndsAndStaysOpenWithANumberThatItCannotAnswer) {
    ScriptedPrompts prompts;
    InputBox box{.prompt = u"Nombre"_s, .text = u"VIEJO"_s};
    box.number = {.caption = u"Valor"_s, .value = 65, .withCharacter = true};
    frmInput61 form(box, prompts, false);
    form.show();
    const auto &character = control<QLabel>(form, u"Textchar"_s);
    EXPECT_EQ(character.text(), u"Ox41 : A"_s);
    QApplication::clipboard()->setText(u"UNO\tDOS\r\n"_s);
    control<QLineEdit>(form, u"Textinput"_s).paste();
    EXPECT_EQ(box.text, u"UNODOS"_s);

    auto &number = control<StepField>(form, u"Textval"_s);
    for (const QString &typed : {u"70000"_s, u"2,5"_s, u"1.000"_s, u"20 ms"_s, u"0x41"_s}) {
        number.lineEdit()->setText(typed);
        QTest::keyClick(&number, Qt::Key_Return);
        EXPECT_TRUE(form.isVisible()) << typed;
    }
    number.lineEdit()->setText(u"$41"_s);
    EXPECT_EQ(character.text(), u"Ox41 : A"_s);
    number.lineEdit()->setText(u"70000"_s);
    QTest::keyClick(&number, Qt::Key_Return);
    QTest::keyClicks(&number, u"1"_s); // over the selected text
    number.stepBy(-3);
    EXPECT_EQ(character.text(), u"Ox0 : NUL"_s);
    QTest::keyClick(&number, Qt::Key_Return);
    EXPECT_EQ(form.result(), QDialog::Accepted);
    EXPECT_EQ(box.number->value, 0);
}

/// An operator who reads $18 and types 20 means $20.
TEST(TextInputBox, TakesAHexadecimalNumberAsItStandsThere) {
    ScriptedPrompts prompts;
    const struct {
        QString typed;
        int value;
    } cases[] = {{u"20"_s, 0x20}, {u"$20"_s, 0x20}, {u"1F"_s, 0x1F}, {u"$FFFF"_s, -1}};
    for (const auto &[typed, value] : cases) {
        InputBox box{.prompt = u"Nombre"_s, .text = u"HORA"_s};
        box.number = {.caption = u"Valor"_s, .value = 0x18, .written = u"$18"_s};
        frmInput61 form(box, prompts, false);
        form.show();
        auto &number = control<StepField>(form, u"Textval"_s);
        EXPECT_EQ(number.text(), u"$18"_s);
        EXPECT_EQ(box.number->value, 0x18);
        number.stepBy(1);
        EXPECT_EQ(number.text(), u"$19"_s);
        number.lineEdit()->setText(typed);
        QTest::keyClick(&number, Qt::Key_Return);
        EXPECT_EQ(form.result(), QDialog::Accepted) << typed;
        EXPECT_EQ(box.number->value, value) << typed;
    }
}

TEST(TextInputBox, TakesATimeInDecimal) {
    ScriptedPrompts prompts;
    const struct {
        QString typed, shown;
        int value;
    } cases[] = {{u"20"_s, u"20"_s, 20}, {u"$18"_s, u"24"_s, 24}, {u"1F"_s, u"31"_s, 31}};
    for (const auto &[typed, shown, value] : cases) {
        InputBox box{.prompt = u"Nombre"_s, .text = u"ESPERA"_s};
        box.number = {.caption = u"Valor"_s, .value = 0x18, .written = u"$18"_s};
        box.list = {.caption = u"Reloj"_s, .items = {u"<SIN>"_s, u"[1 SEG.]"_s}};
        frmInput61 form(box, prompts, false);
        auto &number = control<StepField>(form, u"Textval"_s);
        number.lineEdit()->setText(typed);
        control<QComboBox>(form, u"Combobases"_s).setCurrentIndex(1);
        EXPECT_EQ(number.text(), shown);
        EXPECT_EQ(box.number->value, value) << typed;
    }
}

TEST(TextInputBox, TheSecondListFollowsTheAnswer) {
    ScriptedPrompts prompts;
    InputBox box{.prompt = {}, .answers = QStringList{u"01"_s, u"02"_s}, .onlyAnswers = true};
    box.list = {
        .caption = {}, .items = {u"<NADA>"_s, u"PARO"_s}, .position = -1, .ofAnswers = {1, 0}};
    frmInput61 form(box, prompts, false);
    QTest::keyClick(&control<QComboBox>(form, u"Comboinput"_s), Qt::Key_Down);
    EXPECT_EQ(box.text + box.list->text(), u"01PARO"_s);
}

TEST(ValueEditor, ShowsOneValueInAllItsForms) {
    ValueBox box{.prompt = {}, .value = 19, .maximum = 255, .timeBases = {u"A"_s, u"B"_s}};
    frmValor61 form(box, ValueBase::Dec);
    form.show();
    auto &value = control<ValueField>(form, u"Textval_0"_s);
    auto &slider = control<QSlider>(form, u"Sliderval"_s);
    const auto forms = [&] {
        return u"%1 %2 %3 %4 %5"_s.arg(box.value)
            .arg(slider.value())
            .arg(value.field->text(), control<QLineEdit>(form, u"Textval_1"_s).text(),
                 control<QLineEdit>(form, u"Textval_2"_s).text());
    };
    EXPECT_EQ(forms(), u"19 19 19 DC3 0000000000010011"_s);
    QTest::keyClicks(value.field, u"300"_s);
    EXPECT_EQ(forms(), u"255 255 255  0000000011111111"_s);
    value.baseSwitch->click();
    slider.setValue(64);
    value.field->stepUp();
    EXPECT_EQ(forms(), u"65 65 41 A 0000000001000001"_s);
    value.field->selectAll();
    QTest::keyClicks(value.field, u"7"_s);
    slider.setValue(65); // back to where it was before the typing
    EXPECT_EQ(forms(), u"65 65 41 A 0000000001000001"_s);
    control<QRadioButton>(form, u"Optionval_1"_s).click();
    EXPECT_EQ(box.timeBase, 1);
}

TEST(ValueEditor, TakesANegativeNumberAsTheChipHoldsIt) {
    for (const auto &[maximum, value] : {std::pair(65535, 65521), {255, 241}, {100, 0}}) {
        ValueBox box{.prompt = {}, .value = 19, .maximum = maximum};
        frmValor61 form(box, ValueBase::Dec);
        form.show();
        auto &field = control<ValueField>(form, u"Textval_0"_s);
        QTest::keyClicks(field.field, u"-15"_s);
        EXPECT_EQ(field.field->text(), u"-15");
        QTest::keyClick(field.field, Qt::Key_Return);
        EXPECT_EQ(box.value, value);
        EXPECT_EQ(field.typed(), value);
    }
}

TEST(ValueBoxForms, ShowWhatTheyHaveCutBeforeTheyTakeIt) {
    ValueBox box{.prompt = {}, .value = 19, .maximum = 255};
    frmValor61 value(box, ValueBase::Dec);
    ValueConverter converter(box);
    for (ModalForm *form : std::initializer_list<ModalForm *>{&value, &converter})
        for (const char *typed : {"2,5", "1.000", "300"}) {
            SCOPED_TRACE(typed);
            form->show();
            auto *field = form->findChild<QLineEdit *>(u"Textodecimal"_s);
            if (form == &value)
                field = control<ValueField>(value, u"Textval_0"_s).field->lineEdit();
            field->selectAll();
            QTest::keyClicks(field, QString::fromLatin1(typed));
            form->accept();
            EXPECT_TRUE(form->isVisible());
            form->accept();
            EXPECT_FALSE(form->isVisible());
        }
}

TEST(ValueEntry, ReportsNothingWhenItGoesAwayInTheMiddleOfTyping) {
    QWidget window;
    auto *value = new ValueField;
    value->setParent(&window);
    value->present(1, {0, 255});
    window.show();
    ASSERT_TRUE(QTest::qWaitForWindowActive(&window));
    value->setFocus();
    QTest::keyClicks(value->field, u"7"_s);
    bool reported = false;
    QObject::connect(value, &ValueField::valueChanged, [&] { reported = true; });
    delete value;
    EXPECT_FALSE(reported);
}

TEST(ListPicker, FitsTheScreenAndAClickPicks) {
    frmList form({.items = QStringList(256, u"ITEM"_s), .client = ListBox::Client::Windows});
    form.show();
    EXPECT_TRUE(form.screen()->availableGeometry().contains(form.geometry()));
    auto &list = control<QListWidget>(form, u"Listsel"_s);
    const QPoint second = list.visualItemRect(list.item(1)).center();
    QTest::mouseDClick(list.viewport(), Qt::LeftButton, {}, second); // it began in another list
    QTest::mouseRelease(list.viewport(), Qt::LeftButton, {}, second);
    EXPECT_TRUE(form.isVisible());
    QTest::mouseClick(list.viewport(), Qt::LeftButton, {}, second);
    EXPECT_EQ(form.row(), 1);
    EXPECT_EQ(form.result(), QDialog::Accepted);
}

} // namespace
