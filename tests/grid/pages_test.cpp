#include "grid/cell_kinds.h"
#include "grid/page_binding.h"
#include "model/configuration/symbol_areas.h"
#include "model/program/name_uses.h"
#include "platform/numbers.h"
#include "support/grid_driver.h"
#include "support/no_ports.h"
#include "workbench/commands.h"

#include <QRandomGenerator>

namespace {

template<typename Visit>
void forEachCell(const Paginaconfiguracion &layout, const Visit &visit) {
    for (int row = layout.Primerafila; row <= layout.Ultimafila; ++row)
        for (int column = layout.Primeracolumna(); column <= layout.Ultimacolumna(); ++column)
            visit(row, column);
}

TEST(GridPages, EachShowsItsRowsOfTheTable) {
    // For each column the row of the table whose cell 4 stands in grid row 5; "-": none.
    const QMap<QString, std::string> expected{{u"B1"_s, "- 55 56"},
                                              {u"B2"_s, "- 70"},
                                              {u"C1"_s, "- 45 46"},
                                              {u"C2"_s, "- 41 42 43"},
                                              {u"C4"_s, "- 120 - 63 64"},
                                              {u"C5"_s, "- 36 109"},
                                              {u"C6"_s, "- 121 122"},
                                              {u"D1"_s, "- 23 24 25 26"},
                                              {u"D2"_s, "31 32 - 33 34 -"},
                                              {u"D4"_s, "83 84 85 86"},
                                              {u"D5"_s, "99 100 - 101 102 -"},
                                              {u"E1"_s, "- 47 48"},
                                              {u"E2"_s, "- 59 60"},
                                              {u"E3"_s, "- 44"},
                                              {u"E4"_s, "- 35 - 37 38"},
                                              {u"E5"_s, "- 39 40"},
                                              {u"E6"_s, "- 17 18 19 20 21 22"},
                                              {u"E7"_s, "- 53"},
                                              {u"E8"_s, "- 61 62"},
                                              {u"E9"_s, "- 54"},
                                              {u"E10"_s, "- 69"},
                                              {u"E11"_s, "- 81"},
                                              {u"E12"_s, "- 82"},
                                              {u"F3"_s, "- 65 66"},
                                              {u"F4"_s, "49 50 51 52"},
                                              {u"F6"_s, "87 88 89 90"},
                                              {u"G1"_s, "- 57 58"},
                                              {u"G2"_s, "- 71 72"},
                                              {u"G3"_s, "- 77 78 79 80"},
                                              {u"G4"_s, "- 107 108"},
                                              {u"X1"_s, "- 110"}};
    for (const auto &[key, rows] : expected.asKeyValueRange()) {
        QStringList shown;
        for (int column = 0; column <= layoutOf(key).Ultimacolumna(); ++column) {
            const auto bound = boundPlace(layoutOf(key), 5, column);
            shown += bound && bound->place.cell == 4 ? decimal(bound->place.row) : u"-"_s;
        }
        EXPECT_EQ(shown.join(u' ').toStdString(), rows) << qPrintable(key);
    }

    const struct {
        QString key;
        int row, column;
        NamePlace place;
    } others[] = {{u"C3"_s, 0, 2, {{25, 41}}},   {u"C3"_s, 32, 8, {{31, 7}, true}},
                  {u"C3"_s, 33, 4, {{37, 74}}},  {u"D3"_s, 0, 1, {{0, 27}}},
                  {u"D3"_s, 35, 8, {{35, 106}}}, {u"E6"_s, 36, 6, {{35, 22}}},
                  {u"F1"_s, 0, 1, {{0, 1}}},     {u"F2"_s, 1, 8, {{34, 16}}},
                  {u"F5"_s, 33, 2, {{32, 92}}}};
    for (const auto &[key, row, column, place] : others)
        EXPECT_EQ(boundPlace(layoutOf(key), row, column), place) << qPrintable(key) << row;
    EXPECT_EQ(configurationPages().size(), 37);
}

TEST(GridPages, StoreEveryCellInAPlaceOfItsOwnAndShowItAgain) {
    GridDriver user;
    const QList<int> freeText{50, 52, 65, 66, 71, 88, 90};
    for (const Paginaconfiguracion &layout : configurationPages()) {
        user.open(layout.key);
        Sistema61 stored = user.sistema, expected = user.sistema;
        GridPage page = user.page;
        forEachCell(layout, [&](int row, int column) {
            if (const auto bound = boundPlace(layout, row, column)) {
                const QString text =
                    decimal(row * 100 + column) + (row < 2 || row > 32 ? u""_s : u"ñ"_s);
                page.set(row, column, text);
                setTextAt(expected, *bound,
                          freeText.contains(bound->place.row) ? text : upper(text));
            }
        });
        Gridtoarray(stored, page);
        EXPECT_TRUE(stored == expected) << qPrintable(layout.key);

        Arraytogrid(stored, user.page);
        forEachCell(layout, [&](int row, int column) {
            EXPECT_EQ(upper(user.page.text(row, column)), upper(page.text(row, column)))
                << qPrintable(layout.key);
        });
    }
}

TEST(GridPages, OpeningThemAllChangesNoImage) {
    for (const QString &sample :
         {u"01_Parpadeo"_s, u"02_Luz_de_escalera"_s, u"03_Contador_de_piezas"_s,
          u"04_Arranque_de_motor"_s, u"05_Semaforo_peatonal"_s}) {
        GridDriver user(sample);
        const auto image = [&] {
            Actualizable(user.programa.marks, u"_EC");
            EXPECT_FALSE(Generarcodhex(user.workbench));
            return readFile(user.workbench.folders.path(u"X.Sx"_s)).value_or(QByteArray());
        };
        const QByteArray before = image();
        user.programa.marks = {};
        for (const Paginaconfiguracion &layout : configurationPages())
            user.open(layout.key);
        EXPECT_FALSE(user.programa.marks.Modificado);
        for (const Paginaconfiguracion &layout : configurationPages()) {
            user.open(layout.key);
            changePage(user.workbench, [] {});
        }
        EXPECT_FALSE(before.isEmpty());
        EXPECT_EQ(image(), before) << qPrintable(sample);
    }
}

TEST(GridPages, ACommitKeepsWhatOthersWroteMeanwhile) {
    GridDriver user;
    user.open("B1");
    user.sistema.set(cell::serialNumber, u"0042"_s);
    user.prompts.reply(Prompts::Answer::Ok); // it has a bootloader, which waits so long
    user.type(3, 2, "10");
    EXPECT_EQ(user.stored(cell::serialNumber), "0042");
    EXPECT_EQ(user.stored(cell::startDelay), "10");
}

TEST(GridPages, ANewNameFollowsIntoEveryCellThatRefersToIt) {
    GridDriver user;
    int references = 0;
    for (const Paginaconfiguracion &layout : configurationPages())
        forEachCell(layout, [&](int row, int column) {
            const CellKind kind = kindOfCell(user.sistema, layout, row, column);
            if (sourceOf(kind).isEmpty())
                return;
            const Cell place = boundPlace(layout, row, column)->place;
            const QString brackets = kind == CellKind::Constant ? u"(%1)"_s : u"%1"_s;
            user.sistema.set(place, brackets.arg(u"VIEJO"_s));
            Reemplazaconfigura(user.sistema, brackets.arg(u"VIEJO"_s), brackets.arg(u"NUEVO"_s));
            EXPECT_EQ(user.sistema[place], brackets.arg(u"NUEVO"_s))
                << place.cell << ", " << place.row;
            ++references;
        });
    EXPECT_GT(references, 100);

    user.sistema.set(cell::dataSheet, u"DWVIEJO"_s);
    user.sistema.set(cell::sampler, u"10 SUBRUTINA =>VIEJO"_s);
    Reemplazaconfigura(user.sistema, u"VIEJO"_s, u"NUEVO"_s);
    EXPECT_EQ(user.stored(cell::dataSheet), "DWNUEVO");
    EXPECT_EQ(user.stored(cell::sampler), "10 SUBRUTINA =>NUEVO");
}

/// Dismisses whatever it is asked.
struct Dismissing : ScriptedPrompts {
    Answer message(const Message &) override { return Answer::Ok; }
    std::optional<QString> input(const Input &) override { return {}; }
};

/// ZVD_GRID_ROUNDS=n makes it n times as long.
TEST(GridPages, NoTypedTextMakesADocumentThatDoesNotOpenAsItWas) {
    const QStringList pieces =
        u"| |0|1|7|-3|1e308|1e-300|99999999999|&HFFFF|a|Ñ|:|::|\\|\\F|@|!|<|>>|,|(|[|]|\t|\r\n|{|}|"
        u"========|_IRQ|\"|;|€|\u03A9|\x1A"_s.split(u'|')
        << QString(QChar(0)) << QString(300, u'X');
    TestWorkbench files;
    openSample(files, u"05_Semaforo_peatonal"_s);
    Dismissing prompts;
    Workbench workbench(files.folder.path(), files.settings, prompts);
    unplugAll(workbench.ports, files.folder);
    const QString sample = files.workbench.servicios.path;
    QRandomGenerator random(21);
    for (int round = 0; round < std::max(1, qEnvironmentVariableIntValue("ZVD_GRID_ROUNDS"));
         ++round)
        for (const Paginaconfiguracion &layout : configurationPages()) {
            workbench.open.programa.marks = {};
            ASSERT_TRUE(Abrirprograma(workbench, sample));
            openPage(workbench, layout.key);
            GridPage &page = *workbench.page;
            forEachCell(layout, [&](int row, int column) {
                page.moveTo(row, column);
                const Cell place = currentTableCell(page);
                if (!boundPlace(layout, row, column) || place == cell::portNumber
                    || place == cell::dedicatedPort || random.bounded(layout.Ultimacolumna()) > 0)
                    return;
                QString text;
                for (int count = random.bounded(4); count >= 0; --count)
                    text += pieces[random.bounded(int(pieces.size()))];
                commitText(workbench, text);
            });
            const Sistema61 typed = workbench.open.sistema;
            workbench.servicios.path = files.folder.filePath(u"azar.Zvd"_s);
            ASSERT_TRUE(Guardarprograma(workbench, Save::Here)) << qPrintable(layout.key);
            ASSERT_TRUE(Abrirprograma(workbench, files.folder.filePath(u"azar.Zvd"_s)))
                << qPrintable(layout.key);
            const Sistema61 reopened = workbench.open.sistema;
            Compilar(workbench); // it may well refuse
            if (layout.key.front() != u'D' && layout.key.front() != u'F')
                continue; // opening gives settings their defaults and limits
            forEachCell(layout, [&](int row, int column) {
                if (const auto bound = boundPlace(layout, row, column)) {
                    EXPECT_EQ(textAt(reopened, *bound), textAt(typed, *bound))
                        << qPrintable(layout.key);
                }
            });
        }
}

} // namespace
