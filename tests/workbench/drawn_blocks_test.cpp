#include "model/program/rows.h"
#include "model/program/segment_lists.h"
#include "support/grid_driver.h"
#include "workbench/commands.h"
#include "workbench/navigation.h"
#include "workbench/program_edits.h"

// Every block that was drawn is in the image, or the build says why not.

namespace {

struct DrawnBlocks : GridDriver {
    using GridDriver::GridDriver;

    QByteArray image() {
        programa.marks.Compilable = true;
        EXPECT_FALSE(Generarcodhex(workbench)) << workbench.servicios.Mensaje().toStdString();
        return readFile(workbench.folders.path(u"X.Sx"_s)).value_or(QByteArray());
    }
    /// The block that the build refuses, and what it says.
    std::pair<int, QString> refusal() {
        programa.marks.Compilable = true;
        const auto failure = Generarcodhex(workbench);
        return {workbench.compila.result().failedRow, failure ? failure->message : QString()};
    }
};

/// A place in a list of names that is opened and left without one, and the same in a stored file.
TEST(DrawnBlocks, AGapInAListHidesNone) {
    const struct {
        const char *sample, *page;
        int row, column;
        SegmentList list;
    } cases[] = {{"04_Arranque_de_motor", "C4", 2, 3, {SheetKind::NormalTask}},
                 {"10_Esclavo_Modbus", "C4", 2, 3, {SheetKind::NormalTask}},
                 {"05_Semaforo_peatonal", "C3", 2, 1, {SheetKind::State}},
                 {"09_Cerradura_con_clave", "C3", 3, 1, {SheetKind::State}}};
    for (const auto &[sample, page, row, column, list] : cases) {
        SCOPED_TRACE(sample);
        DrawnBlocks user(QString::fromUtf8(sample));
        const QByteArray image = user.image();
        const QStringList names = namesOf(user.sistema, list);

        user.open(page);
        user.page.moveTo(row, column);
        insertAtCursor(user.workbench);
        ASSERT_EQ(namesOf(user.sistema, list).size(), row - 1);
        EXPECT_TRUE(user.image() == image);
        EXPECT_EQ(namesOf(user.sistema, list), names);

        insertAtCursor(user.workbench);
        user.workbench.page->editing = false;
        ASSERT_TRUE(Guardarprograma(user.workbench, Save::Here));
        ASSERT_TRUE(Abrirprograma(user.workbench, user.workbench.servicios.path));
        EXPECT_EQ(namesOf(user.sistema, list), names);
        EXPECT_TRUE(user.image() == image);
    }
}

/// Undoing brings back blocks whose name is gone by then.
TEST(DrawnBlocks, WithoutANameAreRefusedAndWithinReach) {
    const struct {
        const char *page;
        int row, column;
        SegmentList list;
        int entry;
        const char *toldPage;
    } cases[] = {{"C4", 2, 3, {SheetKind::NormalTask}, 1, "TAREAS"},
                 {"C4", 2, 1, {SheetKind::EarlyTask}, 1, "TAREAS"},
                 {"C3", 5, 1, {SheetKind::State}, 4, "ESTADOS"},
                 {"C2", 14, 1, {SheetKind::Routine}, 0, "ESTRUCTURA"},
                 {"C5", 1, 1, {SheetKind::Module}, 0, "FUNCIONALES"}};
    for (const auto &[page, row, column, list, entry, toldPage] : cases) {
        SCOPED_TRACE(testing::Message() << page << ' ' << column);
        DrawnBlocks user(u"05_Semaforo_peatonal"_s);
        Programa61 &programa = user.programa;
        const int segment = list.segment(entry);
        user.sistema.set(cell::firstFastTask, u"PRIMERA"_s);

        user.open(page);
        user.type(row, column, "BORRADA");
        TextTable block(Programa61::Campos, 1);
        const int source = programa.Mapa(Programa61::FirstRow, segment::normalTasks);
        for (int cell = 0; cell < Programa61::Campos; ++cell)
            block.set(cell, 0, programa.Main(cell, source));
        const int place = programa.Mapa(Programa61::FirstRow, segment);
        ASSERT_TRUE(Insertarsegmento(programa, block, place, segment));
        const QString key = projectTree(user.workbench).keyOfSegment(segment);
        user.workbench.undo.push({programa, key});
        ASSERT_TRUE(Borrarsegmento(programa, place, place, segment));
        user.type(row, column, "");
        ASSERT_EQ(projectTree(user.workbench).keyOfSegment(segment), u"");

        undoChange(user.workbench);
        EXPECT_EQ(projectTree(user.workbench).keyOfSegment(segment), key);
        const auto [refused, told] = user.refusal();
        EXPECT_EQ(refused, place);
        EXPECT_TRUE(told.contains(u"FALTA UN NOMBRE EN LA PAGINA "_s + QString::fromUtf8(toldPage)))
            << told;
        user.type(row, column, "DEVUELTA");
        if (list.kind == SheetKind::Routine)
            user.prompts.reply(Prompts::Answer::Ok); // nothing calls it
        user.image();
    }
}

} // namespace
