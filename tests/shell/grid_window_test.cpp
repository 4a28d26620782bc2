#include "editor/configgrid/frminterfaz.h"
#include "editor/configgrid/page_model.h"
#include "shell/mdifrmppal61.h"
#include "support/controls.h"
#include "support/grid_driver.h"
#include "support/pictures.h"
#include "tree/keys.h"
#include "workbench/navigation.h"

#include <QApplication>
#include <QLineEdit>
#include <QScrollBar>
#include <QTableView>
#include <QTest>
#include <QTextBrowser>

namespace {

struct GridWindow : testing::Test, GridDriver {
    GridWindow() : GridDriver(u"05_Semaforo_peatonal"_s) {
        window.resize(1400, 600);
        window.show();
        QApplication::setActiveWindow(&window);
        selectTab(workbench, Tab::Configura);
    }

    QTableView &grid() { return control<QTableView>(window, u"Gridifz"_s); }
    QLineEdit &editor() { return control<QLineEdit>(window, u"Textcfg"_s); }
    QPoint middleOf(int row, int column) {
        QApplication::processEvents();
        return grid().visualRect(grid().model()->index(row, column)).center();
    }
    void clickAt(int row, int column) {
        QTest::mouseClick(grid().viewport(), Qt::LeftButton, {}, middleOf(row, column));
    }
    void write(const char *text) {
        QTest::keyClicks(QApplication::focusWidget(), QString::fromUtf8(text));
    }
    void press(Qt::Key key, Qt::KeyboardModifiers held = {}) {
        QTest::keyClick(QApplication::focusWidget(), key, held);
    }
    QString shown(int row, int column) {
        return grid().model()->index(row, column).data().toString();
    }

    MDIfrmPpal61 window{workbench};
};

TEST_F(GridWindow, KeysWorkAsInASheet) {
    Seleccionamenu(workbench, u"D2"_s);
    clickAt(9, 0);
    EXPECT_TRUE(editor().geometry().contains(middleOf(9, 0)));
    write("uno");
    press(Qt::Key_Return);
    write("1");
    press(Qt::Key_Return);
    write("dos");
    press(Qt::Key_Tab);
    write("2");
    press(Qt::Key_Escape);
    EXPECT_TRUE(editor().isHidden());
    press(Qt::Key_Up);
    press(Qt::Key_Insert);
    write("7");
    press(Qt::Key_Down);
    EXPECT_EQ(editor().text(), u"1");
    EXPECT_EQ(shown(9, 1) + shown(10, 0) + shown(10, 1) + shown(11, 0) + shown(11, 1), u"7UNO1DOS");
    press(Qt::Key_Delete, Qt::ControlModifier);
    EXPECT_EQ(stored({9, row::constants}), "DOS");
}

TEST_F(GridWindow, AClickAlsoReplacesTheCellThatEnterHasOpened) {
    Seleccionamenu(workbench, u"F2"_s);
    const auto enter = [this](int row, const char *value) {
        const QPoint place = middleOf(row, 1);
        QWidget *hit = grid().viewport()->childAt(place); // the editor, when it is there
        QTest::mouseClick(hit ? hit : grid().viewport(), Qt::LeftButton, {},
                          hit ? hit->mapFrom(grid().viewport(), place) : place);
        write(value);
        press(Qt::Key_Return);
    };
    for (const char *value : {"1", "5"})
        for (const int row : {2, 3})
            enter(row, value);
    EXPECT_EQ(shown(2, 1) + shown(3, 1), u"55");

    clickAt(2, 1);
    clickAt(3, 1); // which shows the same
    write("7");
    press(Qt::Key_Return);
    EXPECT_EQ(shown(3, 1), u"7");
}

TEST_F(GridWindow, AListThatIsSavedMidwayGoesOnWithTheNextCell) {
    Seleccionamenu(workbench, u"F2"_s);
    clickAt(2, 1);
    for (const char *value : {"10", "20", "30"}) {
        write(value);
        emit workbench.servicios.aboutToRead(); // as Guardar does, in the midst of it and again
        emit workbench.servicios.aboutToRead();
        press(Qt::Key_Return);
    }
    EXPECT_EQ(shown(2, 1) + u' ' + shown(3, 1) + u' ' + shown(4, 1), u"10 20 30");
    press(Qt::Key_Escape);
    press(Qt::Key_Up);
    press(Qt::Key_Return);
    EXPECT_EQ(editor().text(), u"30");
}

TEST_F(GridWindow, SoDoNamesAndValuesThatAreTypedWithTab) {
    Seleccionamenu(workbench, u"D2"_s);
    int row = 0;
    while (!shown(row, 0).isEmpty())
        ++row;
    clickAt(row, 0);
    for (const char *text : {"bajo", "7", "medio", "9"}) {
        write(text);
        emit workbench.servicios.aboutToRead();
        press(Qt::Key_Tab);
    }
    EXPECT_EQ(shown(row, 0) + shown(row, 1) + shown(row + 1, 0) + shown(row + 1, 1),
              u"BAJO7MEDIO9");
}

/// The page of the variables opens, with the cursor on one of them.
TEST_F(GridWindow, ANameThatIsTypedWhereOneIsPickedPicksNoOther) {
    Seleccionamenu(workbench, u"D3"_s);
    const std::string before = stored({0, row::flags});
    clickAt(0, 1);
    write("xyz");
    press(Qt::Key_Return);
    press(Qt::Key_Escape);
    EXPECT_EQ(stored({0, row::flags}), before);
    write("8"); // opens the list, too
    press(Qt::Key_Return);
    press(Qt::Key_Escape);
    EXPECT_EQ(stored({0, row::flags}), before);
    clickAt(0, 1);
    press(Qt::Key_Down);
    press(Qt::Key_Return);
    EXPECT_NE(stored({0, row::flags}), before);
}

/// It would change a sheet that he does not see.
TEST_F(GridWindow, UndoLeavesTheDrawingAlone) {
    workbench.undo.push(ProgramSnapshot(programa, treeKey::root));
    for (const QString &covering : {u"D1"_s, u"Y1"_s, u"Y2"_s}) {
        Seleccionamenu(workbench, covering);
        control<QAction>(window, u"Deshacer"_s).trigger();
        EXPECT_FALSE(workbench.undo.empty()) << covering;
    }
    selectTab(workbench, Tab::Programa);
    control<QAction>(window, u"Deshacer"_s).trigger();
    EXPECT_TRUE(workbench.undo.empty());
}

TEST_F(GridWindow, WhatIsTypedReachesItsOwnPageWhereverTheUserGoes) {
    Seleccionamenu(workbench, u"D2"_s);
    clickAt(1, 0);
    write("uno");
    workbench.servicios.Menuactual = u"U1"_s; // he has clicked a sheet
    Seleccionamenu(workbench, u"G3"_s);
    EXPECT_EQ(stored({0, row::constants}), "UNO");
    clickAt(1, 1);
    write("dos");
    grid().parentWidget()->parentWidget()->close();
    EXPECT_EQ(stored({0, row::definitions}), "DOS");
}

TEST_F(GridWindow, TheRightButtonFindsItsCellInAScrolledPage) {
    for (int entry = 0; entry < listLength; ++entry)
        sistema.Interfaz(entry, row::definitions, u"D%1"_s.arg(entry));
    Seleccionamenu(workbench, u"G3"_s);
    QApplication::processEvents();
    grid().scrollToBottom();
    ASSERT_GT(grid().verticalScrollBar()->value(), 0);
    QTest::mousePress(grid().viewport(), Qt::LeftButton, {}, middleOf(30, 1));
    QTest::mouseRelease(grid().viewport(), Qt::LeftButton, {}, middleOf(31, 1));
    willChoose("Borrar");
    QContextMenuEvent click(QContextMenuEvent::Mouse, middleOf(31, 1), {});
    QApplication::sendEvent(grid().viewport(), &click);
    EXPECT_EQ(shown(29, 1) + shown(30, 1) + shown(31, 1) + shown(32, 1), u"D28D31");
}

TEST_F(GridWindow, ASearchLeadsFromANameToItsBlock) {
    Seleccionamenu(workbench, u"D1"_s);
    willChoose("Buscar");
    QContextMenuEvent click(QContextMenuEvent::Mouse, middleOf(1, 1), {});
    QApplication::sendEvent(grid().viewport(), &click);
    EXPECT_TRUE(currentNode(workbench).isSheet());
    EXPECT_EQ(workbench.cursor.Indicador, CursorMark::SearchHit);
}

TEST_F(GridWindow, F1ExplainsThePageInSight) {
    const auto explained = [&] {
        QApplication::setActiveWindow(&window);
        press(Qt::Key_F1);
        return control<QTextBrowser>(window, u"Textoayuda"_s).source().fileName();
    };
    Seleccionamenu(workbench, u"B2"_s);
    EXPECT_EQ(explained(), u"pagina_eventos.md");
    clickAt(3, 1); // shows the routines to choose from
    EXPECT_EQ(explained(), u"pagina_estructura.md");

    window.findChild<QAction *>(u"Contenido"_s)->trigger();
    EXPECT_EQ(control<QTextBrowser>(window, u"Textoayuda"_s).source().fileName(),
              u"primeros_pasos.md");
}

TEST_F(GridWindow, KindsOfCellsAreToldApartAndReadableInBothThemes) {
    auto &frame = control<frmInterfaz>(window, u"frmInterfaz"_s);
    frame.Frmopenifz({Place::Kind::Page, u"E2"_s, u"Display"_s});
    for (const QPalette &theme : {QPalette(QColor(240, 240, 240)), QPalette(QColor(45, 45, 45))}) {
        QSet<QRgb> grounds;
        for (int kind = int(CellKind::Variable); kind <= int(CellKind::FlashField); ++kind) {
            const QRgb ground = Colorceldas(CellKind(kind), theme).rgb();
            EXPECT_FALSE(grounds.contains(ground));
            EXPECT_GT(std::abs(qGray(ground) - qGray(theme.color(QPalette::Text).rgb())), 150);
            grounds += ground;
        }
        frame.setPalette(theme);
    }
    leavePicture(frame.grab().toImage(), u"grid_dark"_s);
}

TEST_F(GridWindow, NoPageCutsALabelOrAValue) {
    window.resize(1600, 950);
    auto &frame = control<frmInterfaz>(window, u"frmInterfaz"_s);
    for (const Paginaconfiguracion &layout : configurationPages()) {
        frame.Frmopenifz({Place::Kind::Page, layout.key, layout.key});
        QApplication::processEvents();
        for (int row = layout.Primerafila; row <= layout.Ultimafila; ++row)
            for (int column = 0; column <= layout.Ultimacolumna(); ++column)
                EXPECT_LT(grid().fontMetrics().horizontalAdvance(shown(row, column)),
                          grid().columnWidth(column))
                    << qPrintable(layout.key) << " " << row;
        leavePicture(frame.grab().toImage(), u"grid_"_s + layout.key);
    }
}

} // namespace
