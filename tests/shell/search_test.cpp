#include "editor/sheet/picturetsk.h"
#include "model/program/rows.h"
#include "shell/child_area.h"
#include "shell/mdifrmppal61.h"
#include "support/controls.h"
#include "support/dialog_driver.h"
#include "support/printers.h"
#include "workbench/navigation.h"

#include <QAction>
#include <QTest>

#include <gmock/gmock.h>

namespace {

class FindingBlocks : public testing::Test, protected TestWorkbench {
protected:
    FindingBlocks() {
        window.show();
        openSample(*this, u"05_Semaforo_peatonal"_s);
        workbench.assembler = QStringLiteral(ZVD_AHC08);
    }

    QAction &action(const QString &name) { return control<QAction>(window, name); }
    Picturetsk &sheet() {
        return control<Picturetsk>(*control<ChildArea>(window, u"Ventanas"_s).activeChild(),
                                   u"Picturetsk"_s);
    }
    /// The device under the cursor, and the sheet that is open for it.
    QString place() {
        const int row = workbench.cursor.Puntero;
        if (row == 0)
            return workbench.servicios.Mensaje();
        EXPECT_EQ(sheet().segment(), segmentOfRow(programa, row));
        return u"%1 %2"_s.arg(workbench.servicios.Menuactual).arg(deviceOf(programa, row));
    }
    QStringList allHits() {
        QStringList hits{place()};
        while (workbench.cursor.Puntero > 0 && hits.size() < 20) {
            action(u"Buscar"_s).trigger();
            hits.append(place());
        }
        return hits;
    }

    MDIfrmPpal61 window{workbench};
    Programa61 &programa = workbench.open.programa;
    const QString notFound = u"NO SE ENCUENTRA EL TEXTO BUSCADO"_s;
};

TEST_F(FindingBlocks, ASearchLeadsFromHitToHitAndThenStartsAgain) {
    EXPECT_FALSE(action(u"Buscar"_s).isEnabled());
    prompts.reply(u"edido"_s);
    action(u"Buscavariable"_s).trigger();
    EXPECT_EQ(action(u"Buscar"_s).text(), u"Nueva Búsqueda Variable");
    EXPECT_EQ(workbench.cursor.Indicador, CursorMark::SearchHit);
    EXPECT_THAT(allHits(), testing::ElementsAre(u"U1 64", u"SA1 48", u"SA3 65", notFound));
    action(u"Search"_s).trigger();
    EXPECT_EQ(place(), u"U1 64");

    Seleccionamenu(workbench, u"SA2"_s);
    action(u"Buscar"_s).trigger();
    EXPECT_EQ(place(), u"SA3 65") << "it goes on from where the user stands";

    prompts.reply(u"SE APAGA LA LUZ"_s);
    action(u"Buscacomentario"_s).trigger();
    EXPECT_EQ(place(), u"SA2 65");
    const int comment = workbench.cursor.Puntero;
    workbench.componentes.Dispositivo = 76;
    emit workbench.servicios.changed();
    action(u"Buscadispositivo"_s).trigger();
    EXPECT_THAT(allHits(), testing::ElementsAre(u"SA1 76", u"SA2 76", u"SA3 76", notFound));
    QTest::keyClick(&sheet(), Qt::Key_G, Qt::ControlModifier);
    EXPECT_EQ(workbench.cursor.Puntero, comment);

    prompts.cancel();
    action(u"Buscavariable"_s).trigger();
    EXPECT_FALSE(action(u"Buscar"_s).isEnabled());
}

TEST_F(FindingBlocks, ABuildThatFailsOpensTheBlockAndSaysWhy) {
    const int row = programa.Mapa(Programa61::FirstRow, segment::firstState(0) + 2) + 1;
    const QString sound = programa.Main(Programa61::OperandValue + 1, row);
    const struct {
        QStringView operand;
        CursorMark mark;
        QStringView reason;
    } cases[] = {{u"NADIE", CursorMark::AssemblerError, u"NO EXISTE EL NOMBRE NADIE"},
                 {u"[VACIO]", CursorMark::CompileError, u"FALTA ELEGIR"}};
    for (const auto &[operand, mark, reason] : cases) {
        Seleccionamenu(workbench, u"U1"_s);
        programa.Main(Programa61::OperandValue + 1, row, operand.toString());
        edited(workbench, Edit::Blocks);
        action(u"Generarhex"_s).trigger();
        EXPECT_EQ(place(), u"SA3 64");
        EXPECT_EQ(workbench.cursor.Puntero, row);
        EXPECT_EQ(workbench.cursor.Indicador, mark);
        EXPECT_TRUE(workbench.servicios.Mensaje().contains(reason))
            << workbench.servicios.Mensaje();
    }

    programa.Main(Programa61::OperandValue + 1, row, sound);
    edited(workbench, Edit::Blocks);
    action(u"Generarhex"_s).trigger();
    EXPECT_EQ(workbench.cursor.Indicador, CursorMark::Normal);
}

} // namespace
