#include "editor/explorer/frmwork61.h"
#include "menus/block_menu.h"
#include "platform/settings.h"
#include "shell/child_area.h"
#include "shell/mdifrmppal61.h"
#include "support/controls.h"
#include "support/printers.h"
#include "support/project_tree.h"
#include "support/test_workbench.h"
#include "tree/explorer_state.h"
#include "workbench/edited.h"
#include "workbench/jumps.h"
#include "workbench/navigation.h"

#include <QAction>
#include <QApplication>
#include <QMdiSubWindow>
#include <QMenu>
#include <QScrollBar>
#include <QSplitter>
#include <QTabBar>
#include <QTest>
#include <QToolButton>
#include <QTreeWidget>

#include <gmock/gmock.h>

namespace {

class ExplorerTest : public testing::Test, protected TestWorkbench {
protected:
    ExplorerTest() {
        nameEverySegment(workbench.open.sistema);
        // The windows of the places are not what is looked at here.
        workbench.servicios.disconnect(SIGNAL(placeChosen(Place)));
        QObject::connect(&workbench.servicios, &Servicios61::placeChosen,
                         [this](const Place &place) { opened.append(place.key); });
        window.resize(1024, 600);
        window.show();
        Armaarbol(workbench);
        QApplication::processEvents();
    }

    QTreeWidgetItem *node(const QString &text) {
        QTreeWidgetItem *found =
            tree.findItems(text, Qt::MatchExactly | Qt::MatchRecursive).value(0);
        if (!found)
            throw std::runtime_error("no node " + text.toStdString());
        return found;
    }
    QPoint placeOf(const QString &text) {
        tree.scrollToItem(node(text));
        return tree.visualItemRect(node(text)).center();
    }
    void click(const QString &text) {
        QTest::mouseClick(tree.viewport(), Qt::LeftButton, {}, placeOf(text));
    }
    void clickTab(Tab tab) {
        QTest::mouseClick(&tabs, Qt::LeftButton, {}, tabs.tabRect(int(tab) - 1).center());
    }
    QStringList marked() {
        QStringList texts;
        for (QTreeWidgetItemIterator item(&tree); *item; ++item)
            if ((*item)->background(0).style() != Qt::NoBrush)
                texts.append((*item)->text(0));
        return texts;
    }
    QMdiSubWindow *openWindow(const QString &name) {
        auto *child = new QWidget;
        child->setObjectName(name);
        area.open(child);
        return area.subWindowList().last();
    }

    MDIfrmPpal61 window{workbench};
    FrmWork61 &explorer = control<FrmWork61>(window, u"FrmWork61"_s);
    QTreeWidget &tree = control<QTreeWidget>(window, u"TreeViewapp"_s);
    QTabBar &tabs = control<QTabBar>(window, u"TabStripxpl"_s);
    ChildArea &area = control<ChildArea>(window, u"Ventanas"_s);
    QStringList opened;
};

TEST_F(ExplorerTest, AClickOpensANodeAndMarksIt) {
    click(u"PROGRAMA"_s);
    click(u"004=Tarea_2"_s);
    EXPECT_EQ(marked(), QStringList{u"004=Tarea_2"_s});
    click(u"GRUPO_DE_10_Hertz_(LENTO)"_s);
    EXPECT_EQ(marked(), QStringList{u"034=Tarea_0"_s});
    clickTab(Tab::Documenta);
    EXPECT_EQ(tree.topLevelItem(0)->text(0), u"DOCUMENTOS");
    EXPECT_EQ(marked(), QStringList{u"Archivo_ASM"_s});
    EXPECT_FALSE(control<QMenu>(window, u"mnuVentana"_s).menuAction()->isEnabled());
    clickTab(Tab::Programa);
    EXPECT_EQ(marked(), QStringList{u"034=Tarea_0"_s});
    EXPECT_EQ(opened, u"U3 T1 Y4 T1"_s.split(u' '));
}

TEST_F(ExplorerTest, ShowsTheSheetThatIsReachedFromElsewhere) {
    EXPECT_FALSE(node(u"MODULOS"_s)->isExpanded());
    EXPECT_FALSE(node(u"GRUPO_DE_INICIALIZACION"_s)->isExpanded());
    clickTab(Tab::Configura);
    Seleccionamenu(workbench, u"Q40"_s);
    EXPECT_EQ(tabs.currentIndex(), 2);
    EXPECT_TRUE(tree.viewport()->rect().contains(tree.visualItemRect(node(u"395=Modulo_39"_s))));

    click(u"GRUPO_DE_100_Hertz_(NORMAL)"_s);
    EXPECT_TRUE(node(u"MODULOS"_s)->isExpanded()) << "nothing moves under the mouse";
    arriveAt(workbench, u"U2"_s); // its window comes to the front
    EXPECT_EQ(marked(), QStringList{u"003=Tarea_1"_s});
    EXPECT_FALSE(node(u"MODULOS"_s)->isExpanded());
}

TEST_F(ExplorerTest, KeepsItsPlaceWhenTheProgramChanges) {
    click(u"003=Tarea_1"_s);
    node(u"MODULOS"_s)->setExpanded(true);
    node(u"ESTADOS"_s)->setExpanded(false);
    tree.scrollToItem(node(u"140=Rutina_10"_s));
    const int scrolled = tree.verticalScrollBar()->value();

    workbench.open.sistema.set(routineName(10), u"OTRA"_s);
    edited(workbench, Edit::Configuration);
    QApplication::processEvents();
    EXPECT_TRUE(tree.viewport()->rect().contains(tree.visualItemRect(node(u"140=Otra"_s))));
    EXPECT_EQ(tree.verticalScrollBar()->value(), scrolled);
    EXPECT_EQ(marked(), QStringList{u"003=Tarea_1"_s});
}

TEST_F(ExplorerTest, WorksByKeyboard) {
    click(u"002=Tarea_0"_s);
    QTest::keyClick(&tree, Qt::Key_Down);
    QTest::keyClick(&tree, Qt::Key_Down);
    QTest::keyClick(&tree, Qt::Key_Return);
    QTest::keyClick(&tree, Qt::Key_Home);
    QTest::keyClick(&tree, Qt::Key_Left);
    EXPECT_TRUE(node(u"PROGRAMA"_s)->isExpanded());
    QTest::keyClick(&tabs, Qt::Key_Right);
    EXPECT_EQ(opened, u"U1 U3 Y4"_s.split(u' '));

    workbench.componentes.Dispositivo = 48;
    QTest::keyClick(&tree, Qt::Key_Escape);
    EXPECT_EQ(workbench.componentes.Dispositivo, Componentes62::Nothing);
}

TEST_F(ExplorerTest, TheRightButtonOffersTheSheetsVisited) {
    click(u"002=Tarea_0"_s);
    click(u"003=Tarea_1"_s);
    const QPoint place = placeOf(u"004=Tarea_2"_s);
    prompts.reply(QStringList{u"Seleccionar Anterior ..."_s}).reply(1);
    QTest::mouseClick(tree.viewport(), Qt::RightButton, {}, place);
    QContextMenuEvent request(QContextMenuEvent::Mouse, place, tree.mapToGlobal(place));
    QApplication::sendEvent(tree.viewport(), &request);
    EXPECT_EQ(opened, u"U1 U2 U1"_s.split(u' '));
}

// A burn lets clicks through, for its own button "Parar". A menu would hold it up in mid-page.
TEST_F(ExplorerTest, TakesNoInputDuringALongCommand) {
    {
        const Busy::Scope burn = workbench.busy.begin();
        click(u"002=Tarea_0"_s);
        const QPoint place = placeOf(u"002=Tarea_0"_s);
        QContextMenuEvent request(QContextMenuEvent::Mouse, place, tree.mapToGlobal(place));
        QApplication::sendEvent(tree.viewport(), &request);
        QTest::keyClick(&tree, Qt::Key_Return);
        clickTab(Tab::Configura);
    }
    EXPECT_EQ(opened, QStringList());
    click(u"003=Tarea_1"_s);
    EXPECT_EQ(opened, QStringList{u"U2"_s});
}

TEST_F(ExplorerTest, AGroupOfPagesStaysClosedUntilTheNextClick) {
    clickTab(Tab::Configura);
    node(u"PARTE"_s)->setExpanded(false);
    click(u"Estructura"_s);
    EXPECT_TRUE(node(u"PARTE"_s)->isExpanded());
}

TEST_F(ExplorerTest, ATabAndItsWindowGoTogether) {
    openWindow(u"frmTarea"_s);
    clickTab(Tab::Configura);
    const QPointer grid = openWindow(u"frmInterfaz"_s);
    clickTab(Tab::Documenta);
    QApplication::processEvents();
    EXPECT_TRUE(!grid || grid->isHidden());
    EXPECT_TRUE(area.subWindowList().first()->isVisible()) << "sheets stay";
    EXPECT_EQ(workbench.explorer->Tabselec, Tab::Documenta);

    openWindow(u"frmDoc61"_s)->close();
    QApplication::processEvents();
    EXPECT_EQ(workbench.explorer->Tabselec, Tab::Programa);
}

TEST_F(ExplorerTest, TheToolbarGoesBack) {
    QAction &back = control<QAction>(window, u"Back"_s);
    EXPECT_FALSE(back.isEnabled());
    arriveAt(workbench, u"R3"_s);
    Saltaventana(workbench, Jump::Find);
    EXPECT_FALSE(back.isChecked());
    back.trigger();
    EXPECT_EQ(opened, QStringList{u"R3"_s});
    EXPECT_TRUE(back.isChecked());
}

TEST_F(ExplorerTest, HidesOnRequestAndInAssemblyMode) {
    control<QToolButton>(window, u"Commandquit"_s).click();
    EXPECT_FALSE(explorer.isVisible());
    control<QAction>(window, u"Explorer"_s).trigger();
    EXPECT_TRUE(explorer.isVisible());
    control<QToolButton>(window, u"Commandquit"_s).click();
    prompts.reply(QStringList{u"Ver Explorador ..."_s});
    Activar_Tipopropiedad(workbench, {}, {});
    EXPECT_TRUE(explorer.isVisible());
    for (const bool assemblyMode : {true, false}) {
        workbench.servicios.assemblyMode = assemblyMode;
        emit workbench.servicios.changed();
        EXPECT_EQ(explorer.isVisible(), !assemblyMode);
        EXPECT_EQ(control<QAction>(window, u"Explorer"_s).isEnabled(), !assemblyMode);
    }
}

TEST_F(ExplorerTest, TheSeparatorIsRememberedOnScreensOfAnySize) {
    const auto dragTo = [this](int x) {
        QWidget *handle = control<QSplitter>(window, u"Separador"_s).handle(1);
        QTest::mousePress(handle, Qt::LeftButton, {}, {0, 9});
        QMouseEvent move(QEvent::MouseMove, {0, 9}, explorer.mapToGlobal(QPointF(x, 9)),
                         Qt::NoButton, Qt::LeftButton, {});
        QApplication::sendEvent(handle, &move);
        QTest::mouseRelease(handle, Qt::LeftButton, {}, {0, 9});
        return explorer.width();
    };
    EXPECT_EQ(dragTo(20), 183);
    window.resize(3840, 2160);
    QApplication::processEvents();
    EXPECT_EQ(explorer.width(), 200);
    const int wide = dragTo(2400);
    EXPECT_NEAR(wide, 2400, 3);
    EXPECT_EQ(setting(settings, u"Posicion Separador"_s), QString::number(wide * 15));

    MDIfrmPpal61 next(workbench);
    next.resize(1024, 600);
    next.show();
    EXPECT_LE(control<QWidget>(next, u"FrmWork61"_s).width(), 1024 - 100);
    next.resize(3840, 2160);
    QApplication::processEvents();
    EXPECT_EQ(control<QWidget>(next, u"FrmWork61"_s).width(), wide);
}

} // namespace
