#include "build/resources/display.h"
#include "grid/page_keys.h"
#include "libraries/services/service_program.h"
#include "menus/shared_keys.h"
#include "model/configuration/grid_page.h"
#include "model/program/clipboard.h"
#include "model/program/scrolling.h"
#include "model/program/segments.h"
#include "names/flags.h"
#include "peripherals/digital_pins.h"
#include "support/drawing_bench.h"
#include "support/printers.h"
#include "workbench/grid_editing.h"
#include "workbench/program_edits.h"

#include <gmock/gmock.h>

namespace {

class SheetCommands : public testing::Test, protected DrawingBench {
protected:
    QString comment(int index) const {
        return programa.Main(Programa61::RowComment, block(index).row);
    }
    void drawAndCopy(const QString &input, const QString &output) {
        draw(u"55"_s);
        programa.Main(Programa61::OperandValue, block(0).row, input);
        programa.Main(Programa61::OperandValue + 1, block(0).row, output);
        drag({50, body(0).y()}, {50, body(0).y()});
        Formedicion(workbench, ClipboardCommand::Copiar);
    }
    /// As if the program that is open were another one now.
    void leaveForOtherProgram() {
        workbench.clipboard->isOfOpenProgram = false;
        workbench.servicios.path += u"other.Zvd"_s;
    }
};

TEST_F(SheetCommands, LinesAreCutCopiedAndPasted) {
    draw(u"55 96+48 64"_s);
    prompts.reply(Prompts::Answer::Ok);
    Formedicion(workbench, ClipboardCommand::Cortar);
    EXPECT_EQ(prompts.asked.last(), u"No Hay Selección para Cortar");
    EXPECT_FALSE(canPaste(workbench));

    drag(body(2), body(3)); // from a block within its line
    Formedicion(workbench, ClipboardCommand::Cortar);
    EXPECT_EQ(drawn(), u"55");
    Formedicion(workbench, ClipboardCommand::Pegar);
    EXPECT_EQ(drawn(), u"96+48 64 55");

    drag({50, body(3).y()}, {50, body(3).y()});
    Formedicion(workbench, ClipboardCommand::Copiar);
    click(body(1));
    Formedicion(workbench, ClipboardCommand::Importar);
    EXPECT_EQ(drawn(), u"55 96+48 64 55");
    for (const QStringView before : {u"96+48 64 55", u"55", u"55 96+48 64"}) {
        undoChange(workbench);
        EXPECT_EQ(drawn(), before);
    }
}

/// The cursor may still be on the end of a condition, and what is pasted there belongs to that.
TEST_F(SheetCommands, APasteGoesToTheEndOfTheSheetAfterAClickThere) {
    draw(u"33 55 37"_s);
    drag({50, body(0).y()}, {50, body(2).y()});
    Formedicion(workbench, ClipboardCommand::Copiar);
    click(body(2));
    click(belowAll());
    Formedicion(workbench, ClipboardCommand::Pegar);
    EXPECT_EQ(drawn(), u"33 55 37 33 55 37");
    EXPECT_EQ(block(3).row, cursor.Puntero);
}

/// It is written in the first one, and the sheet has no other place for it.
TEST_F(SheetCommands, TheItemsOfASelectorKeepWhatTheyShare) {
    draw(u"46 36 36 37"_s);
    const auto calls = [&] {
        QStringList enablers;
        for (int row = block(1).row; deviceOf(programa, row) == 36; ++row)
            enablers += programa.Main(Programa61::OperandValue, row);
        return enablers.join(u' ');
    };
    const QString second = u" [_[ ITEM 01 ]_]"_s, third = u" [_[ ITEM 02 ]_]"_s;
    programa.Main(Programa61::OperandValue, block(1).row, u"MARCHA"_s);
    ASSERT_EQ(calls(), u"MARCHA"_s + second);

    workbench.servicios.Inserta = true;
    click(body(1), 36);
    EXPECT_EQ(calls(), u"MARCHA"_s + second + third);

    drag({50, body(1).y()}, {50, body(1).y()});
    Formedicion(workbench, ClipboardCommand::Cortar);
    EXPECT_EQ(calls(), u"MARCHA"_s + second);
    click(body(2));
    Formedicion(workbench, ClipboardCommand::Pegar);
    EXPECT_EQ(calls(), u"MARCHA"_s + second + third);

    for (int left = 2; left > 0; --left) {
        click(body(1));
        deleteBlock(workbench);
        EXPECT_EQ(calls(), left == 2 ? u"MARCHA"_s + second : u"MARCHA"_s);
    }
    workbench.servicios.Inserta = true;
    click(body(1), 36);
    EXPECT_EQ(calls(), u"MARCHA"_s + second);
    workbench.servicios.Inserta = false;
    click(body(1), 36);
    EXPECT_EQ(calls(), u"MARCHA"_s + second);
}

TEST_F(SheetCommands, ASelectorNumbersItsItemsWhenItHasItsEnd) {
    draw(u"36 36 36 33 37 33"_s);
    const auto enabler = [&](int index) {
        return programa.Main(Programa61::OperandValue, block(index).row);
    };
    for (int index = 0; index < 3; ++index)
        programa.Main(Programa61::OperandValue, block(index).row, u"MARCHA%1"_s.arg(index));
    workbench.servicios.Inserta = true;
    click(body(0), 46);
    ASSERT_EQ(drawn(), u"46 36 36 36 33 37 33");
    for (int index = 0; index < 3; ++index)
        EXPECT_EQ(enabler(1 + index), u"MARCHA%1"_s.arg(index));

    workbench.servicios.Inserta = true;
    click(body(3), 37);
    ASSERT_EQ(drawn(), u"46 36 36 37 36 33 37 33");
    EXPECT_EQ(enabler(2), u"[_[ ITEM 01 ]_]");
    EXPECT_EQ(enabler(4), u"MARCHA2");
}

/// The last result before its line could be one that is always 1.
TEST_F(SheetCommands, ABlockThatLosesItsWireHasToBeGivenAnInput) {
    const struct {
        QString line;
        int deleted; ///< block, counted from 0
        QString input;
    } cases[] = {
        {u"96+55"_s, 0, u"[BITTMPA]"_s},    {u"113+113"_s, 0, u"[REGTMP0]"_s},
        {u"96+48+55"_s, 1, u"[[ BIT ]]"_s}, // it hangs on the comparison now
        {u"96 55"_s, 0, u"[BITTMPA]"_s},    {u"96 55 55"_s, 1, u"[[ BIT ]]"_s}, // so does this one
    };
    for (const auto &[line, deleted, input] : cases) {
        SCOPED_TRACE(line.toStdString());
        DrawingBench bench;
        bench.draw(u"55 "_s + line);
        bench.click(bench.body(1 + deleted));
        deleteBlock(bench.workbench);
        const int last = int(bench.workbench.alambrado->blocks().size()) - 1;
        EXPECT_EQ(bench.programa.Main(Programa61::OperandValue, bench.block(last).row), input);
        const bool told = bench.workbench.servicios.Mensaje().contains(u"PERDIO SU ENTRADA");
        EXPECT_EQ(told, input != u"[[ BIT ]]");
    }
}

/// Another program has other formats of the display under the same numbers.
TEST_F(SheetCommands, PastedBlocksShowTheFormatThatTheyShowed) {
    Sistema61 &sistema = workbench.open.sistema;
    const struct {
        QString copied, first, second, pasted;
        bool isOwn = false;
    } cases[] = {
        {u"[01] DOS"_s, u"UNO"_s, u"DOS"_s, u"[01] DOS"_s},
        {u"[01] DOS"_s, u"DOS"_s, u"UNO"_s, u"[00] DOS"_s},
        {u"[01] DOS"_s, u"UNO"_s, u"TRES"_s, u"[02] DOS"_s},
        {u"[01]"_s, u"UNO"_s, u"TRES"_s, u"[02] DOS"_s},
        {u"[01]"_s, u"UNO"_s, u"TRES"_s, u"[01]"_s, true},
        {u"[01] DOS"_s, u"UNO"_s, u"TRES"_s, u"[01] TRES"_s, true},
        {u"[FORMATO_1]"_s, u"DOS"_s, u"UNO"_s, u"[FORMATO_0]"_s},
        {u"[FORMATO_1]"_s, u"UNO"_s, u"TRES"_s, u"[FORMATO_1]"_s, true},
    };
    for (const auto &[copied, first, second, pasted, isOwn] : cases) {
        programa.Borra();
        sistema.set(formatCell(1), u"DOS"_s);
        sistema.set(formatCell(2), {});
        draw(u"55"_s);
        programa.Main(Programa61::Instruction, block(0).row, u"VSBONNNN_"_s);
        programa.Main(Programa61::OperandValue + 1, block(0).row, copied);
        drag({50, body(0).y()}, {50, body(0).y()});
        Formedicion(workbench, ClipboardCommand::Copiar);
        if (!isOwn) {
            leaveForOtherProgram();
            programa.Borra();
        }
        sistema.set(formatCell(0), first);
        sistema.set(formatCell(1), second);
        Formedicion(workbench, ClipboardCommand::Pegar);
        EXPECT_EQ(programa.Main(Programa61::OperandValue + 1, block(0).row), pasted);
        if (isOwn)
            continue;
        // Once more, into a third program.
        programa.Borra();
        for (const auto &[format, text] : {std::pair(0, u"CERO"_s), {1, u"UNO"_s}, {2, u"DOS"_s}})
            sistema.set(formatCell(format), text);
        Formedicion(workbench, ClipboardCommand::Pegar);
        EXPECT_THAT((QStringList{u"[02] DOS"_s, u"[FORMATO_2]"_s}),
                    testing::Contains(programa.Main(Programa61::OperandValue + 1, block(0).row)));
    }
}

/// And other clocks.
TEST_F(SheetCommands, PastedBlocksCountByTheirClock) {
    Sistema61 &sistema = workbench.open.sistema;
    const Cell fourthClock = inRows(cell::firstClock, 3), fifthClock = inRows(cell::firstClock, 4);
    sistema.set(fourthClock, u"1 MIN."_s);
    draw(u"55"_s);
    programa.Main(Programa61::OperandValue, block(0).row, u"4,CLOCK_"_s);
    drag({50, body(0).y()}, {50, body(0).y()});
    Formedicion(workbench, ClipboardCommand::Copiar);
    for (const auto &[fourth, fifth, pasted] :
         {std::tuple(u"10 SEG."_s, u"1 MIN."_s, u"5,CLOCK_"_s),
          {u"1 MIN."_s, u"10 SEG."_s, u"4,CLOCK_"_s}}) {
        sistema.set(fourthClock, fourth);
        sistema.set(fifthClock, fifth);
        Formedicion(workbench, ClipboardCommand::Pegar);
        EXPECT_EQ(programa.Main(Programa61::OperandValue, block(0).row), pasted);
    }
}

/// Its clock may have got another time since, also when the program has got another name.
TEST_F(SheetCommands, ABlockKeepsItsClockInItsOwnProgram) {
    Sistema61 &sistema = workbench.open.sistema;
    const Cell divisor = inRows(cell::secondClockPeriod, 1);
    for (const bool isOwn : {true, false}) {
        programa.Borra();
        sistema.set(divisor, u"10"_s);
        drawAndCopy(u"3,CLOCK_"_s, u"[1 SEG.]"_s);
        workbench.servicios.path += u"renamed.Zvd"_s;
        if (!isOwn) {
            leaveForOtherProgram();
            prompts.reply(Prompts::Answer::Ok); // the name in a block stays
        }
        sistema.set(divisor, u"5"_s);
        Formedicion(workbench, ClipboardCommand::Pegar);
        EXPECT_EQ(programa.Main(Programa61::OperandValue, block(0).row) == u"3,CLOCK_", isOwn);
        EXPECT_EQ(prompts.asked.join(u' ').endsWith(u"\n1 SEG."), !isOwn);
    }
}

/// It would start a motor of this program.
TEST_F(SheetCommands, ABlockThatWritesAWholePortIsToldWhoElseIsThere) {
    Sistema61 &sistema = workbench.open.sistema;
    sistema.set({0, row::outputs}, u"LUZ"_s);
    draw(u"55"_s);
    programa.Main(Programa61::OperandValue, block(0).row, u"[SALIDA_A]"_s);
    drag({50, body(0).y()}, {50, body(0).y()});
    Formedicion(workbench, ClipboardCommand::Copiar);
    sistema.set({1, row::outputs}, u"MOTOR"_s);
    Formedicion(workbench, ClipboardCommand::Pegar);
    EXPECT_FALSE(prompts.asked.join(u' ').contains(u"MOTOR"_s)) << "in its own program";
    leaveForOtherProgram();
    prompts.reply(Prompts::Answer::Ok);
    Formedicion(workbench, ClipboardCommand::Pegar);
    EXPECT_TRUE(prompts.asked.join(u' ').endsWith(u"\n[SALIDA_A]: con MOTOR"_s));
}

/// It would lose pulses here, or wait for a key that nobody reads.
TEST_F(SheetCommands, ABlockIsToldWhichOfItsPinsAreServedOtherwise) {
    Sistema61 &sistema = workbench.open.sistema;
    sistema.set({0, row::inputFalls}, u"CAUDAL"_s);
    sistema.set({0, row::outputs}, u"LUZ"_s);
    sistema.set({group::inputPorts, row::fastGroup}, u"A"_s);
    sistema.set(cell::sharedPorts, u"A"_s);
    for (const auto &[place, text] : timerAt(2, u"1000"_s) + channelAs(2, 0, Channel::Pwm))
        sistema.set(place, text);
    drawAndCopy(u"CAUDAL_R"_s, u"[TIM2_CANAL0H]"_s);
    leaveForOtherProgram();
    prompts.asked.clear();
    Formedicion(workbench, ClipboardCommand::Pegar);
    EXPECT_TRUE(prompts.asked.isEmpty()) << "nothing is otherwise";
    sistema.set(cell::filteredFastPorts, u"A"_s);
    sistema.set(cell::sharedPorts, {});
    for (const auto &[place, text] : timerAt(2, u"4000"_s))
        sistema.set(place, text);
    prompts.reply(Prompts::Answer::Ok);
    Formedicion(workbench, ClipboardCommand::Pegar);
    ASSERT_EQ(prompts.asked.size(), 1);
    const QStringList notes = prompts.asked[0].split(u"\n\n"_s);
    ASSERT_EQ(notes.size(), 2);
    EXPECT_TRUE(notes[0].contains(u"Filtro"_s) && notes[0].endsWith(u"\nTIM2_CANAL0H, CAUDAL_R"_s));
    EXPECT_TRUE(notes[1].endsWith(u"en la Página RECURSOS:\nCAUDAL_R"_s));
}

/// The button of one program would start the motor of the other.
TEST_F(SheetCommands, ABlockIsToldWhatItSharesWithThoseOfAnotherProgram) {
    Sistema61 &sistema = workbench.open.sistema;
    sistema.set({0, row::ramVariables}, u"1: AVISOS"_s);
    ASSERT_TRUE(storeFlags(sistema, u"AVISOS"_s, {u"ORDEN"_s}));
    drawAndCopy(u"MARCHA_N"_s, u"ORDEN"_s);
    leaveForOtherProgram();
    programa.Main(Programa61::OperandValue, block(0).row, u"PULSADOR_N"_s);
    prompts.reply(Prompts::Answer::Ok);
    Formedicion(workbench, ClipboardCommand::Pegar);
    EXPECT_TRUE(prompts.asked.join(u' ').endsWith(u"\nORDEN"_s));
    Formedicion(workbench, ClipboardCommand::Pegar); // the program has such a line now
}

/// A motor would start by itself, or a block would have a device of another kind.
TEST_F(SheetCommands, ABlockIsToldWhatIsOtherwiseThanInItsProgram) {
    const ProgramDocument empty = workbench.open;
    const auto withDevice = [](const QString &code) {
        return u"[[ESCALA]]\r\n        %1\r\n[[AJUSTA]]\r\n        JSR   AJUSTE\r\n"
               "[[FIN_DISPOSITIVOS]]\r\n"_s.arg(code);
    };
    const auto connect = [&](const QString &integrity, const QString &device,
                             const QStringList &variables) {
        workbench.open = empty;
        workbench.open.sistema.set(cell::integrityBytes, integrity);
        workbench.open.sistema.set(cell::displayMaskBit,
                                   device == u"INCA" ? u"OCULTA"_s : QString());
        workbench.open.sistema.set({group::display, row::normalGroup}, u"1"_s);
        programa.Devices = withDevice(device);
        programa.Rutinas = u";*** Ajusta ***\r\nAJUSTE: %1\r\n        RTS\r\n"_s.arg(device);
        for (int entry = 0; entry < variables.size(); ++entry)
            workbench.open.sistema.set({entry, row::ramVariables}, variables[entry]);
        layOut();
    };
    const QStringList pair{u"1: ORDEN"_s, u"2: VALOR"_s};
    const struct {
        QString input, integrityThere, integrityHere, deviceHere;
        QStringList variablesHere;
        QString told;
    } cases[] = {
        {u"MARCHA_N"_s, {}, u"8"_s, u"INCA"_s, pair, u"un Motor Podría Arrancar Solo"_s},
        {u"MARCHA_N"_s, u"8"_s, {}, u"INCA"_s, pair, u"Un Reinicio Borra las Variables"_s},
        {u"[RUTINA_BACKUP]"_s, {}, {}, u"INCA"_s, pair, u"Revise los Bloques que ya Tenía"_s},
        {u"[[ESCALA]]"_s, {}, {}, u"LSLA"_s, pair, u"\n[[ESCALA]]"_s},
        {u"AJUSTE"_s, {}, {}, u"LSLA"_s, pair, u"las Llaman:\nAJUSTE"_s},
        {u"[[AJUSTA]]"_s, {}, {}, u"LSLA"_s, pair, u"las Llaman:\nAJUSTE"_s},
        {u"MARCHA_N"_s, {}, {}, u"LSLA"_s, pair, {}},
        {u"ORDEN"_s, {}, {}, u"INCA"_s, {}, u"\n1: ORDEN, 2: VALOR"_s},
        {u"OCULTA"_s, {}, {}, u"LSLA"_s, pair, u"Enmascaramiento del Display: OCULTA"_s},
    };
    for (const auto &[input, integrityThere, integrityHere, deviceHere, variablesHere, told] :
         cases) {
        SCOPED_TRACE(told);
        connect(integrityThere, u"INCA"_s, pair);
        drawAndCopy(input, u"LUZ"_s);
        programa.Main(Programa61::Instruction, block(0).row, u"MVWBNNNN_"_s);
        drag({50, body(0).y()}, {50, body(0).y()});
        Formedicion(workbench, ClipboardCommand::Copiar);
        connect(integrityHere, deviceHere, variablesHere);
        draw(u"64"_s); // a block of the program's own
        leaveForOtherProgram();
        prompts.asked.clear();
        if (!told.isEmpty())
            prompts.reply(Prompts::Answer::Ok);
        Formedicion(workbench, ClipboardCommand::Pegar);
        EXPECT_TRUE(told.isEmpty() ? prompts.asked.isEmpty()
                                   : prompts.asked.join(u' ').contains(told))
            << prompts.asked.join(u' ');
    }
}

TEST_F(SheetCommands, ABlockIsToldOfAnotherRoutineThatItsDeviceCalls) {
    programa.Devices = u"[[LLAMA]]\r\n\tJSR\t[<:SUMA>]\r\n[[FIN_DISPOSITIVOS]]\r\n"_s;
    workbench.open.sistema.set(routineName(0), u"SUMA"_s);
    openSheet(workbench, segment::routines);
    draw(u"64"_s);
    const int routine = block(0).row;
    openSheet(workbench, segment::normalTasks);
    draw(u"163"_s);
    programa.Main(Programa61::OperandValue + 1, block(0).row, u"[[LLAMA]]"_s);
    drag({50, body(0).y()}, {50, body(0).y()});
    Formedicion(workbench, ClipboardCommand::Copiar);
    programa.Main(Programa61::OperandValue + 1, routine + 1, u"OTRO"_s);
    leaveForOtherProgram();
    prompts.reply(Prompts::Answer::Ok);
    Formedicion(workbench, ClipboardCommand::Pegar);
    EXPECT_TRUE(prompts.asked.join(u' ').endsWith(u"\nSUMA"_s)) << prompts.asked.join(u' ');
}

/// A lamp that is switched over twice stays dark, but each state needs its own such line.
TEST_F(SheetCommands, ALineOfAnotherProgramIsToldWhereItWorksTwice) {
    constexpr int state = segment::firstState(0);
    openSheet(workbench, state);
    draw(u"55"_s);
    programa.Main(Programa61::Instruction, block(0).row, u"TGBBNNNN_"_s);
    programa.Main(Programa61::OperandValue + 1, block(0).row, u"LAMPARA"_s);
    drag({50, body(0).y()}, {50, body(0).y()});
    Formedicion(workbench, ClipboardCommand::Copiar);
    leaveForOtherProgram();
    openSheet(workbench, state + 1);
    prompts.asked.clear();
    Formedicion(workbench, ClipboardCommand::Pegar);
    EXPECT_TRUE(prompts.asked.isEmpty());
    prompts.reply(Prompts::Answer::Ok);
    Formedicion(workbench, ClipboardCommand::Pegar);
    EXPECT_TRUE(prompts.asked.join(u' ').contains(u"\nLAMPARA en "_s));
}

/// There a variable may have a byte where it had two.
TEST_F(SheetCommands, PastedBlocksFindTheBytesOfTheirVariables) {
    Sistema61 &sistema = workbench.open.sistema;
    sistema.set({0, row::ramVariables}, u"2: TOTAL"_s);
    draw(u"55"_s);
    programa.Main(Programa61::Instruction, block(0).row, u"MKDWNNNN_"_s);
    for (const auto &[operand, type, value] :
         {std::tuple(0, u"0KE"_s, u"500"_s), {1, u"1WS"_s, u"TOTAL"_s}}) {
        programa.Main(Programa61::OperandType + operand, block(0).row, type);
        programa.Main(Programa61::OperandValue + operand, block(0).row, value);
    }
    drag({50, body(0).y()}, {50, body(0).y()});
    Formedicion(workbench, ClipboardCommand::Copiar);
    Formedicion(workbench, ClipboardCommand::Pegar);
    const int rows = programa.Cantidadmain();

    sistema.set({0, row::ramVariables}, u"1: TOTAL"_s);
    sistema.set({1, row::ramVariables}, u"1: VECINA"_s);
    prompts.reply(Prompts::Answer::No).reply(Prompts::Answer::Yes);
    Formedicion(workbench, ClipboardCommand::Pegar);
    EXPECT_EQ(programa.Cantidadmain(), rows);
    Formedicion(workbench, ClipboardCommand::Importar);
    EXPECT_EQ(programa.Cantidadmain(), rows + 1);
}

/// The old name may be missing by now, or be another motor's.
TEST_F(SheetCommands, PastedBlocksHaveTheNamesThatTheirProgramHasGivenSince) {
    Sistema61 &sistema = workbench.open.sistema;
    const NamePlace button{{pinCell::d0, row::inputFalls}}, motor{{pinCell::d0 + 1, row::outputs}},
        fan{{pinCell::d0 + 2, row::outputs}};
    setTextAt(sistema, button, u"MARCHA"_s);
    setTextAt(sistema, motor, u"MOTOR"_s);
    setTextAt(sistema, fan, u"ASPA"_s);
    drawAndCopy(u"MARCHA_N"_s, u"MOTOR"_s);
    giveNewName(workbench, button, u"INICIO"_s);
    giveNewName(workbench, motor, u"SIERRA"_s);
    giveNewName(workbench, fan, u"MOTOR"_s);
    for (const ClipboardCommand command : {ClipboardCommand::Pegar, ClipboardCommand::Importar}) {
        programa.Borra();
        Formedicion(workbench, command);
        ASSERT_EQ(programa.Cantidadmain(), 1);
        EXPECT_EQ(programa.Main(Programa61::OperandValue, 1), u"INICIO_N");
        EXPECT_EQ(programa.Main(Programa61::OperandValue + 1, 1), u"SIERRA");
    }

    prompts.reply(folder.filePath(u"sierra.Zvd"_s));
    ASSERT_TRUE(Guardarprograma(workbench, Save::As));
    ASSERT_TRUE(Abrirprograma(workbench, workbench.servicios.path));
    openSheet(workbench, segment::normalTasks);
    giveNewName(workbench, motor, u"DISCO"_s);
    giveNewName(workbench, fan, u"SIERRA"_s);
    programa.Borra();
    Formedicion(workbench, ClipboardCommand::Pegar);
    EXPECT_EQ(programa.Main(Programa61::OperandValue + 1, 1), u"DISCO") << "opened again";
}

/// In its own program, a byte that has another name is still the same.
TEST_F(SheetCommands, PastedBlocksDoNotTakeTheBytesOfAnotherProgramUnasked) {
    Sistema61 &sistema = workbench.open.sistema;
    sistema.set({0, row::ramVariables}, u"1: TOTAL"_s);
    sistema.set({1, row::ramVariables}, u"1: BAJO"_s);
    draw(u"55"_s);
    programa.Main(Programa61::Instruction, block(0).row, u"MKDWNNNN_"_s);
    programa.Main(Programa61::OperandType + 1, block(0).row, u"1WS"_s);
    programa.Main(Programa61::OperandValue + 1, block(0).row, u"TOTAL"_s);
    drag({50, body(0).y()}, {50, body(0).y()});
    Formedicion(workbench, ClipboardCommand::Copiar);
    const int rows = programa.Cantidadmain();
    sistema.set({1, row::ramVariables}, u"1: MOTOR"_s);
    Formedicion(workbench, ClipboardCommand::Pegar);
    EXPECT_EQ(programa.Cantidadmain(), rows + 1);
    leaveForOtherProgram();
    prompts.reply(Prompts::Answer::No);
    Formedicion(workbench, ClipboardCommand::Pegar);
    EXPECT_EQ(programa.Cantidadmain(), rows + 1);
}

/// Or two where it had one, and a block of one byte has the high one.
TEST_F(SheetCommands, PastedBlocksDoNotReadAHighByteUnasked) {
    Sistema61 &sistema = workbench.open.sistema;
    sistema.set({0, row::ramVariables}, u"1: TOTAL"_s);
    draw(u"55"_s);
    programa.Main(Programa61::Instruction, block(0).row, u"MKKFNNNN_"_s);
    programa.Main(Programa61::OperandType + 1, block(0).row, u"1FS"_s);
    programa.Main(Programa61::OperandValue + 1, block(0).row, u"TOTAL"_s);
    drag({50, body(0).y()}, {50, body(0).y()});
    Formedicion(workbench, ClipboardCommand::Copiar);
    const int rows = programa.Cantidadmain();
    const auto paste = [&] {
        Formedicion(workbench, ClipboardCommand::Pegar);
        return programa.Cantidadmain() - rows;
    };
    sistema.set({0, row::ramVariables}, u"2: TOTAL"_s);
    prompts.reply(Prompts::Answer::No);
    EXPECT_EQ(paste(), 0);
    sistema.set({0, row::ramVariables}, u"1: TOTAL"_s);
    EXPECT_EQ(paste(), 1);
}

/// Or the edge of a button where it had its level: a delay would never end, or never begin. Of one
/// that is not negated here, a lamp would go out where it went on.
TEST_F(SheetCommands, PastedBlocksDoNotReadAnInputOtherwiseUnasked) {
    Sistema61 &sistema = workbench.open.sistema;
    sistema.set({group::inputPorts, row::normalGroup}, u"A"_s);
    draw(u"55"_s);
    programa.Main(Programa61::OperandValue, block(0).row, u"PULSADOR_N"_s);
    const InputPin level{.pin = 0, .level = u"PULSADOR"_s}, edge{.pin = 0, .fall = u"PULSADOR"_s},
        negated{.pin = 0, .level = u"PULSADOR"_s, .negated = true};
    const auto connect = [&](InputPin input) {
        input.scan = readInput(sistema, 0).scan;
        writeInput(sistema, input);
    };
    for (const auto &[there, here] :
         {std::pair(level, edge), {edge, level}, {level, negated}, {negated, level}}) {
        connect(there);
        drag({50, body(0).y()}, {50, body(0).y()});
        Formedicion(workbench, ClipboardCommand::Copiar);
        const int rows = programa.Cantidadmain();
        connect(here);
        prompts.reply(Prompts::Answer::No).reply(Prompts::Answer::Yes);
        Formedicion(workbench, ClipboardCommand::Pegar);
        EXPECT_EQ(programa.Cantidadmain(), rows);
        Formedicion(workbench, ClipboardCommand::Pegar);
        EXPECT_EQ(programa.Cantidadmain(), rows + 1);
    }
}

/// A block keeps the number, and the sheet tells what the display shows.
TEST_F(SheetCommands, BlocksHaveTheTextOfTheirFormat) {
    draw(u"55"_s);
    const int row = block(0).row;
    programa.Main(Programa61::Instruction, row, u"VSBONNNN_"_s);
    programa.Main(Programa61::OperandValue + 1, row, u"[00] UNO"_s);
    workbench.open.sistema.set(formatCell(0), u"UNO"_s);
    openPage(workbench, pageKey::formats.toString());
    workbench.page->moveTo(1, 1);
    commitText(workbench, u"Dos"_s);
    EXPECT_EQ(programa.Main(Programa61::OperandValue + 1, row), u"[00] Dos");
}

TEST_F(SheetCommands, ASelectionStaysOnItsSheet) {
    draw(u"55 64"_s);
    drag(body(0), body(1));
    ASSERT_TRUE(hasSelectedRows(workbench));
    enterSheet(workbench, segment::initialization);
    enterSheet(workbench, segment::normalTasks);
    EXPECT_FALSE(hasSelectedRows(workbench));
}

TEST_F(SheetCommands, ACommentGoesToEveryRowOfItsLineAndKeepsTheirTags) {
    draw(u"96+48 55"_s);
    programa.Main(Programa61::RowComment, block(1).row, u"_V_01_02 "_s);
    programa.marks = {};
    setComment(workbench, CommentKind::Line, block(1).row, u"PESO"_s);
    EXPECT_EQ(QStringList({comment(0), comment(1), comment(2)}),
              QStringList({u"PESO"_s, u"_V_01_02 PESO"_s, {}}));
    EXPECT_EQ(programa.marks, Marks{.Modificado = true});

    setComment(workbench, CommentKind::Line, block(0).row, u";PESO"_s);
    EXPECT_EQ(comment(1), u";_V_01_02 PESO");
    EXPECT_TRUE(programa.marks.Compilable);

    programa.marks = {};
    for (const QString &typed : {u"OTRA NOTA"_s, QString(), u"PESO"_s})
        setComment(workbench, CommentKind::Line, block(0).row, typed);
    EXPECT_EQ(comment(0), u";PESO") << "words typed over those of an idle line do not start it";
    EXPECT_FALSE(programa.marks.Compilable);
    programa.Main(Programa61::RowComment, block(0).row, u";Peso"_s); // a sample has such ones
    setComment(workbench, CommentKind::Line, block(0).row, u"PESO"_s);
    EXPECT_EQ(comment(0), u"PESO");

    drag(body(0), body(2));
    Bloqueagrupos(workbench);
    EXPECT_EQ(QStringList({comment(0), comment(2)}), QStringList({u";PESO"_s, u";"_s}));
    click(body(1));
    Bloqueagrupos(workbench);
    EXPECT_EQ(QStringList({comment(0), comment(2)}), QStringList({u"PESO"_s, u";"_s}));
}

TEST_F(SheetCommands, StructuresAreLabelledWithEveryChange) {
    draw(u"33 55 37"_s);
    EXPECT_EQ(programa.Main(Programa61::OperandValue + 1, block(2).row), u"EI  000");
    click(body(0));
    Teclas(workbench, Qt::Key_Delete);
    EXPECT_EQ(programa.Main(Programa61::OperandValue + 1, block(1).row), u"SOBRA");
}

TEST_F(SheetCommands, AStructureErrorTakesTheCursorOnlyOnce) {
    draw(u"55 64 46 33"_s);
    EXPECT_EQ(workbench.servicios.Mensaje(), u"NO SE DEBE ANIDAR UN CONDICIONAL EN UN SELECTOR");
    click(body(0));
    Teclas(workbench, Qt::Key_Delete);
    Teclas(workbench, Qt::Key_Delete);
    EXPECT_EQ(drawn(), u"46 33");
    EXPECT_EQ(beeps, 1);
}

TEST_F(SheetCommands, TheKeysDeleteOnlyWhatTheUserSees) {
    draw(u"55 64 41+39 65"_s);
    click(body(1));
    Teclas(workbench, Qt::Key_Backspace);
    EXPECT_EQ(drawn(), u"55 41+39 65");
    EXPECT_EQ(cursor.Puntero, block(0).row);

    setTopRow(programa, programa.Tarea, block(1).row);
    layOut();
    Teclas(workbench, Qt::Key_Delete); // scrolled away
    click(body(0));
    Teclas(workbench, Qt::Key_Delete); // the next block needs it
    EXPECT_EQ(beeps, 2);
    click(body(2));
    arriveAt(workbench, {});
    Teclas(workbench, Qt::Key_Delete); // another window is in front
    EXPECT_EQ(drawn(), u"55 41+39 65");
}

TEST_F(SheetCommands, InsertModeNeedsABlockToInsertBefore) {
    Teclas(workbench, Qt::Key_Insert);
    EXPECT_EQ(workbench.servicios.Mensaje(), u"SOBREESCRITURA DE DISPOSITIVOS");
    draw(u"55"_s);
    Teclas(workbench, Qt::Key_Insert);
    EXPECT_EQ(workbench.servicios.Mensaje(), u"INSERCION DE DISPOSITIVOS");
    Teclas(workbench, Qt::Key_Insert);
    EXPECT_FALSE(workbench.servicios.Inserta);
}

TEST_F(SheetCommands, TheCursorStepsByLinesAndAlongThem) {
    draw(u"55 96+48 64"_s);
    using enum CursorStep;
    const std::pair<CursorStep, int> steps[] = {{First, 0}, {Up, 0},    {Right, 0}, {Down, 1},
                                                {Right, 2}, {Right, 2}, {Down, 3},  {Down, 3},
                                                {Up, 1},    {Left, 1},  {Last, 3}};
    for (const auto &[step, index] : steps) {
        moveCursor(workbench, step);
        EXPECT_EQ(cursor.Puntero, block(index).row) << int(step);
    }
    for (const auto &[step, index] : {std::pair(Up, 3), {Down, 0}}) {
        click(belowAll());
        moveCursor(workbench, step);
        EXPECT_EQ(cursor.Puntero, block(index).row) << int(step);
    }
}

} // namespace
