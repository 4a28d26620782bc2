#include "model/configuration/chip_timers.h"
#include "model/configuration/symbol_areas.h"
#include "platform/settings.h"
#include "support/blocks.h"
#include "support/grid_driver.h"
#include "support/project_tree.h"
#include "tasks/fast_tasks.h"
#include "tree/nodosarbol.h"
#include "workbench/navigation.h"

namespace {

/// With a name of every kind in the first place of its list.
struct GridMenus : testing::Test, GridDriver {
    GridMenus() {
        setSymbol(sistema, SymbolArea::Variables, 0, {u"2: PESO"_s});
        setSymbol(sistema, SymbolArea::Constants, 0, {u"TOPE"_s, u"OP(A)"_s});
        setSymbol(sistema, SymbolArea::Vectors, 0, {u"COLA"_s, u"8"_s});
        setSymbol(sistema, SymbolArea::Flash, 0, {u"DATOS"_s, u"4:Hola"_s});
        sistema.Interfaz(1, row::flags, u"LISTO"_s);
        sistema.Interfaz(0, row::romTables + 8, u"CURVA"_s);
        sistema.Interfaz(1, row::romTables + 8, u"258"_s);
        sistema.Interfaz(34, row::romTables + 8, wordWidth);
        sistema.set(cell::firstDisplayFormat, u"A"_s);
        sistema.Interfaz(2, row::displayFormats + 1, u"B"_s);
        sistema.Interfaz(group::display, row::slowGroup, u"1"_s);
        sistema.set(moduleName(0), u"NNN:MEDIA"_s);
        nameRoutines(sistema, {u"LEER"_s});
        nameSequence(sistema, 0, u"CICLO"_s, {u"REPOSO"_s});
        sistema.set(cell::stateForms, u"I,N,N,N,N,N,N,N,"_s);
    }

    std::string offered() const {
        QStringList texts;
        for (const Prompts::Item &item : prompts.menus.last())
            if (item.shown)
                texts += item.text;
        return texts.join(u", ").toStdString();
    }
};

TEST_F(GridMenus, ANameComesBackInTheFormThatItsCellNeeds) {
    const struct {
        const char *key;
        int row, column;
        const char *leftMenu, *rightMenu, *source;
        int sourceRow, sourceColumn;
        const char *written;
    } pastes[] = {
        {"E3", 13, 1, nullptr, nullptr, "D1", 1, 1, "PESO"},
        {"E3", 18, 1, nullptr, nullptr, "D3", 1, 1, "LISTO"},
        {"E3", 17, 1, nullptr, nullptr, "D2", 1, 0, "(TOPE)"},
        {"B2", 3, 1, nullptr, nullptr, "C2", 14, 1, "LEER"},
        {"E5", 1, 2, nullptr, nullptr, "F4", 1, 1, "DATOS"},
        {"E8", 2, 1, nullptr, "Vectores", "D4", 1, 0, "COLA"},
        {"E4", 2, 3, "Ubicar Puntero ...", nullptr, "D1", 1, 1, "PESO"},
        {"C2", 2, 1, "10 SUBRUTINA =>", nullptr, "C2", 14, 1, "10 SUBRUTINA =>LEER"},
        {"D2", 2, 2, "Longitud Vectores", nullptr, "D4", 1, 0, "LV[COLA]"},
        {"D5", 2, 2, "Longitud Flash", nullptr, "F4", 1, 0, "DATOS"},
        {"D2", 3, 5, "Operación>> * ", nullptr, "D2", 1, 0, "OP(TOPE)"},
        {"D2", 1, 2, "Operación>> & ", nullptr, "D2", 1, 0, "OP(A) & (TOPE)"},
        {"D2", 1, 2, "Operación>>High", nullptr, "D2", 1, 0, "HI(TOPE)"},
        {"F1", 2, 1, nullptr, "Agregar Desde>>Constantes_A", "D2", 1, 0, "(TOPE)"},
        {"F1", 3, 1, nullptr, "Agregar Desde>>Estados", "C3", 1, 1, "REPOSO"},
        {"F4", 2, 1, nullptr, "Agregar Desde>>T_Fijas_A", "F2", 0, 1, "1::\\01\\02"},
        {"F2", 3, 1, nullptr, "Agregar Desde>>Formatos", "F3", 3, 2, "PLANT34_"},
    };
    for (const auto &[key, row, column, leftMenu, rightMenu, source, sourceRow, sourceColumn,
                      written] : pastes) {
        SCOPED_TRACE(written);
        open(key);
        rightMenu  ? rightClick(row, column, rightMenu)
        : leftMenu ? pick(row, column, leftMenu)
                   : click(row, column);
        ASSERT_EQ(page.key.toStdString(), source);
        programa.marks = {};
        click(sourceRow, sourceColumn);
        EXPECT_EQ(page.key.toStdString(), key);
        EXPECT_EQ(stored(currentTableCell(page)), written);
        EXPECT_TRUE(page.Fila == row && page.Anterior.isEmpty() && programa.marks.Compilable);
    }
    EXPECT_TRUE(sistema[cell::keyCodes].startsWith(u"00,01"));
}

TEST_F(GridMenus, APasteThatIsGivenUpWritesNothing) {
    open("B2");
    click(1, 1);
    EXPECT_EQ(page.key, u"B2"); // the reset vector is not the user's
    open("E3");
    const Sistema61 before = sistema;
    click(18, 1);
    click(9, 1);
    EXPECT_EQ(page.key, u"D3"); // a byte is no flag
    click(2, 8);
    EXPECT_TRUE(page.key == u"E3" && page.Fila == 18 && page.editing);
    click(1, 1);
    cancelEditing(workbench);
    EXPECT_EQ(page.key, u"E3");
    click(1, 1);
    open("E9");
    EXPECT_TRUE(page.Anterior.isEmpty());
    EXPECT_TRUE(sistema == before);
}

TEST_F(GridMenus, WhatWasTypedDoesNotReachTheSourceOfAPaste) {
    open("F1");
    click(2, 1);
    page.typed = u"OTRO"_s;
    willChoose("Agregar Desde>>Ram_Directa");
    doubleClickEditor(workbench, {});
    click(1, 1);
    EXPECT_EQ(text(2, 1), "PESO");
    EXPECT_FALSE(findName(sistema, u"OTRO"_s));
}

TEST_F(GridMenus, PickersWriteTheirCell) {
    const struct {
        const char *key;
        int row, column;
        const char *item;
        std::optional<ScriptedPrompts::Reply> answer;
        const char *written;
    } picks[] = {
        {"E6", 3, 6, "3 E / S Pull ", {}, "3 E / S PULL "},
        {"E6", 3, 6, "", {}, ""},
        {"X1", 22, 1, "Hexadecimal", {}, "HEXADECIMAL"},
        {"C1", 5, 2, nullptr, QStringList{u"1"_s}, "R,N,N,N,N,N,N,N,"},
        {"C2", 5, 3, nullptr, QStringList{u"PUERTO A"_s, u"PUERTO D"_s}, "A,D"},
        {"C2", 12, 2, "0 No Utiliza Flash", {}, ""},
        {"C2", 4, 3, "2 Pulsos Desde Cada 1/10 SEG.", {}, "2 PULSOS DESDE CADA 1/10 SEG."},
        {"C2", 2, 1, "9 RETARDO BUS=>", u"200000"_s, "9 RETARDO BUS=>200000"},
        {"C2", 2, 1, "9 RETARDO BUS=>", u"200001"_s, "9 RETARDO BUS=>200000"},
        {"C2", 2, 1, "3 COMPARA TIM2=>", u"1"_s, "3 COMPARA TIM2=>1"},
        {"C2", 2, 1, "6 ASCENDENTE=>", u" d4"_s, "6 ASCENDENTE=>D4"},
        {"C2", 2, 1, "11 MODULO TBM =>", u"1000"_s, "11 MODULO TBM =>1024"},
        {"D2", 2, 5, "Constante * 16", 4660, "4660"},
        {"E4", 1, 4, "Ubicar Caracter ...", 65, "65 {ASCII}"},
        {"E4", 17, 1, nullptr, 17, "17 {ASCII}"},
        {"B1", 28, 2, "5 Programa Serial Directo", Prompts::Answer::Ok,
         "5 PROGRAMA SERIAL DIRECTO"},
    };
    for (const auto &[key, row, column, item, answer, written] : picks) {
        SCOPED_TRACE(std::string(key) + " " + written);
        open(key);
        if (item)
            willChoose(item);
        if (answer)
            prompts.reply(*answer);
        click(row, column);
        EXPECT_EQ(stored(currentTableCell(page)), written);
        EXPECT_FALSE(page.editing);
    }
    EXPECT_EQ(stored(cell::bootloaderLinkRate), "38400");
}

TEST_F(GridMenus, ACancelledQuestionLeavesTheSampler) {
    sistema.set(timerCell(timer::timeBase, 1), u"1024"_s);
    open("C2");
    const Sistema61 before = sistema;
    for (const char *item :
         {"2 COMPARA TIM1=>", "6 ASCENDENTE=>", "9 RETARDO BUS=>", "11 MODULO TBM =>"}) {
        willChoose(item).cancel();
        click(2, 1);
        for (const Cell place : {cell::sampler, timerCell(timer::timeBase, 1)})
            EXPECT_EQ(sistema[place], before[place]) << item;
    }
}

TEST_F(GridMenus, TheOverflowGetsItsTimerBack) {
    open("C2");
    pick(2, 1, "4 TIM1=VARIABLE=>TIMVARH_");
    pick(2, 1, "1 SOBREFLUJO TIM");
    EXPECT_TRUE(pacesByOverflow(sistema, 1));
}

TEST_F(GridMenus, ASamplerLeavesItsTimerToTheFastTasks) {
    open("C2");
    for (const char *item : {"0 SIN MUESTREADOR", "11 MODULO TBM =>"}) {
        pick(2, 1, "4 TIM1=VARIABLE=>TIMVARH_");
        sistema.set(timerCell(timer::frequency, 1), pacingTimer); // as in a new program
        constexpr int firstChannel = 1;
        ASSERT_EQ(declareFastTask(sistema, firstChannel, {u"2000"_s, false, {u"VELOZ"_s}}),
                  FastTaskResult::Declared);
        willChoose(item);
        if (item[0] != '0')
            prompts.reply(u"1024"_s);
        click(2, 1);
        EXPECT_EQ(sistema[timerCell(timer::frequency, 1)], freeRunningTimer) << item;
        removeFastTask(sistema, firstChannel);
    }
}

TEST_F(GridMenus, APortHasItsPageAsSoonAsAGroupServesIt) {
    open("C2");
    type(9, 2, "S");
    EXPECT_TRUE(projectTree(workbench).Consultanodo(u"E7"_s).exists());
}

TEST_F(GridMenus, AnotherWayOfProgrammingAsksForMonitorMode) {
    open("B1");
    willChoose("1 Programa Pin Exclusivo").reply(Prompts::Answer::Ok);
    click(28, 2);
    EXPECT_TRUE(std::exchange(workbench.compila.Monitor, false));
    pick(28, 2, "1 Programa Pin Exclusivo");
    EXPECT_FALSE(workbench.compila.Monitor);
}

TEST(GridTasks, AFastTaskThatTheUserHasNamedOutlivesABuildWithoutBlocks) {
    GridDriver user;
    user.open("C4");
    user.type(1, 1, "lectura");
    user.workbench.compila.compile();
    EXPECT_EQ(user.stored(cell::firstFastTask), "LECTURA");
}

TEST(GridTracing, TheTracedVariablesComeOfACompile) {
    GridDriver user(u"03_Contador_de_piezas"_s);
    user.open("C1");
    user.prompts.reply(1);
    user.click(1, 1);
    EXPECT_EQ(user.sistema[cell::firstTraced], user.prompts.lists.last().items.value(1, u"?"_s));
    user.prompts.reply(0);
    user.click(1, 1);
    EXPECT_EQ(user.stored(cell::firstTraced), "");
}

TEST_F(GridMenus, OneGroupAloneServesTheDisplay) {
    open("C2");
    pick(10, 2, "2 Visualizacion con Planillas");
    EXPECT_EQ(text(10, 1) + text(10, 2) + text(10, 3), "2 VISUALIZACION CON PLANILLAS");
}

TEST_F(GridMenus, TheItemsOfAFrameMoveAllButTheLast) {
    for (const int entry : {4, 5, 31})
        sistema.Interfaz(entry, row::serialReceive, QString::number(entry));
    const auto items = [&] {
        return text(5, 3) + "," + text(6, 3) + "," + text(7, 3) + "," + text(32, 3);
    };
    open("E4");
    pick(5, 3, "Insertar Item");
    EXPECT_EQ(items(), ",4,5,31");
    pick(6, 3, "Suprimir Item");
    EXPECT_EQ(items(), ",5,,31");
    pick(6, 3, "Borrar Hacia Abajo");
    EXPECT_EQ(items(), ",,,");
}

TEST_F(GridMenus, ADataSheetIsAFormatAndItsItems) {
    open("F7");
    pick(1, 2, "Formatos");
    click(1, 1);
    click(1, 1); // one item
    pick(2, 2, "Ram_Directa");
    click(1, 1);
    click(2, 1);
    EXPECT_EQ(stored(cell::dataSheet) + " " + stored({1, row::dataSheets}), "01PLANT00_ DWPESO");
    pick(2, 2, "");
    EXPECT_EQ(stored({1, row::dataSheets}), "");
}

TEST_F(GridMenus, TheRightButtonOffersWhatFitsTheCell) {
    const struct {
        const char *key;
        int row, column;
        const char *items;
    } menus[] = {
        {"B1", 3, 1, "Borrar, Buscar, Cambiar Microcontrolador ..."},
        {"B2", 3, 1, "Borrar, Buscar, Reponer_Inicial"},
        {"C5", 1, 1,
         "Borrar, Buscar, Primer Argumento, Segundo Argumento, Tercer Argumento, Enviar Función a "
         "Librería"},
        {"C5", 2, 1, "Borrar, Buscar"},
        {"D1", 1, 1, "Longitud Variable, Borrar, Cambiar, Buscar"},
        {"D2", 1, 0, "Borrar, Cambiar, Buscar, Ajuste Externo"},
        {"D2", 1, 1, "Borrar, Cambiar, Buscar"},
        {"D3", 9, 1, "Borrar, Variables_RTOS, Cambiar, Buscar"},
        {"F2", 1, 1, "Ajuste Externo, 8 Bits, 16 Bits"},
        {"F2", 9, 1, "Borrar, Buscar, Agregar Desde"},
        {"F4", 1, 0, "Borrar, Buscar, Ajuste Externo"},
        {"F4", 1, 1, "Borrar, Buscar, Editar Dir. Externa ..., Agregar Desde"},
        {"G4", 1, 1, "Buscar"},
        {"X1", 1, 1, "Borrar, Buscar, Reponer_Inicial, Restaurar_Entorno"},
    };
    for (const auto &[key, row, column, items] : menus) {
        open(key);
        prompts.cancel();
        rightClickCell(workbench, row, column, {});
        EXPECT_EQ(offered(), items) << key;
    }
}

TEST_F(GridMenus, TheItemsOfTheRightButtonAreStoredAtOnce) {
    constexpr auto ok = Prompts::Answer::Ok;
    clipboard = u"1, $102"_s;
    sistema.Interfaz(2, row::interruptVectors, u"LEER"_s);
    const struct {
        const char *key;
        int row, column;
        const char *item;
        std::optional<ScriptedPrompts::Reply> answer;
        Cell place;
        const char *written;
    } actions[] = {
        {"D1", 1, 1, "Longitud Variable>>4 Bytes", {}, {0, 23}, "4: PESO"},
        {"D3", 9, 1, "Variables_RTOS>>[DDR_B]", {}, {9, 27}, "[DDR_B]"},
        {"C5", 1, 1, "Segundo Argumento>>X Indice Bajo", {}, {0, 36}, "NXN:MEDIA"},
        {"B2", 3, 1, "Borrar", {}, {2, 70}, "__NO_SERVICE__"},
        {"B2", 1, 1, "Borrar", {}, {0, 70}, "__MAIN__"},
        {"E5", 1, 1, "Borrar", {}, {3, 39}, "255"},
        {"F1", 1, 2, "16 Bits", {}, {34, 2}, "16 Bits"},
        {"F1", 2, 2, "Agregar Desde>>Externas", {}, {2, 2}, "258"},
        {"F1", 33, 2, "Agregar Desde>>Externas", ok, {32, 2}, "1"},
        {"F1", 2, 1, "Agregar Desde>>Cadenas", u"A\\10"_s, {2, 1}, "16"},
        {"F4", 2, 1, "Agregar Desde>>Externas de 8 Bits", ok, {1, 50}, "2:\\01\\02"},
        {"F4", 3, 1, "Editar Dir. Externa ...", 160, {2, 50}, "(00A0):"},
        {"D2", 1, 0, "Ajuste Externo", u"Tope"_s, {1, 121}, "<KV:01031>Tope"},
    };
    for (const auto &[key, row, column, item, answer, place, written] : actions) {
        open(key);
        programa.marks = {};
        willChoose(item);
        if (answer)
            prompts.reply(*answer);
        rightClickCell(workbench, row, column, clipboard);
        EXPECT_EQ(stored(place), written) << item;
        EXPECT_TRUE(page.Anterior.isEmpty() && programa.marks.Compilable) << item;
    }
    EXPECT_EQ(prompts.messages.value(0).text,
              u"Una Tabla Tiene 32 Valores: Sobraron 1. Para Más, Use un Campo de Flash");
    EXPECT_EQ(prompts.messages.value(1).text,
              u"Revise los Valores Agregados: 258 No Es un Número Entero de 8 Bits, sin Punto ni "
              "Coma");
}

TEST_F(GridMenus, ANewNameReachesBlocksAndUndo) {
    const int row = addBlock(programa, segment::initialization, {.values = {u"(TOPE)"_s}});
    workbench.undo.push({programa, {}});
    open("D2");
    willChoose("Cambiar").reply(u"limite"_s);
    rightClickCell(workbench, 1, 0, {});
    EXPECT_EQ(text(1, 0), "LIMITE");
    Deshacer(programa, workbench.undo);
    EXPECT_EQ(programa.Main(Programa61::OperandValue, row), u"(LIMITE)");
}

/// A block of words would write on another variable, and the build could not know.
TEST_F(GridMenus, TheBytesOfAWordArePartedOnlyAfterYes) {
    for (int entry = 1; const char *name : {"1: TOTAL", "1: TOTAL_BAJO", "1: OTRA"})
        setSymbol(sistema, SymbolArea::Variables, entry++, {QString::fromLatin1(name)});
    for (const QString &word : {u"PESO"_s, u"TOTAL"_s})
        addBlock(programa, segment::initialization,
                 {.instruction = u"MKDWNNNN_"_s,
                  .types = {u"0DE"_s, u"1WS"_s},
                  .values = {u"1"_s, word}});
    const std::pair<int, std::function<void()>> edits[] = {
        {1, [this] { rightClickCell(workbench, 1, 1, {}); }},
        {3, [this] { type(3, 1, ""); }},
        {3, [this] { deleteAtCursor(workbench); }},
        {3, [this] { insertAtCursor(workbench); }},
    };
    const Sistema61 before = sistema;
    for (const auto &[row, edit] : edits)
        for (const auto answer : {Prompts::Answer::No, Prompts::Answer::Yes}) {
            sistema = before;
            open("D1");
            page.moveTo(row, 1);
            if (row == 1)
                willChoose("Longitud Variable>>1 Byte");
            prompts.reply(answer);
            edit();
            const bool stays = symbolsOf(sistema, SymbolArea::Variables)
                               == symbolsOf(before, SymbolArea::Variables);
            EXPECT_EQ(stays, answer == Prompts::Answer::No) << row;
        }
    sistema = before;
    open("D1");
    type(3, 1, "TOTAL_B"); // only its name
    type(5, 1, "MAS");
    EXPECT_EQ(text(3, 1), "1: TOTAL_B");
}

TEST_F(GridMenus, TheEnvironmentIsForgottenOnlyAfterYes) {
    storeSetting(settings, u"Algo"_s, u"1"_s);
    open("X1");
    for (const auto answer : {Prompts::Answer::No, Prompts::Answer::Yes}) {
        willChoose("Restaurar_Entorno").reply(answer);
        rightClickCell(workbench, 1, 1, {});
        EXPECT_EQ(setting(settings, u"Algo"_s).isEmpty(), answer == Prompts::Answer::Yes);
    }
}

TEST_F(GridMenus, ARetitledSlotKeepsItsNumbers) {
    open("E8");
    prompts.reply(u"Peso"_s);
    retitleOrClick(workbench, 9, 1);
    open("E8");
    EXPECT_EQ(text(9, 0), "<861> / <862>=   Peso");
    EXPECT_EQ(text(32, 0), "<3161> / <3162>= VALORES PARA SUS RUTINAS ASM");
}

} // namespace
