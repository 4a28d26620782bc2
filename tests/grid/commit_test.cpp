#include "grid/list_entries.h"
#include "grid/page_keys.h"
#include "model/configuration/symbol_areas.h"
#include "platform/settings.h"
#include "support/blocks.h"
#include "support/grid_driver.h"
#include "support/project_tree.h"
#include "tasks/sequences.h"

namespace {

struct GridCommit : testing::Test, GridDriver {};

TEST_F(GridCommit, ThePagesRulesDecideWhatACellTakes) {
    const struct {
        const char *key;
        int row, column;
        const char *before, *typed, *after;
        int otherRow = -1, otherColumn = -1;
        const char *other = "";
    } cases[] = {
        {"E9", 1, 1, "", "a\tñ\r\no", "AÑO"},
        {"F3", 1, 1, "", "Hola", "Hola"},
        {"G2", 9, 1, "", "Mio", "Mio"},
        {"G2", 1, 2, "", "nota", ";NOTA"},
        {"G2", 1, 2, "", ";nota", ";NOTA"},
        {"B1", 2, 1, "ZVP32SYS", "OTRO", "ZVP32SYS"},
        {"B1", 2, 2, "1", "1_IRQ", "1"},
        {"B1", 10, 2, "2L", "0.5", "2L"},
        {"C2", 1, 2, "100", "300", "333"},
        {"C2", 1, 1, "1000", "7000", "7001"},
        {"C2", 1, 1, "1000", "9000000", "9000000"},
        {"C2", 1, 2, "100", "200 Hz", "200"},
        {"C2", 1, 1, "1000", "", "1000"},
        {"C1", 10, 1, "INICIO", "", "INICIO"},
        {"E2", 32, 2, "VISUAL", "", "VISUAL"},
        {"E1", 2, 2, "1000", "sys", "SYS"},
        {"C3", 1, 3, "", "SUELTO", ""},
        {"C5", 1, 1, "AXN:UNO", "dos", "AXN:DOS"},
        {"C5", 1, 1, "AXN:UNO", "uno", "AXN:UNO"},
        {"C6", 1, 1, "", "1", "1 FORZAR AJUSTES"},
        {"C6", 1, 1, "", "", "0 NO FORZAR AJUSTE"},
        {"C6", 2, 1, "<KV:01031>X", "Peso", "<KV:01031>Peso"},
        {"D1", 1, 1, "2: TOTAL", "total", "2: TOTAL"},
        {"D1", 9, 1, "", "nueva", "1: NUEVA"},
        {"D3", 1, 1, "", " orden ", "ORDEN"},
        {"D2", 1, 1, "5....[1 SEG.] / 3", "8", "8....[1 SEG.] / 3"},
        {"D2", 1, 1, "5....[1 SEG.] / 3", "5....[1/10 seg.] / 3", "5....[1/10 SEG.] / 2"},
        {"D2", 1, 1, "5....[1 SEG.] / 3", "5....[1 SEG.] / 2", "5....[1/10 SEG.] / 2"},
        {"D2", 1, 1, "5", "8 [1 SEG.]", "8....[1 SEG.] / 3"},
        {"D4", 1, 0, "", "campo", "CAMPO", 1, 1, "4"},
        {"F4", 1, 2, "", "campo", "CAMPO", 1, 3, "16:"},
        {"F4", 1, 3, "16:", "40", "40:"},
        {"F4", 1, 3, "16:", "$20:Hola", "32:Hola"},
        {"F4", 1, 3, "16:", "Hola", "4:Hola"},
        {"F4", 1, 3, "16:", "\\3F\\06", "2:\\3F\\06"},
        {"F4", 1, 3, "16:", "8:Hola", "8:Hola"},
        {"F4", 1, 3, "4:Hola", "4:Hola mundo", "10:Hola mundo"},
        {"F4", 1, 3, "16:", "::\\01\\2C", "1::\\01\\2C"},
        {"F4", 1, 3, "16:", "(00A0):", "(00A0):"},
        {"E1", 7, 1, "", "1000", "1024", 7, 2, "5"},
        {"E2", 5, 2, "", "4", "4", 23, 2, "75 {ASCII}"},
        {"E2", 1, 1, "", "16", "16", 23, 2, "32 {ASCII}"},
        {"E5", 2, 1, "1", "999", "127"},
        {"E6", 30, 4, "", "rele ", "RELE", 30, 6, "4 SALIDA"},
        {"F1", 2, 3, "", "5", "5", 0, 3, "TABLA_03"},
        {"F5", 2, 3, "", "5", "5", 0, 3, "TABLA_11"},
        {"F2", 2, 3, "", "5", "5", 0, 3, "TABLA_19"},
        {"F1", 0, 1, "", "seg:\\3F\\06", "SEG", 3, 1, "6"},
        {"F1", 0, 1, "", "seg:ab", "SEG", 3, 1, "98"},
        {"X1", 8, 1, "", "300", "AUTO"},
        {"X1", 8, 1, "", "1255", "255"},
        {"X1", 9, 1, "", "123456", "3456"},
        {"X1", 9, 1, "", "9000", "5000"},
        {"X1", 9, 1, "1", "", "200"},
        {"X1", 13, 1, "", "500000", "16000000"},
        {"X1", 14, 1, "1", "", ""},
        {"X1", 19, 1, "", "9600", "19200"},
        {"X1", 23, 1, "1", "", "1200,N,8,2"},
        {"X1", 25, 1, "", "no_com", "NO_COM"},
    };
    setSymbol(sistema, SymbolArea::Constants, 0, {u"AJUSTADA"_s, u"5"_s});
    const Sistema61 start = sistema;
    for (const auto &[key, row, column, before, typed, after, otherRow, otherColumn, other] :
         cases) {
        SCOPED_TRACE(std::string(key) + " " + typed);
        sistema = start;
        programa.marks = {};
        open(key);
        const NamePlace place = *boundPlace(layoutOf(page.key), row, column);
        setTextAt(sistema, place, QString::fromUtf8(before));
        if (page.key == pageKey::converter)
            prompts.reply(Prompts::Answer::Ok); // what a measure would become is told
        type(row, column, typed);
        EXPECT_EQ(text(row, column), after);
        EXPECT_EQ(upper(textAt(sistema, place)), upper(QString::fromUtf8(after)));
        EXPECT_EQ(text(otherRow, otherColumn), other);
        EXPECT_TRUE(programa.marks.Modificado && programa.marks.Compilable);
    }
}

TEST_F(GridCommit, TheLengthOfAVectorIsANumber) {
    open("D4");
    type(1, 0, "recetas");
    for (const auto &[typed, length] : {std::pair("$10", "16"), {"0", "16"}, {"8", "8"}}) {
        type(1, 1, typed);
        EXPECT_EQ(text(1, 1), length) << typed;
    }
    for (const char *typed : {"$1O", "(TOPE)", "2 * 8", "1.000"}) {
        prompts.asked.clear();
        prompts.reply(Prompts::Answer::Ok);
        type(1, 1, typed);
        EXPECT_EQ(text(1, 1), "8");
        EXPECT_EQ(prompts.asked,
                  QStringList{u"%1 No Es un Número Entero"_s.arg(QLatin1StringView(typed))});
    }
}

/// It would be the address of a port.
TEST_F(GridCommit, TheByteOfFlagsIsNoNumber) {
    open("D3");
    type(0, 1, "ordenes");
    for (const char *typed : {"5", "$64"}) {
        prompts.reply(Prompts::Answer::Ok);
        type(0, 1, typed);
        EXPECT_EQ(text(0, 1), "ORDENES");
    }
}

TEST_F(GridCommit, TheUserHearsThatAClockTellsAnotherTime) {
    programa.Main(Programa61::OperandValue, 1, u"3,CLOCK_"_s);
    open("C1");
    for (const char *sameTime : {"SEGUNDO", "1 SEG."})
        type(14, 1, sameTime);
    EXPECT_EQ(prompts.asked, QStringList());
    prompts.reply(Prompts::Answer::Ok);
    type(14, 1, "60 SEG.");
    EXPECT_EQ(prompts.asked,
              QStringList{u"Hay Temporizadores que Contaban con 1 SEG. y Ahora Cuentan con "
                          "60 SEG.: Revise sus Tiempos"_s});
    type(14, 1, "1 MIN.");
    type(15, 1, "1 HORA"); // nobody counts by it

    sistema.Interfaz(0, row::constants, u"PAUSA"_s); // has a clock of its own
    sistema.Interfaz(0, row::constants + 1, u"7....[1 MIN.] / 3"_s);
    programa.Main(Programa61::OperandValue, 1, {});
    programa.Main(Programa61::OperandType + 2, 1, u"2KT"_s);
    programa.Main(Programa61::OperandValue + 1, 1, u"(PAUSA)"_s);
    programa.Main(Programa61::OperandValue + 2, 1, u"4,CLOCK_"_s);
    for (const char *otherTime : {"60 MIN.", "90 MIN."})
        type(15, 1, otherTime);
    EXPECT_EQ(prompts.asked.size(), 1);
}

/// A full tank of 200 would never be above 150.
TEST_F(GridCommit, TheUserHearsThatAFormatCutsHisScale) {
    sistema.Interfaz(0, row::converter, u"TANQUE"_s);
    sistema.Interfaz(3, row::converter, u"200"_s);
    open("E5");
    page.moveTo(2, 2);
    putValue(workbench, u"2 No Signado de 16 bits"_s);
    EXPECT_EQ(prompts.asked, QStringList());
    prompts.reply(Prompts::Answer::Ok);
    putValue(workbench, u"1 Signado de 8 bits"_s);
    EXPECT_EQ(prompts.asked, QStringList{u"No Cabe en el Formato: 200 Queda en 127"_s});
    putValue(workbench, u"2 No Signado de 16 bits"_s);
    type(4, 1, "255"); // which another format ends at
    page.moveTo(2, 2);
    prompts.reply(Prompts::Answer::Ok);
    putValue(workbench, u"1 Signado de 8 bits"_s);
    EXPECT_EQ(prompts.asked.last(), u"No Cabe en el Formato: 255 Queda en 127"_s);
    putValue(workbench, u"3 Signado de 16 bits"_s);
    type(4, 2, "-32767"); // where this one ends
    page.moveTo(2, 2);
    prompts.reply(Prompts::Answer::Ok);
    putValue(workbench, u"0 No Signado de 8 bits"_s);
    EXPECT_EQ(prompts.asked.last(), u"No Cabe en el Formato: -32767 Queda en 0"_s);

    type(8, 1, "200"); // of the next channel, which has no variable yet
    page.moveTo(6, 2);
    prompts.reply(Prompts::Answer::Ok);
    putValue(workbench, u"2 No Signado de 16 bits"_s);
    EXPECT_THAT(prompts.asked.last().toStdString(), testing::EndsWith("Elija Primero la Variable"));
}

TEST_F(GridCommit, ATimeNeedsAClockOfTheProgram) {
    open("D2");
    type(1, 1, "8....[1 SEG.]");
    for (const char *typed : {"8....[1 HORA]", "8....[1 SEG.] / 9", "8....1/10", "....[1 SEG.]"}) {
        prompts.reply(Prompts::Answer::Ok);
        type(1, 1, typed);
        EXPECT_EQ(text(1, 1), "8....[1 SEG.] / 3") << typed;
    }
}

/// The timers' dialog counts in it, before any build.
TEST_F(GridCommit, TheBusFollowsANewOscillatorAtOnce) {
    open("B1");
    prompts.reply(Prompts::Answer::Ok); // the bootloader has to be burned anew
    type(7, 1, "19660800");
    EXPECT_EQ(text(8, 2), "4915200");
}

TEST_F(GridCommit, AGroupThatWouldRunTooFastKeepsItsFrequency) {
    open("C2");
    type(1, 2, "100");
    prompts.reply(Prompts::Answer::Ok);
    type(1, 2, "400");
    EXPECT_EQ(text(1, 2), "100");
}

TEST_F(GridCommit, AFrequencyThatWouldBeReadAsAnotherOneIsRefused) {
    const struct {
        const char *page;
        int row, column;
        const char *typed;
    } cases[] = {
        {"E1", 2, 2, "1 kHz"}, {"E1", 2, 2, "1,000"}, {"C2", 1, 2, "0,5"}, {"C2", 1, 1, "2.000"}};
    for (const auto &[page, row, column, typed] : cases) {
        open(page);
        if (column == 1) // the fast group, which takes the normal one along
            prompts.reply(Prompts::Answer::Ok);
        type(row, column, "100");
        const std::string before = text(row, column);
        prompts.reply(Prompts::Answer::Ok);
        type(row, column, typed);
        EXPECT_EQ(text(row, column), before) << typed;
    }
    open("B1");
    const std::string crystal = text(7, 2);
    prompts.reply(Prompts::Answer::Ok);
    type(7, 2, "9.8304 MHz");
    EXPECT_EQ(text(7, 2), crystal);
    const std::string oscillator = text(7, 1);
    prompts.reply(Prompts::Answer::Ok);
    type(7, 1, "32768"); // the crystal's
    EXPECT_EQ(text(7, 1), oscillator);
}

TEST_F(GridCommit, WhoTypesOnWithTabOverwritesNothing) {
    open("D4");
    page.moveTo(1, 0);
    for (const char *typed : {"vec", "5", "otro", "6", "ter", "7"}) {
        page.typed = QString::fromLatin1(typed);
        stepToCell(workbench, Direction::Right);
    }
    EXPECT_EQ(symbolsOf(sistema, SymbolArea::Vectors),
              QList({Symbol{u"VEC"_s, u"5"_s}, {u"OTRO"_s, u"6"_s}, {u"TER"_s, u"7"_s}}));
}

TEST_F(GridCommit, AVectorIsErasedWithItsLength) {
    open("D4");
    for (int row = 1; row <= 3; ++row)
        type(row, 0, u"V%1"_s.arg(row));
    type(1, 0, "");
    selectCells(workbench, 2, 3, 0);
    rightClick(2, 0, "Borrar");
    for (int row = 1; row <= 3; ++row)
        EXPECT_EQ(text(row, 0) + text(row, 1), "") << row;
}

/// In whichever order they get one, and also when the user looks something up in between.
TEST_F(GridCommit, AValueWaitsForItsName) {
    for (const auto &[key, names] : {std::pair("D2", 0), {"D4", 0}, {"F4", 0}, {"G3", 1}}) {
        const auto name = [&, column = names](int row) {
            type(row, column, u"%1_%2"_s.arg(page.key).arg(row));
        };
        open(key);
        for (int row = 1; row <= 3; ++row)
            type(row, names + 1, u"1%1"_s.arg(row));
        name(2);
        name(1);
        open("B1");
        open(key);
        name(3);
        EXPECT_EQ(text(1, names + 1).substr(0, 2) + text(2, names + 1).substr(0, 2)
                      + text(3, names + 1).substr(0, 2),
                  "111213")
            << key;
    }
}

/// A build puts its own vector behind the user's, who is about to type a length.
TEST_F(GridCommit, TheCursorStaysWithAnEntryThatABuildMoves) {
    open("D4");
    type(1, 0, "uno");
    type(2, 0, "dos");
    page.moveTo(2, 1);
    setSymbol(sistema, SymbolArea::Vectors, 1, {u"__BUFFER_FLASH__"_s, u"64"_s});
    setSymbol(sistema, SymbolArea::Vectors, 2, {u"DOS"_s, u"4"_s});
    showTable(sistema, page);
    EXPECT_EQ(std::pair(page.Fila, page.Columna), std::pair(3, 1));

    page.moveTo(4, 0); // there is no entry yet
    setSymbol(sistema, SymbolArea::Vectors, 4, {u"TRES"_s, u"4"_s});
    showTable(sistema, page);
    EXPECT_EQ(page.Fila, 4);
}

/// Each time something is typed, and then a click names or fills another cell.
TEST(GridNames, AClickStaysWithItsEntry) {
    struct Typed {
        int row, column;
        const char *text;
    };
    const struct {
        const char *fault, *page;
        QList<Typed> steps;
        QList<Typed> after;
        bool isRefused = false;
    } cases[] = {
        {"a refused name is no way to the entry that has it",
         "D2",
         {{5, 0, "segundos_amarillo"}, {5, 1, "25"}},
         {{2, 1, "3"}},
         true},
        {"a value may be called like an entry",
         "G3",
         {{1, 1, "motor"}, {1, 2, "5"}, {2, 1, "bomba"}, {2, 2, "motor"}, {2, 1, "valvula"}},
         {{1, 1, "MOTOR"}, {2, 1, "VALVULA"}}},
        {"an entry behind an erased one",
         "D1",
         {{1, 1, "uno"}, {2, 1, "dos"}, {3, 1, "tres"}, {1, 1, ""}, {3, 1, "otro"}},
         {{1, 1, "1: DOS"}, {2, 1, "1: OTRO"}}}};
    for (const auto &[fault, key, steps, after, isRefused] : cases) {
        SCOPED_TRACE(fault);
        GridDriver user(u"05_Semaforo_peatonal"_s);
        user.open(key);
        if (isRefused)
            user.prompts.reply(Prompts::Answer::Ok);
        for (const auto &[row, column, typed] : steps) {
            user.click(row, column);
            user.page.typed = QString::fromLatin1(typed);
        }
        Textcfgacepta(user.workbench);
        for (const auto &[row, column, expected] : after)
            EXPECT_EQ(user.text(row, column), expected);
    }
}

/// The steps of a sequence get new numbers, from the last one up, for a new one between them.
TEST(GridNames, BlocksFollowTheirStateBehindAGap) {
    GridDriver user(u"05_Semaforo_peatonal"_s);
    const auto statesInBlocks = [&user] {
        QStringList states;
        for (int row = 1; row <= user.programa.Cantidadmain(); ++row)
            states += targetStateIn(user.programa, row);
        return states.join(u' ').simplified();
    };
    const QString before = statesInBlocks();
    user.open("C3");
    user.page.moveTo(2, 1);
    insertAtCursor(user.workbench);
    user.type(5, 1, "FIN");
    user.type(4, 1, "DESPEJE");
    EXPECT_EQ(statesInBlocks(),
              QString(before).replace(u"DESPEJE"_s, u"FIN"_s).replace(u"PEATONES"_s, u"DESPEJE"_s));
}

/// The empty line closes up when the program is read, and the state below it has blocks.
TEST(GridNames, TheCursorLeavesAnInsertedLineThatIsGone) {
    GridDriver user(u"05_Semaforo_peatonal"_s);
    user.open("C3");
    user.page.moveTo(2, 1);
    insertAtCursor(user.workbench);
    finishEditing(user.workbench);
    user.page.typed = u"nuevo"_s;
    Textcfgacepta(user.workbench);
    EXPECT_EQ(user.text(2, 1), "PRECAUCION");
    EXPECT_EQ(user.text(5, 1), "NUEVO");
}

TEST_F(GridCommit, WhatIsRefusedIsCorrectedWhereItStands) {
    open("D3");
    type(1, 1, "motor");
    const struct {
        const char *key;
        int row, column;
        const char *refused, *corrected, *shown;
    } cases[] = {{"D3", 2, 1, "motor", "bomba", "BOMBA"},
                 {"D3", 0, 2, "motor", "grupo", "GRUPO"}, // it also takes the name of a variable
                 {"C2", 1, 2, "0,5", "100", "100"},
                 {"D2", 1, 1, "7....[seg]", "7....[1 SEG.]", "7....[1 SEG.] / 3"}};
    for (const auto &[key, row, column, refused, corrected, shown] : cases) {
        open(key);
        page.moveTo(row, column);
        prompts.reply(Prompts::Answer::Ok);
        for (const char *typed : {refused, corrected}) {
            page.typed = QString::fromLatin1(typed);
            stepToCell(workbench, Direction::Onward);
        }
        EXPECT_EQ(text(row, column), shown);
    }
}

/// Who types a long list with Enter does not come back to its beginning.
TEST_F(GridCommit, AListGoesOnInItsNextColumnAndThenEnds) {
    const struct {
        const char *key;
        int row, column;
        Direction direction;
        int toRow, toColumn;
    } moves[] = {{"D1", 32, 1, Direction::Onward, 1, 2},  {"D1", 32, 4, Direction::Onward, 32, 4},
                 {"D2", 32, 1, Direction::Onward, 1, 3},  {"D2", 32, 0, Direction::Onward, 32, 1},
                 {"D2", 32, 0, Direction::Down, 1, 3},    {"D4", 32, 3, Direction::Onward, 32, 3},
                 {"F1", 33, 1, Direction::Onward, 33, 1}, {"C3", 32, 1, Direction::Onward, 32, 1},
                 {"D2", 5, 4, Direction::Right, 6, 3},    {"D3", 35, 2, Direction::Onward, 35, 2},
                 {"E6", 36, 4, Direction::Right, 36, 4},  {"C4", 32, 1, Direction::Down, 32, 1}};
    for (const auto &[key, row, column, direction, toRow, toColumn] : moves) {
        open(key);
        page.moveTo(row, column);
        if (std::pair(toRow, toColumn) == std::pair(row, column))
            prompts.reply(Prompts::Answer::Ok); // it is full
        stepToCell(workbench, direction);
        EXPECT_EQ(std::pair(page.Fila, page.Columna), std::pair(toRow, toColumn)) << key;
    }
    open("G4"); // nobody goes on behind the last setting, so there is nothing to tell
    page.moveTo(layoutOf(page.key).Ultimafila, 2);
    stepToCell(workbench, Direction::Onward);
    EXPECT_EQ(page.Fila, layoutOf(page.key).Ultimafila);
}

TEST_F(GridCommit, NoPageLeadsWhoTypesOnBackToItsBeginning) {
    for (const Paginaconfiguracion &layout : configurationPages()) {
        open(layout.key);
        for (int row = layout.Primerafila; row <= layout.Ultimafila; ++row)
            for (int column = layout.Primeracolumna(); column <= layout.Ultimacolumna(); ++column)
                for (const auto direction :
                     {Direction::Onward, Direction::Right, Direction::Down}) {
                    page.moveTo(row, column);
                    const auto next = placeToTypeOn(sistema, page, direction);
                    EXPECT_TRUE(!next || next->row > row || next->column > column)
                        << layout.key << " " << row << "," << column;
                }
    }
}

/// The values of a table may be equal, and nothing there closes up.
TEST_F(GridCommit, AnErasedTableValueKeepsItsPlace) {
    open("F1");
    for (int row = 2; const char *value : {"3", "9", "7", "9"})
        type(row++, 1, value);
    page.moveTo(3, 1);
    commitText(workbench, {});
    EXPECT_EQ(page.Fila, 3);
}

/// What a display shows may be the name of something, too.
TEST(GridNames, ATextIsNoName) {
    GridDriver user(u"09_Cerradura_con_clave"_s);
    user.open("F3");
    user.type(2, 1, "ABIERTA");
    EXPECT_EQ(user.text(2, 1), "ABIERTA");
}

TEST_F(GridCommit, TheCharacterOfDarkDigitsGoesWithTheDisplayThatIsLeft) {
    open("E2");
    const auto blankAfter = [this](int row, int column, const char *length) {
        type(row, column, length);
        return text(23, 2);
    };
    EXPECT_EQ(blankAfter(1, 2, "32"), "32 {ASCII}");
    EXPECT_EQ(blankAfter(5, 1, "4"), "32 {ASCII}");
    EXPECT_EQ(blankAfter(1, 2, ""), "75 {ASCII}");
    EXPECT_EQ(blankAfter(1, 2, "16"), "32 {ASCII}");
}

/// Also in a program that was never built.
TEST(GridNames, ANewPrefixReachesTheBlocks) {
    GridDriver user(u"09_Cerradura_con_clave"_s);
    const auto usesOf = [&user](const QString &name) {
        int uses = 0;
        for (int row = 1; row <= user.programa.Cantidadmain(); ++row)
            uses += user.programa.Main(Programa61::OperandValue + 1, row) == name;
        return uses;
    };
    ASSERT_EQ(usesOf(u"[VISUAL_0]"_s), 1);
    user.open("E2");
    user.type(32, 2, "CAMPO");
    EXPECT_EQ(usesOf(u"[CAMPO_0]"_s), 1);
}

TEST_F(GridCommit, ABaudRateIsShownWithItsErrorAndEditedWithout) {
    open("E4");
    type(4, 1, "9600");
    EXPECT_EQ(text(4, 1), "9600    :    0 %");
    EXPECT_EQ(editableText(page), u"9600");
}

TEST_F(GridCommit, OptionsOfThisComputerActAtOnce) {
    open("X1");
    type(8, 1, "77");
    type(9, 1, "350");
    EXPECT_EQ(workbench.board.trim, 77);
    EXPECT_EQ(setting(settings, u"Zelvatronic Tiempo_Enlace_"_s), u"350");
}

TEST_F(GridCommit, ACellThatTheChipFixesStaysAsItSays) {
    useChip(u"[VALORES POR DEFECTO]\n<0554>=:*\n<0654>=:\n<0754>=7:*\n\n[FIN]\n"_s);
    open("E9");
    type(6, 1, "1");
    type(7, 1, "2");
    type(8, 1, "3");
    EXPECT_EQ(text(6, 1) + text(7, 1) + text(8, 1), "27");
}

TEST_F(GridCommit, TheInformationOnTheProjectCannotBeLost) {
    sistema.set(cell::projectStart, u"AYER"_s);
    open("G4");
    click(1, 1);
    EXPECT_FALSE(page.editing);
    type(1, 1, "hoy");
    EXPECT_EQ(stored(cell::projectStart), "AYER");
}

TEST_F(GridCommit, ANameInUseIsRefusedExceptWhereItIsReferredTo) {
    setSymbol(sistema, SymbolArea::Variables, 0, {u"1: PESO"_s});
    open("D2");
    prompts.reply(Prompts::Answer::Ok);
    type(9, 0, "peso");
    EXPECT_EQ(prompts.asked.last(), u"Variable  \"PESO\"  Repetida, Cambie el Nombre");
    EXPECT_EQ(text(9, 0), "");
    EXPECT_FALSE(programa.marks.Modificado);
    for (const auto &[key, row] : {std::pair("E8", 9), {"E7", 27}}) {
        open(key);
        type(row, 1, "peso");
        EXPECT_EQ(text(row, 1), "PESO") << key;
    }
    prompts.reply(Prompts::Answer::Ok);
    type(20, 1, "peso"); // which takes a flag
    EXPECT_EQ(text(20, 1), "");
}

TEST_F(GridCommit, OnlyAChangeOfTheBootloadersValuesAsksForMonitorMode) {
    open("B1");
    type(9, 1, page.text(9, 1));
    EXPECT_FALSE(workbench.compila.Monitor);
    prompts.reply(Prompts::Answer::Ok);
    type(9, 1, "00000011");
    EXPECT_EQ(prompts.asked.last(),
              u"HA REALIZADO CAMBIOS AL BOOTLOADER ...\r\nRECARGUE EL BOOTLOADER EN MODO MONITOR");
    EXPECT_TRUE(workbench.compila.Monitor);
}

TEST_F(GridCommit, NamesThatCodeDependsOnStayWhetherClearedAloneOrTogether) {
    nameRoutines(sistema, {u"R0"_s, u"R1"_s, u"R2"_s, u"R3"_s});
    nameSequence(sistema, 0, u"S"_s, {u"E0"_s, u"E1"_s, u"E2"_s, u"E3"_s});
    for (int module = 0; module < 4; ++module)
        sistema.set(moduleName(module), u"NNN:M%1"_s.arg(module));
    for (int task = 0; task < 4; ++task)
        sistema.Interfaz(task, row::fastTasks, u"T%1"_s.arg(task));
    for (const int second : {segment::routines + 1, segment::firstState(0) + 1, segment::module(1),
                             segment::fastTask(1)})
        addBlock(programa, second, {});

    const struct {
        const char *key;
        int firstRow;
        const char *left;
    } lists[] = {{"C2", 14, "R0 R1  "},
                 {"C3", 1, "E0 E1  "},
                 {"C4", 1, "T0 T1  "},
                 {"C5", 1, "NNN:M0 NNN:M1  "}};
    for (const auto &[key, first, left] : lists) {
        open(key);
        type(first + 2, 1, "");
        EXPECT_NE(text(first + 2, 1), "") << key;
        selectCells(workbench, first + 3, first, 1);
        rightClick(first + 1, 1, "Borrar");
        EXPECT_EQ(text(first, 1) + " " + text(first + 1, 1) + " " + text(first + 2, 1) + " "
                      + text(first + 3, 1),
                  left);
    }
    open("C2");
    selectCells(workbench, 25, 27, 1);
    rightClick(25, 1, "Borrar");
    open("C3");
    rightClick(2, 1, "Borrar");
    EXPECT_EQ(text(0, 1) + text(2, 1), "SE1");
}

TEST_F(GridCommit, TheCursorWrapsAndPassesWhatIsNotTyped) {
    const struct {
        const char *key;
        int row, column;
        Direction direction;
        int toRow, toColumn;
    } moves[] = {
        {"D1", 1, 2, Direction::Up, 32, 2},    {"D1", 4, 4, Direction::Right, 5, 1},
        {"D1", 4, 1, Direction::Left, 3, 4},   {"D2", 4, 3, Direction::Onward, 4, 4},
        {"D2", 4, 4, Direction::Onward, 5, 3}, {"G3", 4, 2, Direction::Onward, 5, 1},
        {"F4", 4, 0, Direction::Onward, 4, 1}, {"C2", 3, 1, Direction::Down, 6, 1},
        {"E4", 1, 1, Direction::Right, 2, 1},  {"C4", 1, 1, Direction::Right, 1, 3},
        {"B1", 2, 2, Direction::Down, 4, 2},   {"B2", 3, 1, Direction::Right, 26, 1},
        {"C2", 2, 1, Direction::Left, 1, 3},   {"F2", 0, 1, Direction::Onward, 2, 1},
        {"D4", 4, 2, Direction::Onward, 4, 3}, {"F2", 0, 1, Direction::Right, 0, 2},
        {"C3", 0, 8, Direction::Right, 1, 1},
    };
    for (const auto &[key, row, column, direction, toRow, toColumn] : moves) {
        open(key);
        page.moveTo(row, column);
        moveCursor(sistema, page, direction);
        EXPECT_EQ(std::pair(page.Fila, page.Columna), std::pair(toRow, toColumn))
            << key << " " << row;
    }
}

} // namespace
