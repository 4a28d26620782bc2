#include "build/resources/display.h"
#include "components/component_builder.h"
#include "components/component_work.h"
#include "dialogs/program/registrodialogo.h"
#include "menus/grid_clicks.h"
#include "menus/tree_menu.h"
#include "model/program/placement.h"
#include "model/program/rows.h"
#include "peripherals/display_settings.h"
#include "samples/test_board.h"
#include "support/blocks.h"
#include "support/dialog_driver.h"
#include "support/printers.h"
#include "tasks/tareabarrido.h"
#include "tree/nodosarbol.h"
#include "workbench/commands.h"
#include "workbench/component_commands.h"
#include "workbench/edited.h"
#include "workbench/grid_editing.h"
#include "workbench/navigation.h"
#include "workbench/program_edits.h"

#include <gmock/gmock.h>

namespace {

/// A user who takes parts out of the samples, with the grid's menu and the dialogs.
class ComponentCommands : public testing::Test, protected DialogDriver {
protected:
    using Answer = Prompts::Answer;

    QString file(const QString &name) const { return bench.folder.filePath(name); }
    void startEditing(const QString &name = u"__Nuevo__"_s) {
        prompts.reply(file(name));
        editComponent(workbench);
    }
    void rightClick(const QString &page, int row, int column) {
        openPage(workbench, page);
        rightClickCell(workbench, row, column, {});
    }
    void offer(const QString &page, int row, int column) {
        prompts.reply(QStringList{u"Agregar a Objeto ..."_s});
        rightClick(page, row, column);
    }
    void add(const QString &page, int row, int column) {
        offer(page, row, column);
        EXPECT_TRUE(accept());
    }
    QStringList recordValues() const {
        QStringList values;
        for (const Registroconfiguracion &record : workbench.component->file.Configobjetos)
            values += record.value;
        return values;
    }
    void save(const QString &name) {
        prompts.reply(file(name));
        saveComponent(workbench);
    }
    void newProgram() {
        programa.marks = {};
        prompts.reply(workbench.folders.path(u"Zvs/ZVP32SYS.Zvl"_s));
        Nuevaaplicacion(workbench, u"U"_s);
        workbench.servicios.path = file(u"Nuevo.Zvd"_s);
    }
    /// The second task of the motor's sample becomes a routine or a module, and calls it.
    void moveOutOfTask(Cell name, const QString &text, int segment) {
        constexpr int task = segment::normalTasks + 1, callRoutine = 36;
        openSample(bench, u"04_Arranque_de_motor"_s);
        sistema.set(name, text);
        addRows(programa, segment, programa.Mapa(Programa61::RowCount, task));
        addRows(programa, task, -programa.Mapa(Programa61::RowCount, task));
        programa.Tarea = task;
        const int row = programa.Mapa(Programa61::FirstRow, task);
        Pega(programa, sistema, workbench.componentes, callRoutine, row, level::first);
        programa.Main(Programa61::OperandValue, row, u"[VERDADERO]"_s);
        programa.Main(Programa61::OperandValue + 1, row, text.section(u':', -1));
        edited(workbench, Edit::Configuration);
    }

    Programa61 &programa = workbench.open.programa;
};

TEST_F(ComponentCommands, ARoutineAndItsTasksGoToANewProgramUnderAnotherName) {
    moveOutOfTask(routineName(0), u"FUERZA"_s, segment::routines);
    startEditing();
    add(u"C2"_s, 14, 1);
    add(u"C4"_s, 1, 3);
    save(u"motor v1.2"_s);
    ASSERT_FALSE(editsComponent(workbench));

    startEditing(u"motor v1.Zvn"_s);
    add(u"C4"_s, 2, 3);
    prompts.reply(QStringList{u"Opciones del Objeto"_s, u"Editar Configuraciones ..."_s})
        .reply(int(recordValues().indexOf(u"FUERZA")) + 1);
    rightClick(u"C4"_s, 1, 3);
    EXPECT_EQ(page().caption, u"Configura <0910> del Componente motor v1"_s);
    choose("Comportamiento:", "M");
    accept();
    save(u"motor v1.Zvn"_s);

    newProgram();
    prompts.reply(file(u"motor v1.Zvn"_s)).reply(Answer::Ok).reply(u"bombeo"_s);
    pasteComponent(workbench, ComponentKind::Core);
    EXPECT_EQ(projectTree(workbench).Consultanodo(u"R1"_s).name, u"BOMBEO"_s);
    ASSERT_FALSE(Generarcodhex(workbench)) << workbench.servicios.Mensaje();
    TestBoard board(readFile(workbench.folders.path(u"X.Sx"_s)).value(), workbench.folders);
    board.close(1);
    board.close(2);
    board.press(0);
    board.pass(3.7);
    EXPECT_EQ(board.lights(), "0");
    board.pass(1.4);
    EXPECT_EQ(board.lights(), "01");

    undoChange(workbench);
    EXPECT_EQ(programa.Cantidadmain(), 1) << "the paste is a step of its own";
}

TEST_F(ComponentCommands, APeripheralIsTakenFromTheGroupThatServesIt) {
    openSample(bench, u"06_Regulador_de_luz"_s);
    const Sistema61 original = sistema;
    startEditing();
    offer(u"C2"_s, 6, 2);
    EXPECT_EQ((*this)["Periférico:"].text, u"Entradas Análogo - Digitales"_s);
    accept();
    save(u"Perilla.Zvn"_s);

    newProgram();
    prompts.reply(file(u"Perilla.Zvn"_s)).reply(Answer::Ok);
    pasteComponent(workbench, ComponentKind::Core);
    for (const Cell place : {Cell{group::converter, row::normalGroup}, Cell{0, row::converter},
                             Cell{3, row::converter}, Cell{0, row::ramVariables}})
        EXPECT_EQ(sistema[place], original[place]);
}

TEST_F(ComponentCommands, EachPageAddsTheNameThatIsClicked) {
    openSample(bench, u"05_Semaforo_peatonal"_s);
    startEditing();
    sistema.Interfaz(0, row::moreFlashVectors, u"LEJANO"_s);
    sistema.Interfaz(0, row::moreFlashVectors + 1, u"2:AB"_s);
    add(u"F6"_s, 1, 0);
    add(u"D3"_s, 1, 1);
    offer(u"D1"_s, 1, 1);
    set("Cantidad de Variables", 2);
    accept();
    EXPECT_EQ(recordValues().join(u' '),
              u"2:AB BANDERAS TIEMPO APAGADAS LEJANO PEDIDO COMPONENTE"_s);

    const std::tuple<QString, int, int> others[] = {{u"D3"_s, 0, 1}, {u"D2"_s, 1, 1},
                                                    {u"F6"_s, 1, 1}, {u"C2"_s, 1, 1},
                                                    {u"B1"_s, 1, 1}, {u"E6"_s, 9, 6}};
    for (const auto &[key, row, column] : others) {
        prompts.cancel();
        rightClick(key, row, column);
        for (const Prompts::Item &item : prompts.menus.last())
            EXPECT_FALSE(item.shown && item.text.startsWith(u"Agregar a Objeto")) << key;
        clickCell(workbench, row, column);
        EXPECT_FALSE(workbench.page->editing) << key;
    }
}

TEST_F(ComponentCommands, AcceptingARecordAsItIsChangesNothing) {
    for (const QString &sample : {u"05_Semaforo_peatonal"_s, u"07_Cronometro"_s}) {
        programa.marks = {};
        openSample(bench, sample);
        startEditing();
        if (sample.startsWith(u"05"))
            add(u"C2"_s, 25, 1);
        add(u"C4"_s, 1, 3);
        const Archivocomponente &component = workbench.component->file;
        const Archivocomponente before = component;
        for (const int record : before.Configobjetos.keys()) {
            workbench.component->Objconfig = record;
            ASSERT_TRUE(open(Registrodialogo::dialogCode) && accept());
            EXPECT_EQ(component, before) << before.Configobjetos[record].text();
        }
    }
}

TEST_F(ComponentCommands, ANumberThatARecordCannotHoldIsRefused) {
    openSample(bench, u"04_Arranque_de_motor"_s);
    startEditing();
    add(u"D2"_s, 1, 0);
    const Archivocomponente before = workbench.component->file;
    workbench.component->Objconfig = rangeOf(RecordFamily::Constants).first;
    for (const char *number : {"123456", "$20", ""}) {
        ASSERT_TRUE(open(Registrodialogo::dialogCode));
        type("Argumento:", number);
        prompts.reply(Answer::Ok);
        EXPECT_FALSE(accept()) << number;
        cancel();
        EXPECT_EQ(workbench.component->file, before);
    }
}

TEST_F(ComponentCommands, WhatDoesNotBuildAfterAPasteIsSaid) {
    startEditing();
    add(u"C4"_s, 1, 3);
    save(u"Luz.Zvn"_s);
    programa.marks = {};
    openSample(bench, u"07_Cronometro"_s); // its display has the pin of the light
    prompts.reply(file(u"Luz.Zvn"_s)).reply(Answer::Ok).reply(8); // B0 all the same
    pasteComponent(workbench, ComponentKind::Core);
    EXPECT_EQ(workbench.servicios.Mensaje(), u"ERROR: EL PIN B0 TIENE DOS USOS"_s);
}

/// Whichever clears it first keeps the letter from the other.
TEST_F(ComponentCommands, APasteTellsWhatOfTheSystemTheProgramUsesToo) {
    constexpr int copyBit = 55, resetBit = 65;
    const auto startWith = [&](int device, const QStringList &operands) {
        newProgram();
        sistema.set({group::serialPort, row::normalGroup}, u"1"_s);
        programa.Tarea = segment::normalTasks;
        const int row = programa.Mapa(Programa61::LastRow, programa.Tarea) + 1;
        Pega(programa, sistema, workbench.componentes, device, row, level::first);
        for (int operand = 0; operand < operands.size(); ++operand)
            programa.Main(Programa61::OperandValue + operand, row, operands[operand]);
    };
    const auto paste = [&](bool isTold) {
        prompts.reply(file(u"Lee.Zvn"_s)).reply(Answer::Ok);
        if (isTold)
            prompts.reply(Answer::Ok);
        pasteComponent(workbench, ComponentKind::Core);
    };
    startWith(resetBit, {u"[VERDADERO]"_s, u"[COMFLAG]"_s});
    sistema.Interfaz(0, row::ramVariables, u"1: LETRAS"_s);
    Archivocomponente component = Archivocomponente::begun(workbench.clock(), u"COMPONENTE"_s);
    ComponentBuilder builder(component, workbench.open, prompts);
    builder.addNames({0, row::ramVariables});
    builder.Agregatarea(segment::normalTasks, false);
    ASSERT_TRUE(saveTypedText(file(u"Lee.Zvn"_s), component.text(), prompts));

    startWith(resetBit, {u"[VERDADERO]"_s, u"[TIMER]"_s});
    paste(false);
    startWith(copyBit, {u"[COMFLAG]"_s, u"LUZ"_s});
    sistema.set(cell::integrityBytes, u"4"_s);
    paste(true); // in one box
    EXPECT_THAT(
        prompts.asked.last().toStdString(),
        testing::AllOf(testing::StartsWith("Un Reinicio"), testing::EndsWith(":\n[COMFLAG]")));
    paste(false); // it is there already
}

/// The second line of what the program shows would slide into the first.
TEST_F(ComponentCommands, TheFormatsOfTheProgramKeepTheirLinesOnADisplayThatComes) {
    const auto startWith = [&](int lineLength, const QString &format) {
        newProgram();
        writeDisplay(sistema, {normalGroup, Tipodisplay::Lcd, {2, lineLength}});
        sistema.set(formatCell(0), format);
        programa.Tarea = segment::normalTasks;
        addBlock(programa, segment::normalTasks,
                 {.instruction = u"VSBONNNN_"_s,
                  .values = {u"[VERDADERO]"_s, operandOfFormat(0, format)}});
    };
    startWith(20, u"NIVEL"_s);
    Archivocomponente component = Archivocomponente::begun(workbench.clock(), u"COMPONENTE"_s);
    ComponentBuilder builder(component, workbench.open, prompts);
    prompts.reply(Answer::Yes); // with its format
    builder.Agregaperiferico(ComponentPeripheral::Display, row::normalGroup);
    builder.Agregatarea(segment::normalTasks, false);
    ASSERT_TRUE(saveTypedText(file(u"Nivel.Zvn"_s), component.text(), prompts));

    startWith(16, u"BOMBA:          ABRE"_s);
    prompts.reply(file(u"Nivel.Zvn"_s)).reply(Answer::Ok).reply(Answer::Yes).reply(Answer::Ok);
    pasteComponent(workbench, ComponentKind::Core);
    const QString moved = u"BOMBA:              ABRE"_s;
    EXPECT_EQ(sistema[formatCell(0)], moved);
    EXPECT_EQ(programa.Main(Programa61::OperandValue + 1,
                            programa.Mapa(Programa61::FirstRow, segment::normalTasks)),
              operandOfFormat(0, moved));
}

TEST_F(ComponentCommands, NeitherTheWorkNorAnotherFileIsLostInSaving) {
    startEditing();
    prompts.reply(Answer::Ok);
    saveComponent(workbench);
    EXPECT_EQ(prompts.asked.last(), u"El Componente No Tiene Contenido Alguno"_s);

    add(u"C4"_s, 1, 3);
    ASSERT_TRUE(writeFile(file(u"luz v1.2.Zvn"_s), "otro"));
    prompts.reply(file(u"luz v1.2.Zvo"_s)).reply(Answer::No);
    saveComponent(workbench);
    EXPECT_EQ(readFile(file(u"luz v1.2.Zvn"_s)), "otro");

    prompts.reply(file(u"no existe/luz.Zvn"_s)).reply(Answer::Ok);
    saveComponent(workbench);
    EXPECT_TRUE(editsComponent(workbench));
}

TEST_F(ComponentCommands, AFileThatIsNoComponentIsRefused) {
    const QString program = workbench.servicios.path;
    prompts.reply(program).reply(Answer::Ok).reply(program).reply(Answer::Ok);
    pasteComponent(workbench, ComponentKind::Core);
    EXPECT_EQ(prompts.asked.last(), u"Archivo con Formato Incorrecto. No se Puede Pegar"_s);
    EXPECT_FALSE(programa.marks.Modificado);
    editComponent(workbench);
    EXPECT_FALSE(editsComponent(workbench));
}

TEST_F(ComponentCommands, AModuleGoesToALibraryAndComesBack) {
    moveOutOfTask(moduleName(0), u"NNN:FUERZA"_s, segment::module(0));
    const QStringList send{u"Enviar Función a Librería"_s};
    prompts.reply(send).reply(file(u"Mia.Zfo"_s)).reply(send).reply(file(u"Mia.Zfo"_s));
    Activar_Tipoproparbol(workbench, u"Q1"_s);
    rightClick(u"C5"_s, 1, 1);
    EXPECT_THAT(workbench.servicios.Mensaje().toStdString(),
                testing::StartsWith("AGREGADO [FUERZA] A  ..."));

    newProgram();
    prompts.reply(1).reply(Answer::Ok);
    pasteLibraryModule(workbench);
    EXPECT_EQ(prompts.lists.last().items,
              (QStringList{u"Salir sin Seleccionar"_s, uR"(MIA\\NNN:FUERZA)"_s}));
    EXPECT_EQ(sistema[moduleName(0)], u"NNN:FUERZA"_s);
    EXPECT_EQ(programa.Mapa(Programa61::RowCount, segment::module(0)), 3);
    EXPECT_FALSE(Generarcodhex(workbench)) << workbench.servicios.Mensaje();
}

TEST_F(ComponentCommands, AModuleTakesWhatItCallsToTheLibrary) {
    moveOutOfTask(moduleName(0), u"NNN:FUERZA"_s, segment::module(0));
    sistema.set(moduleName(1), u"NNN:LLAMA"_s);
    addBlock(programa, segment::module(1),
             {.instruction = u"LLBMNNNN_"_s, .values = {u"[VERDADERO]"_s, u"FUERZA"_s}});
    prompts.reply(file(u"Mia.Zfo"_s));
    sendModuleToLibrary(workbench, moduleName(1));

    newProgram();
    prompts.reply(1).reply(Answer::Ok);
    pasteLibraryModule(workbench);
    const QStringList modules{sistema[moduleName(0)], sistema[moduleName(1)]};
    EXPECT_EQ(modules, (QStringList{u"NNN:FUERZA"_s, u"NNN:LLAMA"_s}));
    const auto rows = [&](int module) {
        return programa.Mapa(Programa61::RowCount, segment::module(module));
    };
    EXPECT_EQ(rows(0), 3);
    EXPECT_EQ(rows(1), 1);

    undoChange(workbench); // the names stay
    EXPECT_EQ(rows(0) + rows(1), 0);
    prompts.asked.clear();
    prompts.reply(1).reply(Answer::Ok);
    pasteLibraryModule(workbench);
    EXPECT_EQ(rows(0), 3);
    EXPECT_EQ(rows(1), 1);
}

} // namespace
