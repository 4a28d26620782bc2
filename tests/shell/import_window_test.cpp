#include "components/task_places.h"
#include "model/program/placement.h"
#include "project/document_file.h"
#include "samples/test_board.h"
#include "shell/import_window.h"
#include "shell/mdifrmppal61.h"
#include "support/controls.h"
#include "support/drawing_bench.h"
#include "support/next_box.h"
#include "support/printers.h"

#include <QAction>
#include <QKeyEvent>
#include <QPushButton>
#include <QTest>
#include <QTreeWidget>

#include <gtest/gtest.h>

namespace {

using Kind = ImportRow::Kind;

TEST(ImportWindow, ClicksAndKeysChangeWhatHappensToAPart) {
    Import import;
    import.rows = {{.kind = Kind::Group, .text = u"CONFIGURACION   ."_s},
                   {.kind = Kind::Configuration, .text = u"461F-EVENTOS"_s},
                   {.kind = Kind::Separator, .text = u"----------"_s},
                   {.kind = Kind::Task,
                    .text = u"002T_PESAR"_s }};
    ImportWindow window(import, nullptr);
    auto &list = *window.findChild<QTreeWidget *>(u"Gridcfg"_s);
    auto &accept = *window.findChild<QPushButton *>(u"Commandimportar"_s);
    const auto modes = [&] {
        QStringList shown;
        for (int row = 0; row < list.topLevelItemCount(); ++row)
            shown.append(list.topLevelItem(row)->text(0));
        return shown;
    };
    EXPECT_FALSE(accept.isEnabled());

    window.show();
    const QPoint title = list.visualItemRect(list.topLevelItem(0)).center();
    QTest::mouseClick(list.viewport(), Qt::LeftButton, {}, title);
    EXPECT_EQ(modes(), QStringList({u"Reemplaza"_s, u"Reemplaza"_s, {}, {}}));
    QTest::mouseDClick(list.viewport(), Qt::LeftButton, {}, title); // a quick second click
    QTest::mouseRelease(list.viewport(), Qt::LeftButton, {}, title);
    EXPECT_EQ(modes(), QStringList({u"Complementa"_s, u"Complementa"_s, {}, {}}));

    list.setCurrentItem(list.topLevelItem(3));
    for (const QString &mode : {u"Reemplaza"_s, u"Adiciona"_s}) {
        QKeyEvent space(QEvent::KeyPress, Qt::Key_Space, Qt::NoModifier);
        QCoreApplication::sendEvent(&list, &space);
        EXPECT_EQ(modes().last(), mode);
    }
    EXPECT_EQ(import.rows[3].mode, ImportMode::Adiciona);
    EXPECT_TRUE(accept.isEnabled());
}

/// A fast task that calls a module, which calls an assembler routine.
TEST(ImportCommand, ATaskWorksInAnotherProgramWithAllThatItCalls) {
    NewProgramBench bench;
    Workbench &workbench = bench.workbench;
    const auto addCall = [&](int segment, const QString &called) {
        constexpr int callRoutine = 36;
        bench.programa.Tarea = segment;
        const int row = bench.programa.Mapa(Programa61::LastRow, segment) + 1;
        Pega(bench.programa, workbench.open.sistema, bench.componentes, callRoutine, row,
             level::first);
        bench.programa.Main(Programa61::OperandValue, row, u"[VERDADERO]"_s);
        bench.programa.Main(Programa61::OperandValue + 1, row, called);
    };
    bench.startProgram();
    workbench.open.sistema.set(cell::firstFastTask, u"VIGILAR"_s);
    workbench.open.sistema.set(moduleName(0), u"NNN:AVISO"_s);
    workbench.open.programa.Rutinas += u"\r\n;*** ENCENDER ***\r\nENCENDER:\r\n\t\tBSET\t7,$05"
                                       "\r\n\t\tBSET\t7,$01\r\n\t\tRTS\r\n"_s;
    addCall(segment::fastTask(0), u"AVISO"_s);
    addCall(segmentNamedIn(moduleName(0)).value(), u"ENCENDER"_s);
    const QString path = bench.folder.filePath(u"Aviso.Zvd"_s);
    ASSERT_TRUE(Guardaprincipal(path, workbench.open, workbench.build));

    bench.startProgram();
    MDIfrmPpal61 window(workbench);
    window.show();
    bench.prompts.reply(path);
    inNextBox([](QWidget &box) {
        auto &list = control<QTreeWidget>(box, u"Gridcfg"_s);
        for (const QString &part :
             {u"VIGILAR"_s, u"NNN:AVISO"_s, u"RUTINAS_ASM"_s, u"RUTINAS_ASM"_s}) {
            const QList<QTreeWidgetItem *> found = list.findItems(part, Qt::MatchExactly, 1);
            ASSERT_EQ(found.size(), 1) << part;
            list.scrollToItem(found.first());
            QTest::mouseClick(list.viewport(), Qt::LeftButton, {},
                              list.visualItemRect(found.first()).center());
        }
        control<QAbstractButton>(box, u"Commandimportar"_s).click();
    });
    control<QAction>(window, u"Importasegmentos"_s).trigger();
    EXPECT_EQ(workbench.servicios.Mensaje(), u"SEGMENTOS IMPORTADOS");

    workbench.servicios.path = path;
    ASSERT_FALSE(Generarcodhex(workbench)) << workbench.servicios.Mensaje();
    TestBoard board(readFile(workbench.folders.path(u"X.Sx"_s)).value(), workbench.folders);
    EXPECT_EQ(board.lights(), "7");
}

} // namespace
