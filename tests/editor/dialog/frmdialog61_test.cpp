#include "editor/dialog/character_cells_view.h"
#include "editor/dialog/dialog_grid.h"
#include "editor/dialog/frmdialog61.h"
#include "support/controls.h"
#include "support/dialog_driver.h"
#include "support/every_row_dialog.h"
#include "support/printers.h"
#include "support/test_workbench.h"
#include "widgets/entry_fields.h"

#include <QApplication>
#include <QCheckBox>
#include <QLabel>
#include <QLineEdit>
#include <QMainWindow>
#include <QMenu>
#include <QMenuBar>
#include <QRadioButton>
#include <QTabBar>
#include <QTabWidget>
#include <QTest>
#include <QToolBar>
#include <QToolButton>
#include <QWheelEvent>

namespace {

class DialogWindow : public testing::Test {
protected:
    DialogWindow() {
        owner.setCentralWidget(new QWidget);
        owner.show();
        sistema.set(cell::serialRate, u"9600"_s);
        sistema.set(cell::serialDuplex, u"1"_s);
        emit bench.workbench.servicios.openDialog(u"FILAS"_s);
        EXPECT_TRUE(QTest::qWaitForWindowActive(&window));
    }

    template<class Widget = QWidget>
    Widget &part(const char *name) {
        return control<Widget>(window, QString::fromLatin1(name));
    }
    void typeInto(const char *name, const QString &text) {
        part(name).setFocus();
        QTest::keyClick(window.focusWidget(), Qt::Key_A, Qt::ControlModifier);
        QTest::keyClicks(window.focusWidget(), text);
    }
    void key(Qt::Key pressed) { QTest::keyClick(window.focusWidget(), pressed); }

    TestWorkbench bench;
    Sistema61 &sistema = bench.workbench.open.sistema;
    QMainWindow owner;
    frmDialog61 &window = *new frmDialog61(bench.workbench, EveryRowDialog::codes(), &owner);
};

TEST_F(DialogWindow, EnterShowsWhatCameOfTheTypingBeforeItAccepts) {
    EXPECT_EQ(window.focusWidget(), &part("Textdlg_0"));
    typeInto("Textdlg_0", u"1200"_s);
    key(Qt::Key_Return);
    EXPECT_EQ(part<QLabel>("Argumdlg_0").text(), u"1200 %"_s);
    typeInto("Textvaldlg_0", u"300"_s);
    key(Qt::Key_Return);
    EXPECT_EQ(part<ValueField>("Textvaldlg_0").field->text(), u"255"_s);
    ASSERT_TRUE(window.isVisible());
    typeInto("Textvaldlg_0", u"0x11"_s);
    key(Qt::Key_Return);
    EXPECT_EQ(part<ValueField>("Textvaldlg_0").field->text(), u"0"_s);
    ASSERT_TRUE(window.isVisible());

    typeInto("Textvaldlg_0", u"17"_s);
    key(Qt::Key_Return);
    EXPECT_FALSE(window.isVisible());
    EXPECT_EQ(sistema[cell::serialRate], u"1200"_s);
    EXPECT_EQ(sistema[cell::serialXon], u"17 {ASCII}"_s);
}

TEST_F(DialogWindow, AClickShowsWhatCameOfANumberBeforeItAccepts) {
    const auto click = [&] { QTest::mouseClick(&part("OKButtondlg"), Qt::LeftButton); };
    typeInto("Textvaldlg_0", u"300"_s);
    click();
    EXPECT_EQ(part<ValueField>("Textvaldlg_0").field->text(), u"255"_s);
    ASSERT_TRUE(window.isVisible());
    click();
    EXPECT_FALSE(window.isVisible());
    EXPECT_EQ(sistema[cell::serialXon], u"255 {ASCII}"_s);
}

TEST_F(DialogWindow, EnterAcceptsThoughTheLastDialogWasCancelled) {
    part("CancelButtondlg").setFocus();
    part<QAbstractButton>("CancelButtondlg").click();
    emit bench.workbench.servicios.openDialog(u"FILAS"_s);
    ASSERT_TRUE(QTest::qWaitForWindowActive(&window));
    typeInto("Textvaldlg_0", u"17"_s);
    key(Qt::Key_Return);
    EXPECT_EQ(sistema[cell::serialXon], u"17 {ASCII}"_s);
}

TEST_F(DialogWindow, AValueIsTypedAndSteppedInEitherBase) {
    part<QToolButton>("Commvaldlg_0").click();
    typeInto("Textvaldlg_0", u"40"_s);
    key(Qt::Key_Up);
    EXPECT_EQ(part<QLabel>("Argumdlg_1").text(), u"A"_s);
    typeInto("Textvaldlg_0", u"ff"_s);
    part<QAbstractButton>("Commanddlg_0").click();
    EXPECT_EQ(sistema[cell::serialXon], u"255 {ASCII}"_s);
    EXPECT_TRUE(window.isVisible());
}

TEST_F(DialogWindow, RowsComeAndGoUnderTheUsersHand) {
    typeInto("Textdlg_0", u"1200"_s);
    part("Checkdlg_0").setFocus();
    key(Qt::Key_Space);
    EXPECT_EQ(window.findChild<QWidget *>(u"Textvaldlg_0"_s), nullptr);
    EXPECT_EQ(window.focusWidget(), &part("Checkdlg_0"));
    EXPECT_EQ(part<QLineEdit>("Textdlg_0").text(), u"1200"_s);
    key(Qt::Key_Space);
    QApplication::processEvents();
    EXPECT_TRUE(part("Textvaldlg_0").isVisible());

    for (int twice = 0; twice < 2; ++twice)
        part<QRadioButton>("Optiondlg_1").click();
    EXPECT_TRUE(part<QRadioButton>("Optiondlg_1").isChecked());
    EXPECT_FALSE(part<QRadioButton>("Optiondlg_0").isChecked());
}

TEST_F(DialogWindow, TheWheelChangesNoFieldThatItOnlyPasses) {
    const auto turnWheelOver = [](QWidget &field) {
        const QPointF at = field.rect().center();
        QWheelEvent event(at, field.mapToGlobal(at), {}, {0, -120}, Qt::NoButton, Qt::NoModifier,
                          Qt::NoScrollPhase, false);
        QApplication::sendEvent(&field, &event);
    };
    auto &value = part<ValueField>("Textvaldlg_0");
    auto &list = part<QComboBox>("Combodlg_0");
    const auto shown = [&] { return value.field->text() + u' ' + list.currentText(); };
    part("Textdlg_0").setFocus();
    const QString before = shown();
    turnWheelOver(*value.field);
    turnWheelOver(list);
    EXPECT_EQ(shown(), before);
    list.setFocus();
    turnWheelOver(list);
    EXPECT_NE(shown(), before);
}

TEST_F(DialogWindow, ControlTabTurnsThePageFromAList) {
    part("Combodlg_0").setFocus();
    QTest::sendKeyEvent(QTest::Click, window.focusWidget(), Qt::Key_Tab, u"\t"_s,
                        Qt::ControlModifier);
    EXPECT_EQ(window.findChild<QTabWidget *>()->currentIndex(), 1);
}

TEST_F(DialogWindow, ListsTakeChoicesAndNoTyping) {
    part("Combodlg_0").setFocus();
    key(Qt::Key_Down);
    key(Qt::Key_Down);
    bench.prompts.reply(Prompts::Answer::Ok);
    key(Qt::Key_U);
    EXPECT_EQ(bench.prompts.asked.last(), u"Elija una de las Opciones Propuestas"_s);
    EXPECT_EQ(part<QComboBox>("Combodlg_0").currentIndex(), 1);

    const auto *name = part("Listdlg_0").findChild<QLineEdit *>();
    part<QToolButton>("Commlstdlg_0").click();
    QTest::keyClick(window.focusWidget(), Qt::Key_Delete, Qt::ControlModifier);
    EXPECT_EQ(name->text(), u"ELEGIDA"_s);
    key(Qt::Key_Backspace);
    EXPECT_EQ(name->text(), QString());
}

TEST_F(DialogWindow, TheCellsOfADisplayTakeClicksAndKeysButLeaveEscapeAlone) {
    auto &cells = part<CharacterCellsView>("Textdsp_0");
    QTest::mouseClick(&cells, Qt::LeftButton, {}, cells.placeOf(5).center());
    QTest::keyClicks(&cells, u"C"_s);
    EXPECT_EQ(window.mobjDialogo.control(u"Textdsp_0"_s)->display.cells[5].text, u"C"_s);
    QTest::keyClick(&cells, Qt::Key_Escape);
    EXPECT_FALSE(window.isVisible());
}

TEST(FormatWindow, TypingGoesOnAfterAButtonHasMadeADigit) {
    TestWorkbench bench;
    openSample(bench);
    QMainWindow owner;
    owner.setCentralWidget(new QWidget);
    frmDialog61 window(bench.workbench, dialogCodes(), &owner);
    owner.show();
    emit bench.workbench.servicios.openDialog(u"FORMATOS"_s);
    ASSERT_TRUE(QTest::qWaitForWindowActive(&window));
    auto &digit = control<QRadioButton>(window, u"Optiondlg_2"_s);
    digit.setFocus();
    digit.click();
    QTest::keyClicks(window.focusWidget(), u"V"_s);
    EXPECT_EQ(window.mobjDialogo.control(u"Textdsp_0"_s)->display.cells[1].text, u"V"_s);
}

TEST_F(DialogWindow, AnotherDialogLeavesNothingOfThisOne) {
    typeInto("Textdlg_0", u"1200"_s);
    part<QAbstractButton>("Ordendlg_0").click();
    EXPECT_EQ(window.windowTitle(), u"Una Tabla"_s);
    EXPECT_EQ(part<QTabWidget>("TabStripdlg").count(), 2);
    EXPECT_EQ(part<QLabel>("Argumdlg_0").text(), QString());
    EXPECT_EQ(window.findChild<QWidget *>(u"Commanddlg_0"_s), nullptr);

    auto &grid = part<DialogGrid>("Grid1dlg_0");
    for (const auto &[button, row] : {std::pair(Qt::LeftButton, 2), {Qt::RightButton, 3}})
        QTest::mouseClick(grid.viewport(), button, {},
                          grid.visualItemRect(grid.item(row, 1)).center());
    EXPECT_EQ(part<QLabel>("Labeldlg_0").text(), u"Fila 2"_s);
    key(Qt::Key_Escape);
    EXPECT_FALSE(window.isVisible());
}

TEST_F(DialogWindow, GoesAwayInTheMiddleOfTypingWithoutAnEdit) {
    typeInto("Textdlg_0", u"1200"_s);
    int edits = 0;
    QObject::connect(&window.mobjDialogo, &Dialogo61::described, [&] { ++edits; });
    delete &window;
    EXPECT_EQ(edits, 0);
}

TEST_F(DialogWindow, AClickOnATabTakesWhatIsTypedAndTurnsThePage) {
    typeInto("Textvaldlg_0", u"17"_s);
    QTabBar *tabs = part<QTabWidget>("TabStripdlg").tabBar();
    QTest::mouseClick(tabs, Qt::LeftButton, {}, tabs->tabRect(1).center());
    EXPECT_EQ(tabs->currentIndex(), 1);
    EXPECT_TRUE(part("Grid1dlg_0").isVisible());
    EXPECT_EQ(window.mobjDialogo.control(u"Textvaldlg_0"_s)->number, 17);
}

TEST_F(DialogWindow, WaitsWhileALongCommandRuns) {
    const Busy::Scope burning = bench.workbench.busy.begin();
    key(Qt::Key_Return);
    QTest::mouseClick(&part("OKButtondlg"), Qt::LeftButton);
    QTest::mouseClick(owner.centralWidget(), Qt::LeftButton);
    EXPECT_TRUE(window.isVisible());
}

TEST_F(DialogWindow, OnlyAClickIntoTheWorkBehindItClosesIt) {
    typeInto("Textdlg_0", u"1200"_s);
    QMenu menu(&owner);
    QDialog question(&owner);
    for (QWidget *harmless : QList<QWidget *>{owner.menuBar(), owner.addToolBar(QString()), &menu,
                                              &question, &part("Textdlg_0")})
        QTest::mouseClick(harmless, Qt::LeftButton);
    owner.activateWindow();
    QApplication::processEvents();
    ASSERT_TRUE(window.isVisible());
    EXPECT_EQ(part<QLineEdit>("Textdlg_0").text(), u"1200"_s);

    QTest::mouseClick(owner.centralWidget(), Qt::RightButton);
    EXPECT_FALSE(window.isVisible());
    EXPECT_EQ(sistema[cell::serialRate], u"9600"_s);
}

} // namespace
