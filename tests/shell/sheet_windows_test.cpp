#include "chip/parts/probe.h"
#include "chip/test_chip.h"
#include "drawing/palette.h"
#include "editor/sheet/frmtarea.h"
#include "editor/sheet/picturetsk.h"
#include "model/program/scrolling.h"
#include "shell/child_area.h"
#include "shell/mdifrmppal61.h"
#include "support/controls.h"
#include "support/drawing_bench.h"
#include "support/printers.h"
#include "support/project_tree.h"
#include "target/trace/sheet_trace.h"

#include <QAbstractButton>
#include <QAction>
#include <QApplication>
#include <QCheckBox>
#include <QComboBox>
#include <QDockWidget>
#include <QLineEdit>
#include <QMdiSubWindow>
#include <QMenu>
#include <QScrollBar>
#include <QTest>

#include <gmock/gmock.h>

namespace {

/// A user before the main window, on a small screen, with a new program.
class SheetWindowsTest : public testing::Test, protected NewProgramBench {
protected:
    void SetUp() override {
        window.resize(1366, 740);
        window.show();
        startProgram();
        QApplication::processEvents();
    }

    ChildArea &area() { return control<ChildArea>(window, u"Ventanas"_s); }
    Picturetsk &picture() { return control<Picturetsk>(*area().activeChild(), u"Picturetsk"_s); }
    void press(const QString &button) {
        QTest::mouseClick(&control<QAbstractButton>(window, button), Qt::LeftButton);
    }
    void run(const QString &command) {
        ASSERT_TRUE(control<QAction>(window, command).isEnabled()) << command;
        control<QAction>(window, command).trigger();
    }
    void click(QPoint place) {
        QTest::mouseClick(picture().viewport(), Qt::LeftButton, {}, picture().toViewport(place));
    }
    void drag(QPoint from, QPoint to) {
        QTest::mousePress(picture().viewport(), Qt::LeftButton, {}, picture().toViewport(from));
        QTest::mouseRelease(picture().viewport(), Qt::LeftButton, {}, picture().toViewport(to));
    }
    void key(Qt::Key key) { QTest::keyClick(&picture(), key); }

    void place(int device, QPoint where) {
        press(u"Command1_%1"_s.arg(device / 16));
        press(u"Picture1_%1"_s.arg(device % 16));
        click(where);
    }
    void choose(QPoint name, const QStringList &way) {
        prompts.reply(way);
        click(name);
    }
    /// In the dialog that "Agregar ..." opens for an input or an output.
    void declarePin(QPoint name, int page, const QString &pin, const QString &field,
                    const QString &text) {
        choose(name, {u"Agregar ..."_s});
        auto &pins = control<QComboBox>(window, u"Combodlg_%1"_s.arg(page));
        pins.setCurrentIndex(pins.findText(pin, Qt::MatchEndsWith));
        QTest::keyClicks(&control<QLineEdit>(window, field), text);
        for (QCheckBox *box : window.findChildren<QCheckBox *>())
            if (box->isVisible() && !box->isChecked()
                && (box->text().contains(u"Pull Up") || box->text().contains(u"(Normal)")))
                box->click();
        for (QAbstractButton *button : window.findChildren<QAbstractButton *>())
            if (button->isVisible() && button->text().remove(u'&') == u"Aceptar")
                return button->click();
        FAIL() << "The dialog cannot be accepted";
    }
    QByteArray build() {
        prompts.reply(folder.filePath(u"Luces.Zvd"_s));
        run(u"Save"_s);
        run(u"Assemble"_s);
        return readFile(workbench.folders.path(u"X.Sx"_s)).value_or(QByteArray());
    }
    void addLines(int count) {
        for (int i = 0; i < count; ++i)
            place(68, belowAll());
    }

    MDIfrmPpal61 window{workbench};
};

TEST_F(SheetWindowsTest, ABlinkerAndAStairLightAreDrawnAndRun) {
    place(55, belowAll());
    choose(name(0, 0), {u"Banderas de Tiempo"_s, u"[PULSO_1.6SEG]"_s});
    declarePin(name(0, 1), 1, u"B1"_s, u"Textdlg_3"_s, u"testigo"_s);
    choose(name(0, 1), {u"Salidas Digitales"_s, u"TESTIGO"_s});

    place(70, belowAll());
    declarePin(name(1, 0), 0, u"D0"_s, u"Textdlg_2"_s, u"pulsador"_s);
    choose(name(1, 0), {u"Entradas Flanco Descendente"_s, u"PULSADOR_N"_s});
    prompts.reply(QStringList{u"Valor ..."_s}).reply(Typed{.number = 3, .option = 2});
    click(name(1, 1));
    prompts.reply(QStringList{u"Agregar ..."_s})
        .reply(QStringList{u"Agregar Variables Ram Directa"_s})
        .reply(u"RESTANTE"_s)
        .cancel();
    click(name(1, 3));
    declarePin(name(1, 4), 1, u"B0"_s, u"Textdlg_3"_s, u"luz"_s);
    choose(name(1, 4), {u"Salidas Digitales"_s, u"LUZ"_s});

    TestChip chip(build());
    chip.run(gp32::fromSeconds(0.2));
    const gp32::Probe light(chip.pin(u"B0"_s)), blinker(chip.pin(u"B1"_s));
    chip.pin(u"D0"_s).set(gp32::Drive::Low);
    chip.run(gp32::fromSeconds(4.5));
    EXPECT_NEAR(1 / blinker.frequency(), 1.6, 0.001);
    EXPECT_THAT(light.pulses(), testing::ElementsAre(testing::DoubleNear(2.5, 0.52)));
}

TEST_F(SheetWindowsTest, ABuildThatFailsShowsItsBlock) {
    addLines(1);
    const int failing = block(0).row;
    Seleccionamenu(workbench, projectTree(workbench).keyOfSegment(segment::initialization));
    build(); // the timer has no variable
    EXPECT_EQ(picture().segment(), segment::normalTasks);
    EXPECT_EQ(cursor.Puntero, failing);
    EXPECT_NE(cursor.Indicador, CursorMark::Normal);
    click(body(0));
    EXPECT_EQ(cursor.Indicador, CursorMark::Normal);
}

TEST_F(SheetWindowsTest, BlocksDrawnAfterABuildInTheEmptyFastTaskStayInTheTree) {
    place(55, belowAll());
    programa.Main(Programa61::OperandValue, block(0).row, u"[BITTMPA]"_s);
    Seleccionamenu(workbench, projectTree(workbench).keyOfSegment(segment::fastTask(0)));
    build();
    for (const bool isUndone : {true, false}) {
        place(55, belowAll());
        if (isUndone)
            run(u"Undo"_s);
        edited(workbench, Edit::Configuration);
        EXPECT_NE(projectTree(workbench).keyOfSegment(segment::fastTask(0)), u"");
        EXPECT_EQ(picture().segment(), segment::fastTask(0));
    }
}

TEST_F(SheetWindowsTest, TheRightButtonBelowTheBlocksBringsThePaletteAndTheMenu) {
    auto &palette = control<QDockWidget>(window, u"frmMenu61"_s);
    palette.close();
    prompts.cancel();
    QContextMenuEvent request(QContextMenuEvent::Mouse, picture().toViewport({3400, 2000}), {});
    QApplication::sendEvent(picture().viewport(), &request);
    EXPECT_TRUE(palette.isVisible());
    EXPECT_EQ(prompts.menus.size(), 1);
}

TEST_F(SheetWindowsTest, ADragBelowTheWindowSelectsOn) {
    addLines(40);
    key(Qt::Key_Home);
    QWidget *sheet = picture().viewport();
    const QPoint start = picture().toViewport(body(0)), below(start.x(), sheet->height() + 5);
    QTest::mousePress(sheet, Qt::LeftButton, {}, start);
    for (int move = 0; move < 40; ++move) {
        QMouseEvent drag(QEvent::MouseMove, below, below, Qt::NoButton, Qt::LeftButton, {});
        QApplication::sendEvent(sheet, &drag);
    }
    QTest::mouseRelease(sheet, Qt::LeftButton, {}, below);
    EXPECT_EQ(cursor.Inisel, programa.Mapa(Programa61::FirstRow, programa.Tarea));
    EXPECT_EQ(cursor.Finsel, programa.Mapa(Programa61::LastRow, programa.Tarea));
}

TEST_F(SheetWindowsTest, TheToolbarFollowsTheSelection) {
    place(55, belowAll());
    place(64, belowAll());
    EXPECT_FALSE(control<QAction>(window, u"Cut"_s).isEnabled());
    EXPECT_FALSE(control<QAction>(window, u"Paste"_s).isEnabled());
    drag(body(0), body(1));
    run(u"Copy"_s);
    run(u"Paste"_s);
    EXPECT_EQ(drawn(), u"55 64 55 64");
    run(u"Undo"_s);
    click(body(0));
    key(Qt::Key_Delete);
    EXPECT_EQ(drawn(), u"64");
}

TEST_F(SheetWindowsTest, ACommentIsStoredUnlessTheUserEscapes) {
    place(55, belowAll());
    key(Qt::Key_Escape);
    auto &field = control<QLineEdit>(picture(), u"Textcomentario"_s);
    const auto stored = [&](int column) { return programa.Main(column, programa.Cantidadmain()); };

    click({9700, body(0).y()});
    QTest::keyClicks(&field, u"la luz"_s);
    field.insert(u" aquí"_s);
    field.insert(u"Ω"_s); // no document could hold it
    QTest::keyClick(&field, Qt::Key_Return);

    programa.marks = {};
    const auto *save = window.findChild<QAction *>(u"Save"_s);
    key(Qt::Key_F2);
    QTest::keyClicks(&field, u" roja"_s);
    EXPECT_TRUE(save->isEnabled());
    QTest::keyClick(&field, Qt::Key_Escape);
    EXPECT_FALSE(save->isEnabled());
    EXPECT_EQ(stored(Programa61::RowComment), u"LA LUZ AQUÍ");

    QTest::mouseDClick(picture().viewport(), Qt::LeftButton, {}, picture().toViewport(body(0)));
    QTest::keyClicks(&field, u"Copia"_s);
    Seleccionamenu(workbench, projectTree(workbench).keyOfSegment(segment::initialization));
    EXPECT_EQ(stored(Programa61::BlockComment), u"Copia");
}

TEST_F(SheetWindowsTest, ScrollsSidewaysToCommentsThatHaveNoRoom) {
    place(55, belowAll());
    key(Qt::Key_Escape);
    picture().setFixedWidth(picture().toViewport({sheet::comments + sheet::columnWidth, 0}).x());
    QApplication::processEvents();
    EXPECT_EQ(picture().horizontalScrollBar()->maximum(), 0);

    key(Qt::Key_F2);
    auto &field = control<QLineEdit>(picture(), u"Textcomentario"_s);
    QTest::keyClicks(&field, u"la luz"_s);
    QTest::keyClick(&field, Qt::Key_Return);
    EXPECT_GT(picture().horizontalScrollBar()->maximum(), 0);
}

TEST_F(SheetWindowsTest, ALongSheetScrollsByLinesAndFollowsTheCursor) {
    for (int i = 0; i < 20; ++i) { // there is always room below the last line
        place(96, belowAll());
        place(48, behind(int(workbench.alambrado->blocks().size()) - 1));
        ASSERT_LT(picture().toViewport(belowAll()).y(), picture().viewport()->height());
    }
    const int first = programa.Mapa(Programa61::FirstRow, programa.Tarea);
    const auto topLine = [&] { return (block(0).row - first) / 2.0; };
    EXPECT_GT(topLine(), 0);
    key(Qt::Key_Home);
    EXPECT_EQ(topLine(), 0);
    picture().verticalScrollBar()->triggerAction(QScrollBar::SliderSingleStepAdd);
    EXPECT_EQ(topLine(), 1);
    picture().verticalScrollBar()->setValue(5);
    EXPECT_EQ(topLine(), 2);
    key(Qt::Key_PageDown);
    EXPECT_GT(topLine(), 6);
    key(Qt::Key_PageUp);
    EXPECT_EQ(topLine(), 2);

    const QString own = workbench.servicios.Menuactual;
    Seleccionamenu(workbench, projectTree(workbench).keyOfSegment(segment::initialization));
    Seleccionamenu(workbench, own);
    EXPECT_EQ(topLine(), 2);
}

TEST_F(SheetWindowsTest, TracedValuesGoWhenOtherNamesAreInView) {
    addLines(20);
    key(Qt::Key_Home);
    programa.Main(Programa61::OperandValue, block(0).row, u"MARCHA"_s);
    picture().Pintaform();
    SheetTrace &trace = *workbench.sheetTrace;
    const int recordings = trace.recordings();
    EXPECT_EQ(trace.operands().inputs.first(), SheetTrace::Entry({u"MARCHA0BE"_s, 140}));

    const QImage without = picture().grab().toImage();
    trace.values.inputs = {{u"1"_s, 140}};
    emit workbench.servicios.traced();
    EXPECT_TRUE(QTest::qWaitFor([&] { return picture().grab().toImage() != without; }));
    picture().Pintaform();
    EXPECT_EQ(trace.recordings(), recordings);
    picture().scrollLines(1);
    EXPECT_NE(trace.recordings(), recordings);
    EXPECT_TRUE(trace.values.inputs.isEmpty());
}

TEST_F(SheetWindowsTest, WindowsFollowTheirTasksAndAreAtMostFifteen) {
    Sistema61 &sistema = workbench.open.sistema;
    nameEverySegment(sistema);
    edited(workbench, Edit::Configuration);
    for (int task = 0; task < 20; ++task)
        Seleccionamenu(workbench, projectTree(workbench).keyOfSegment(segment::normalTasks + task));
    EXPECT_EQ(area().subWindowList().size(), 15);

    sistema.Interfaz(18, row::normalTasks, u"BOMBA"_s);
    sistema.Interfaz(19, row::normalTasks, {});
    edited(workbench, Edit::Configuration);
    EXPECT_EQ(area().activeChild()->windowTitle(), u"020=Bomba");
    EXPECT_EQ(programa.Tarea, 20);
}

/// He would paste lines where he does not see them, and there they would work twice.
TEST_F(SheetWindowsTest, ASheetThatIsMinimizedLeavesTheUserOnTheOneInView) {
    const int before = picture().segment();
    Seleccionamenu(workbench, projectTree(workbench).keyOfSegment(segment::initialization));
    EXPECT_EQ(programa.Tarea, segment::initialization);
    for (const bool othersAreInView : {true, false}) {
        EXPECT_TRUE(hasActiveSheet(workbench));
        area().currentSubWindow()->showMinimized();
        QApplication::processEvents();
        EXPECT_EQ(programa.Tarea, before);
        EXPECT_EQ(hasActiveSheet(workbench), othersAreInView);
    }
    area().currentSubWindow()->showNormal();
    QApplication::processEvents();
    EXPECT_TRUE(hasActiveSheet(workbench));
}

TEST_F(SheetWindowsTest, ArrangedSheetsStayWideEnoughToRead) {
    Seleccionamenu(workbench, projectTree(workbench).keyOfSegment(segment::initialization));
    run(u"mnuVentanas_1"_s);
    const QList<QMdiSubWindow *> frames = area().subWindowList();
    ASSERT_EQ(frames.size(), 2);
    EXPECT_EQ(frames[0]->width(), area().width());
    EXPECT_FALSE(frames[0]->geometry().intersects(frames[1]->geometry()));

    run(u"mnuVentanas_0"_s);
    EXPECT_GT(frames[1]->y(), frames[0]->y());
    EXPECT_GT(frames[0]->width(), area().width() * 3 / 4);
    EXPECT_TRUE(area().rect().contains(frames[1]->geometry()));
    EXPECT_EQ(picture().segment(), segment::initialization);
}

TEST_F(SheetWindowsTest, ThePaletteLeavesTheSheetInViewAndGoesInAssemblyMode) {
    auto &palette = control<QDockWidget>(window, u"frmMenu61"_s);
    EXPECT_EQ(picture().horizontalScrollBar()->maximum(), 0);
    EXPECT_LT(picture().mapTo(&window, picture().rect().topRight()).x(), palette.x());

    press(u"Command1_6"_s);
    QTest::keyClick(&control<QAbstractButton>(window, u"Picture1_2"_s), Qt::Key_1);
    EXPECT_EQ(componentes.Device(Componentes62::Instruction, componentes.Dispositivo),
              u"LTPFBNNN_");
    QTest::keyClick(&control<QAbstractButton>(window, u"Picture1_2"_s), Qt::Key_Escape);
    EXPECT_FALSE(control<QAbstractButton>(window, u"Picture1_2"_s).isChecked());

    palette.setFloating(true);
    palette.hide();
    run(u"Aparecedevbox"_s);
    EXPECT_TRUE(palette.isVisible() && !palette.isFloating());
    for (const bool assemblyMode : {true, false}) {
        workbench.servicios.assemblyMode = assemblyMode;
        emit workbench.servicios.changed();
        EXPECT_NE(palette.isVisible(), assemblyMode);
    }
}

TEST_F(SheetWindowsTest, InputsMoveOnlyToAGroupThatRuns) {
    place(55, belowAll());
    programa.Main(Programa61::OperandValue, block(0).row, u"MARCHA_N"_s);
    emit control<QMenu>(window, u"Cambiartareas"_s).aboutToShow();
    EXPECT_FALSE(control<QAction>(window, u"Cambiartarea_3"_s).isEnabled());
    run(u"Cambiartarea_2"_s);
    EXPECT_EQ(workbench.alambrado->names().first().text, u"MARCHA_R");
}

} // namespace
