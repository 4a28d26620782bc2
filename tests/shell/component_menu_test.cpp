#include "menus/grid_clicks.h"
#include "samples/test_board.h"
#include "shell/child_area.h"
#include "shell/mdifrmppal61.h"
#include "support/controls.h"
#include "support/dialog_driver.h"
#include "support/drawing_bench.h"
#include "support/printers.h"
#include "workbench/component_commands.h"

#include <QAbstractButton>
#include <QAction>
#include <QApplication>
#include <QLabel>
#include <QTest>

#include <gmock/gmock.h>

namespace {

class ComponentMenu : public testing::Test, protected NewProgramBench {
protected:
    ComponentMenu() {
        window.resize(1366, 740);
        window.show();
    }

    QAction &action(const QString &name) { return control<QAction>(window, name); }
    void run(const QString &command) {
        ASSERT_TRUE(action(command).isEnabled()) << command;
        action(command).trigger();
        QApplication::processEvents();
    }
    void add(const QString &page, int row, int column) {
        Seleccionamenu(workbench, page);
        prompts.reply(QStringList{u"Agregar a Objeto ..."_s});
        rightClickCell(workbench, row, column, {});
        for (QAbstractButton *button : window.findChildren<QAbstractButton *>())
            if (button->isVisible() && button->text().remove(u'&') == u"Aceptar")
                return button->click();
        FAIL() << "No dialog has opened";
    }

    MDIfrmPpal61 window{workbench};
};

TEST_F(ComponentMenu, TheTrafficLightMovesToANewProgram) {
    const QString path = folder.filePath(u"Cruce.Zvn"_s);
    openSample(*this, u"05_Semaforo_peatonal"_s);
    prompts.reply(Prompts::Answer::Ok);
    run(u"Objetos_4"_s);
    EXPECT_EQ(prompts.asked.last(), u"Esta Opción Sólo Está Disponible para Usuarios Expertos"_s);

    workbench.open.sistema.set(cell::userProfile, u"2 Experto"_s);
    prompts.reply(path);
    run(u"Objetos_4"_s);
    const auto &banner = control<QLabel>(window, u"Textpath_1"_s);
    EXPECT_TRUE(banner.isVisible());
    EXPECT_EQ(banner.text(), u"Editando Componente  [  Cruce  ]"_s);
    for (const QString &locked : {u"Abrir"_s, u"Open"_s, u"Help"_s, u"Compilar"_s, u"Objetos_1"_s})
        EXPECT_FALSE(action(locked).isEnabled()) << locked;

    auto &area = control<ChildArea>(window, u"Ventanas"_s);
    QWidget *help = area.activeChild()->focusWidget();
    QTest::keyClick(help, Qt::Key_A, Qt::ControlModifier);
    QTest::keyClicks(help, u"Un cruce"_s);
    area.closeActiveSubWindow();
    QApplication::processEvents();
    EXPECT_EQ(workbench.servicios.Menuactual, u"C2"_s);

    add(u"C2"_s, 25, 1);
    area.closeActiveSubWindow();
    QApplication::processEvents();
    EXPECT_EQ(workbench.servicios.Menuactual, u"C2"_s) << "there is nowhere else to go";
    add(u"C4"_s, 1, 3);
    prompts.reply(path);
    run(u"Objetos_8"_s);
    EXPECT_FALSE(banner.isVisible());

    programa.marks = {};
    prompts.reply(workbench.folders.path(u"Zvs/ZVP32SYS.Zvl"_s));
    Nuevaaplicacion(workbench, u"U"_s);
    prompts.reply(path).reply(Prompts::Answer::Ok);
    run(u"Objetos_1"_s);
    EXPECT_EQ(prompts.asked.last(), u"Un cruce"_s);
    prompts.reply(folder.filePath(u"Nuevo.Zvd"_s));
    run(u"Save"_s);
    run(u"Assemble"_s);
    TestBoard board(readFile(workbench.folders.path(u"X.Sx"_s)).value(), workbench.folders);
    expectPedestrianCrossing(board);
}

TEST_F(ComponentMenu, ClosingTheProgramAsksForAComponentThatIsNotSaved) {
    using enum Prompts::Answer;
    const QString path = folder.filePath(u"Cruce.Zvn"_s);
    const auto closes = [&] {
        window.close();
        QApplication::processEvents();
        return !window.isVisible();
    };
    openSample(*this, u"05_Semaforo_peatonal"_s);
    workbench.open.sistema.set(cell::userProfile, u"2 Experto"_s);
    prompts.reply(path);
    run(u"Objetos_4"_s);
    add(u"C2"_s, 25, 1);

    prompts.reply(Cancel);
    EXPECT_FALSE(closes());
    EXPECT_EQ(prompts.asked.last(), u"Desea Guardar el Componente ?"_s);
    prompts.reply(Yes).cancel();
    EXPECT_FALSE(closes());
    prompts.reply(Yes).reply(path).reply(No);
    EXPECT_TRUE(closes());
    EXPECT_TRUE(QFile::exists(path));
}

TEST_F(ComponentMenu, CancellingAsksForAComponentThatIsNotSaved) {
    openSample(*this, u"05_Semaforo_peatonal"_s);
    workbench.open.sistema.set(cell::userProfile, u"2 Experto"_s);
    prompts.reply(folder.filePath(u"Cruce.Zvn"_s));
    run(u"Objetos_4"_s);
    add(u"C2"_s, 25, 1);

    prompts.reply(Prompts::Answer::Cancel);
    run(u"Objetos_5"_s);
    EXPECT_TRUE(editsComponent(workbench));
    prompts.reply(Prompts::Answer::No);
    run(u"Objetos_5"_s);
    EXPECT_FALSE(editsComponent(workbench));
}

TEST_F(ComponentMenu, TheDeviceOfASavedComponentPastesItWhereItIsPut) {
    constexpr int savedComponent = 176, delay = 68;
    startProgram();
    QApplication::processEvents();
    componentes.Dispositivo = savedComponent;
    prompts.reply(workbench.folders.path(u"Zvo/Pulsacion_larga.Zvo"_s)).reply(Prompts::Answer::Ok);
    prompts.reply(0).reply(0).reply(0).reply(u"15"_s);
    ScriptedOperandChooser chooser;
    pressOnSheet(workbench, belowAll());
    releaseOnSheet(workbench, belowAll(), chooser);
    EXPECT_EQ(drawn(), QString::number(delay));
    EXPECT_EQ(workbench.open.sistema.Interfaz(0, row::constants + 1), u"15"_s);
}

} // namespace
