#include "libraries/chip_program.h"
#include "names/flags.h"
#include "platform/whole_file.h"
#include "project/import_selection.h"
#include "support/blocks.h"
#include "support/drawing_bench.h"
#include "support/printers.h"
#include "tasks/fast_tasks.h"
#include "workbench/commands.h"
#include "workbench/program_edits.h"

#include <QDir>

#include <gtest/gtest.h>

namespace {

struct WholeImport : testing::Test, NewProgramBench {
    QByteArray builtImage() {
        EXPECT_FALSE(Generarcodhex(workbench)) << workbench.servicios.Mensaje().toStdString();
        return readFile(workbench.folders.path(u"X.Sx"_s)).value_or(QByteArray());
    }

    void storeProgram(const QString &path, const PlacedBlock &block, const QStringList &variables) {
        programa.Borra();
        addBlock(programa, segment::normalTasks, block);
        for (int entry = 0; entry < 4; ++entry)
            workbench.open.sistema.set({entry, row::ramVariables}, variables.value(entry));
        prompts.reply(path);
        ASSERT_TRUE(Guardarprograma(workbench, Save::As));
    }

    /// Brings the flags of the other program, or its first task. The user is told why he may not
    /// want that, and says no; nothing: he is not asked.
    void refuseImport(const QString &other, const QString &told, bool bringsFlags = false) {
        prompts.reply(other);
        Import import = chooseImport(workbench).value();
        for (ImportRow &part : import.rows)
            if (bringsFlags && part.text.contains(u"BOOLEANOS_A"))
                part.mode = ImportMode::Complementa;
            else if (part.kind == ImportRow::Kind::Task && part.first == segment::normalTasks)
                part.mode = bringsFlags ? ImportMode::None : ImportMode::Reemplaza;
        prompts.asked.clear();
        if (!told.isEmpty())
            prompts.reply(Prompts::Answer::No);
        pasteImport(workbench, import);
        ASSERT_EQ(prompts.asked.size(), told.isEmpty() ? 0 : 1);
        EXPECT_TRUE(prompts.asked.join(u' ').contains(told)) << told.toStdString();
    }
};

TEST_F(WholeImport, MakesTheFirmwareOfEverySample) {
    startProgram();
    const QFileInfoList samples = QDir(folder.filePath(u"Zvd"_s)).entryInfoList({u"*.Zvd"_s});
    ASSERT_FALSE(samples.isEmpty());
    for (const QFileInfo &sample : samples) {
        SCOPED_TRACE(sample.fileName().toStdString());
        programa.marks.Modificado = false;
        ASSERT_TRUE(Abrirprograma(workbench, sample.filePath()));
        const QByteArray image = builtImage();
        const QString code = workbench.open.sistema[cell::securityCode];

        prompts.reply(folder.filePath(u"Zvs/ZVP32SYS.Zvl"_s)).reply(sample.filePath());
        ASSERT_TRUE(Nuevaaplicacion(workbench, u"U"_s));
        workbench.open.sistema.set(cell::securityCode, code); // it stays the program's own
        std::optional<Import> import = chooseImport(workbench);
        ASSERT_TRUE(import);
        for (int row = 0; row < import->rows.size(); ++row)
            if (import->rows[row].kind == ImportRow::Kind::Group)
                Seleccionaimportacion(*import, row);
        pasteImport(workbench, *import);
        EXPECT_EQ(workbench.servicios.Mensaje(), u"SEGMENTOS IMPORTADOS");
        workbench.servicios.path = folder.filePath(u"importado.Zvd"_s);
        EXPECT_TRUE(builtImage() == image);
    }
}

TEST_F(WholeImport, ATaskWithoutAPlaceIsNoSuccess) {
    startProgram();
    ASSERT_TRUE(Abrirprograma(workbench, folder.filePath(u"Zvd/01_Parpadeo.Zvd"_s)));
    prompts.reply(folder.filePath(u"Zvd/02_Luz_de_escalera.Zvd"_s));
    Import import = chooseImport(workbench).value();
    for (ImportRow &row : import.rows)
        if (row.name == u"ILUMINACION")
            row.mode = ImportMode::Reemplaza;
    prompts.reply(Prompts::Answer::Ok);
    pasteImport(workbench, import);
    EXPECT_EQ(workbench.servicios.Mensaje(), u"QUEDARON SEGMENTOS SIN IMPORTAR");
    EXPECT_TRUE(workbench.undo.empty());
}

/// Words and bytes of the same names, each imported where the others are.
TEST_F(WholeImport, BlocksFindTheBytesOfTheirVariables) {
    startProgram();
    const QString bytes = folder.filePath(u"bytes.Zvd"_s), words = folder.filePath(u"words.Zvd"_s);
    const QString task = workbench.open.sistema[Cell{0, row::normalTasks}];
    for (const auto &[path, variable, instruction] :
         {std::tuple(bytes, u"1: %1"_s, u"MKKFNNNN_"_s), {words, u"2: %1"_s, u"MKDWNNNN_"_s}}) {
        workbench.open.programa.Borra();
        addBlock(programa, segment::initialization, {.instruction = u"MEAXNNNN_"_s});
        for (const auto &[place, name] : {std::pair(0, u"TOTAL"_s), {2, u"PARCIAL"_s}}) {
            workbench.open.sistema.set({place, row::ramVariables}, variable.arg(name));
            workbench.open.sistema.set({place + 1, row::ramVariables}, u"1: VECINA_"_s + name);
            addBlock(programa, segment::normalTasks,
                     {.instruction = instruction,
                      .types = {u"0KE"_s, instruction.startsWith(u"MKD") ? u"1WS"_s : u"1FS"_s},
                      .values = {u"5"_s, name}});
        }
        prompts.reply(path);
        ASSERT_TRUE(Guardarprograma(workbench, Save::As));
    }
    const struct {
        QString open, other, row, told;
    } cases[] = {{bytes, words, u"T_"_s + upper(task), u"Con este Cambio Usarían VECINA"_s},
                 {words, bytes, u"RAM_DIRECTA"_s, u"Con este Cambio Usarían VECINA"_s},
                 {words, bytes, u"T_"_s + upper(task), u"Usarían Solo su Parte Alta"_s},
                 {bytes, words, u"RAM_DIRECTA"_s, u"Usarían Solo su Parte Alta"_s}};
    for (const auto &[open, other, row, told] : cases) {
        SCOPED_TRACE(row.toStdString());
        ASSERT_TRUE(Abrirprograma(workbench, open));
        const TextTable blocks = programa.Arrmain();
        prompts.reply(other);
        Import import = chooseImport(workbench).value();
        for (ImportRow &part : import.rows)
            if (part.text.contains(row))
                part.mode = ImportMode::Reemplaza;
        prompts.reply(Prompts::Answer::No);
        pasteImport(workbench, import);
        EXPECT_EQ(prompts.asked.last().count(told), 2) << "one for each variable";
        EXPECT_TRUE(programa.Arrmain() == blocks);
        EXPECT_TRUE(workbench.undo.empty());
    }
}

/// Though the program had the same block, which worked with its own variables.
TEST_F(WholeImport, AnImportedBlockFindsTheVariablesThatFollowedItsOwn) {
    startProgram();
    const QString other = folder.filePath(u"other.Zvd"_s), own = folder.filePath(u"own.Zvd"_s);
    const PlacedBlock word{.instruction = u"MKDWNNNN_"_s,
                           .types = {u"0KE"_s, u"1WS"_s},
                           .values = {u"5"_s, u"ORDEN"_s}},
        copyOfAnyLength{.instruction = u"MQWFWNNN_"_s,
                        .types = {u"0WE"_s, u"1FE"_s, u"2WQ"_s},
                        .values = {u"[BUFFER_RX]"_s, u"[CONT_RX]"_s, u"ORDEN"_s}};
    const struct {
        PlacedBlock block;
        QStringList theirs, own;
        QString told;
    } cases[] = {
        {word,
         {u"1: ORDEN"_s, u"1: BAJO"_s},
         {u"1: ORDEN"_s, u"1: MOTOR"_s},
         u"MOTOR en Lugar de BAJO"_s},
        {copyOfAnyLength,
         {u"1: ORDEN"_s, u"1: MODO"_s, u"1: TIEMPO"_s, u"1: BOMBA"_s},
         {u"1: TIEMPO"_s, u"1: ORDEN"_s, u"1: MODO"_s, u"1: BOMBA"_s},
         u"BOMBA en Lugar de TIEMPO"_s},
        {copyOfAnyLength, {u"8: ORDEN"_s, u"1: MODO"_s}, {u"8: ORDEN"_s, u"1: BOMBA"_s}, {}},
    };
    for (const auto &[block, theirs, ownVariables, told] : cases) {
        SCOPED_TRACE(theirs.join(u' ').toStdString());
        storeProgram(other, block, theirs);
        storeProgram(own, block, ownVariables);
        refuseImport(other, told);
    }
}

/// A block that clears a variable would clear the flags of the other program, too.
TEST_F(WholeImport, NoBlockGetsOtherFlagsIntoItsVariableUnasked) {
    startProgram();
    const QString other = folder.filePath(u"other.Zvd"_s), own = folder.filePath(u"own.Zvd"_s);
    const PlacedBlock clears{.instruction = u"MKKFNNNN_"_s,
                             .types = {u"0KE"_s, u"1FS"_s},
                             .values = {u"0"_s, u"AVISOS"_s}};
    const QStringList start{u"MARCHA"_s}, stop{{}, u"PARO"_s};
    const struct {
        QString other, own; ///< the variables of the flags
        QStringList theirFlags;
        bool bringsFlags;
        QString told;
        QStringList ownVariables = {u"1: AVISOS"_s, u"1: ORDENES"_s};
    } cases[] = {{u"AVISOS"_s, u"AVISOS"_s, stop, false, u"Otras: MARCHA."_s},
                 {u"AVISOS"_s, u"AVISOS"_s, stop, true, u"Otras: PARO."_s},
                 {u"AVISOS"_s, u"ORDENES"_s, start, false, u"Otras: MARCHA."_s},
                 {u"ORDENES"_s, u"ORDENES"_s, stop, true, {}},
                 {u"AVISOS"_s, u"AVISOS"_s, start, true, {}},
                 {u"AVISOS"_s, u"ORDENES"_s, stop, true, {}, {u"1: ORDENES"_s}},
                 {u"AVISOS"_s, u"ORDENES"_s, stop, true, u"Otras: PARO."_s}};
    for (const auto &[otherByte, ownByte, theirFlags, bringsFlags, told, ownVariables] : cases) {
        SCOPED_TRACE((otherByte + ownByte + told).toStdString());
        for (const auto &[path, byte, flags, variables] :
             {std::tuple(other, otherByte, theirFlags,
                         QStringList{u"1: AVISOS"_s, u"1: ORDENES"_s}),
              {own, ownByte, start, ownVariables}}) {
            for (const int group : {0, 9})
                workbench.open.sistema.set({group, row::flags}, {});
            ASSERT_TRUE(storeFlags(workbench.open.sistema, byte, flags));
            storeProgram(path, clears, variables);
        }
        refuseImport(other, told, bringsFlags);
    }
}

/// The valve of the other program would take the place of the water's level, and the pump run dry.
TEST_F(WholeImport, NoBlockTakesAnInputForSomethingElseUnasked) {
    startProgram();
    const QString other = folder.filePath(u"other.Zvd"_s), own = folder.filePath(u"own.Zvd"_s);
    const PlacedBlock opens{.instruction = u"MBBBNNNN_"_s,
                            .types = {u"0BE"_s, u"1BS"_s},
                            .values = {u"RIEGA_N"_s, u"AGUA"_s}};
    constexpr int button = 23, valve = 16;
    const struct {
        int ownButton, ownWater; ///< rows of the pins
        QString told;
        bool isOwnNegated = false;
        QString ownButtonCode = {};
    } cases[] = {{row::inputFalls, row::outputs, {}},
                 {row::inputFalls, row::inputLevels, u"AGUA para Darle un Valor"_s},
                 {row::inputFalls, row::inputRises, u"AGUA para Darle un Valor"_s},
                 {row::inputLevels, row::outputs, u"RIEGA_N como Flanco"_s},
                 {row::inputFalls, row::outputs, u"AGUA como Pin sin Negar"_s, true},
                 {row::inputRises, row::outputs, {}, false, u"2 (0 / N / P)"_s},
                 {row::inputFalls, row::outputs, u"RIEGA_N como Flanco al Bajar"_s, false,
                  u"2 (0 / N / P)"_s}};
    for (const auto &[ownButton, ownWater, told, isOwnNegated, ownButtonCode] : cases) {
        for (const auto &[path, buttonRow, waterRow, isNegated] :
             {std::tuple(other, int(row::inputFalls), int(row::outputs), false),
              {own, ownButton, ownWater, isOwnNegated}}) {
            Sistema61 &sistema = workbench.open.sistema;
            for (int names = row::inputLevels; names <= row::outputs; ++names) {
                sistema.set({button, names}, names == buttonRow ? u"RIEGA"_s : QString());
                sistema.set({valve, names}, names == waterRow ? u"AGUA"_s : QString());
            }
            sistema.set({valve, row::pinCodes},
                        isNegated ? u"1 (0 / P / N)"_s : u"0 (0 / P / P)"_s);
            sistema.set({button, row::pinCodes}, path == own ? ownButtonCode : QString());
            sistema.set({group::inputPorts, row::normalGroup}, u"CD"_s);
            storeProgram(path, opens, {});
        }
        refuseImport(other, told);
    }
}

/// The start button of one program would start the motor of the other.
TEST_F(WholeImport, TellsWhatNewBlocksShareWithThoseOfTheProgram) {
    startProgram();
    const QString other = folder.filePath(u"other.Zvd"_s), own = folder.filePath(u"own.Zvd"_s);
    ASSERT_TRUE(storeFlags(workbench.open.sistema, u"AVISOS"_s, {u"ORDEN"_s, u"LISTO"_s}));
    const auto copies = [](const QString &from, const QString &to) {
        return PlacedBlock{
            .instruction = u"MBBBNNNN_"_s, .types = {u"0BE"_s, u"1BS"_s}, .values = {from, to}};
    };
    const PlacedBlock starts = copies(u"MARCHA_N"_s, u"ORDEN"_s),
                      runs = copies(u"ORDEN"_s, u"MOTOR"_s);
    PlacedBlock toggles = copies(u"MARCHA_N"_s, u"MOTOR"_s), switchedOff = starts,
                sends = copies(u"[VERDADERO]"_s, u"NRZDEVICE"_s);
    toggles.instruction = u"TGBBNNNN_"_s;
    sends.instruction = u"LLBMNNNN_"_s;
    switchedOff.comment = u";"_s;
    const struct {
        PlacedBlock own, theirs;
        QString told;
    } cases[] = {{starts, copies(u"PULSADOR_N"_s, u"ORDEN"_s), u"\nORDEN"_s},
                 {runs, starts, u"\nORDEN"_s},
                 {starts, runs, u"\nORDEN"_s},
                 {runs, copies(u"ORDEN"_s, u"BOMBA"_s), {}},
                 {switchedOff, runs, {}},
                 {copies(u"MARCHA_N"_s, u"LISTO"_s), starts, {}},
                 {starts, starts, {}},
                 {sends, sends, u"\nNRZDEVICE"_s}, // at twice the speed of its peer
                 {toggles, toggles, u"\nMOTOR en Tarea_Normal 0"_s}};
    for (const auto &[ownBlock, theirBlock, told] : cases) {
        storeProgram(other, theirBlock, {u"1: AVISOS"_s});
        storeProgram(own, ownBlock, {u"1: AVISOS"_s});
        prompts.reply(other);
        Import import = chooseImport(workbench).value();
        for (ImportRow &part : import.rows)
            if (part.kind == ImportRow::Kind::Task && part.first == segment::normalTasks)
                part.mode = ImportMode::Adiciona;
        prompts.asked.clear();
        if (!told.isEmpty())
            prompts.reply(Prompts::Answer::Ok);
        pasteImport(workbench, import);
        EXPECT_TRUE(prompts.asked.join(u' ').endsWith(told))
            << ownBlock.values.join(u' ') << theirBlock.values.join(u' ');
    }
}

/// They would be declared as the build asks for them, one after the other.
TEST_F(WholeImport, TellsWhatVariablesBlocksLackOrHaveParted) {
    const struct {
        QString own;
        ImportMode settings;
        Prompts::Answer answer;
        QString told;
    } cases[] = {
        {u"1: CUENTA"_s, ImportMode::Complementa, Prompts::Answer::No,
         u"RAMPA con los Bytes que le Siguen: Con este Cambio Usarían PASO en Lugar de "
         "CUENTA. Desea Continuar?"_s},
        {u"1: MIA"_s, ImportMode::None, Prompts::Answer::Ok,
         u"\n2: RAMPA, 1: CUENTA, 2: PASO, 1: ORDEN, 2: VALOR\n\nHay Dispositivos que Usan "
         "Banderas que Faltan en su Programa. Escríbalas en Bits Libres, en la Página "
         "BOOLEANOS:\nUN_BYTE, PIDE, CAMBIA, CORTO"_s}};
    startProgram();
    for (const auto &[own, settings, answer, told] : cases) {
        ASSERT_TRUE(Abrirprograma(workbench, folder.filePath(u"Zvd/01_Parpadeo.Zvd"_s)));
        workbench.open.sistema.set({0, row::ramVariables}, own);
        workbench.open.sistema.set({0, row::normalTasks}, u"SENALES"_s);
        workbench.open.sistema.set({1, row::normalTasks}, u"GRAFICADOR"_s);
        workbench.open.sistema.set({group::procedures, row::normalGroup}, u"TAA"_s);
        prompts.reply(folder.filePath(u"Zvd/08_Graficador.Zvd"_s));
        Import import = chooseImport(workbench).value();
        for (ImportRow &part : import.rows)
            if (part.kind == ImportRow::Kind::Configuration)
                part.mode = settings;
            else if (part.kind == ImportRow::Kind::Task)
                part.mode = ImportMode::Reemplaza;
        prompts.reply(answer);
        pasteImport(workbench, import);
        EXPECT_TRUE(prompts.asked.last().endsWith(told)) << prompts.asked.last().toStdString();
    }
}

/// In any other bit the button would never be read.
TEST_F(WholeImport, TellsWhichBitOfARegisterAFlagIs) {
    startProgram();
    const QString other = folder.filePath(u"other.Zvd"_s), own = folder.filePath(u"own.Zvd"_s);
    const PlacedBlock starts{.instruction = u"MBBBNNNN_"_s,
                             .types = {u"0BE"_s, u"1BS"_s},
                             .values = {u"PULSADOR"_s, u"ORDEN"_s}};
    workbench.open.sistema.set(cell::keyPresses, u"TECLAS"_s);
    ASSERT_TRUE(storeFlags(workbench.open.sistema, u"TECLAS"_s, {{}, {}, u"PULSADOR"_s}));
    ASSERT_TRUE(storeFlags(workbench.open.sistema, u"AVISOS"_s, {u"ORDEN"_s}));
    storeProgram(other, starts, {u"1: TECLAS"_s, u"1: AVISOS"_s});
    removeFlags(workbench.open.sistema);
    storeProgram(own, starts, {u"1: TECLAS"_s, u"1: AVISOS"_s});
    prompts.reply(other);
    Import import = chooseImport(workbench).value();
    for (ImportRow &part : import.rows)
        if (part.kind == ImportRow::Kind::Task && part.first == segment::normalTasks)
            part.mode = ImportMode::Reemplaza;
    prompts.reply(Prompts::Answer::Ok);
    pasteImport(workbench, import);
    EXPECT_TRUE(prompts.asked.last().contains(u"Bits Libres, en la Página BOOLEANOS:\nORDEN\n"));
    EXPECT_TRUE(prompts.asked.last().contains(u"\nPULSADOR en el Bit 2 de TECLAS"));
}

TEST_F(WholeImport, TellsWhatVariablesItTakesFromBlocks) {
    startProgram();
    ASSERT_TRUE(Abrirprograma(workbench, folder.filePath(u"Zvd/08_Graficador.Zvd"_s)));
    prompts.reply(folder.filePath(u"Zvd/01_Parpadeo.Zvd"_s));
    Import import = chooseImport(workbench).value();
    for (ImportRow &part : import.rows)
        if (part.text.contains(u"RAM_DIRECTA"))
            part.mode = ImportMode::Reemplaza;
    prompts.reply(Prompts::Answer::Ok);
    pasteImport(workbench, import);
    EXPECT_TRUE(
        prompts.asked.last().endsWith(u"\n2: RAMPA, 1: CUENTA, 2: PASO, 1: ORDEN, 2: VALOR"));
}

/// The clock of that name may take longer by then.
TEST_F(WholeImport, WhatWasCopiedBeforeDoesNotTakeAnotherTime) {
    startProgram();
    const QString sample = folder.filePath(u"Zvd/02_Luz_de_escalera.Zvd"_s),
                  slower = folder.filePath(u"slower.Zvd"_s);
    ASSERT_TRUE(Abrirprograma(workbench, sample));
    workbench.open.sistema.set(inRows(cell::secondClockPeriod, 1), u"30"_s);
    prompts.reply(slower);
    ASSERT_TRUE(Guardarprograma(workbench, Save::As));
    ASSERT_TRUE(Abrirprograma(workbench, sample));

    const auto firstBlock = [this] {
        arriveAt(workbench, projectTree(workbench).keyOfSegment(segment::normalTasks));
        openSheet(workbench, segment::normalTasks);
        return programa.Mapa(Programa61::FirstRow, segment::normalTasks);
    };
    constexpr int clock = Programa61::OperandValue + 2;
    ASSERT_EQ(programa.Main(clock, firstBlock()), u"3,CLOCK_");
    workbench.cursor.Inisel = workbench.cursor.Finsel = firstBlock();
    Formedicion(workbench, ClipboardCommand::Copiar);
    prompts.reply(slower);
    Import import = chooseImport(workbench).value();
    for (int row = 0; row < import.rows.size(); ++row)
        if (import.rows[row].kind == ImportRow::Kind::Group)
            Seleccionaimportacion(import, row);
    pasteImport(workbench, import);
    firstBlock();
    prompts.reply(Prompts::Answer::Ok); // the line is there twice now
    Formedicion(workbench, ClipboardCommand::Pegar);
    EXPECT_NE(programa.Main(clock, firstBlock()), u"3,CLOCK_");
}

/// As when the user declares them there: each gets its frequency, whatever the timer did before.
TEST(ImportedFastTasks, AreCalledAsOftenAsBefore) {
    using namespace std::chrono_literals;
    constexpr int firstChannel = 5, secondChannel = 6;
    const ImportRow events{.kind = ImportRow::Kind::Configuration,
                           .first = row::interruptVectors,
                           .count = 1,
                           .mode = ImportMode::Complementa},
        timers{.kind = ImportRow::Kind::Configuration,
               .first = row::timers,
               .count = 2,
               .mode = ImportMode::Complementa},
        routine{.kind = ImportRow::Kind::Routine,
                .name = u"OTRA"_s,
                .first = segment::routines,
                .mode = ImportMode::Completa};
    for (const QList<ImportRow> &rows : {QList{events, timers, routine}, {events, routine}})
        for (const QString &own : {u"400"_s, QString()}) {
            SCOPED_TRACE(own.toStdString() + std::to_string(rows.size()));
            ChipProgram program, other;
            program.variable(u"CUENTA"_s);
            other.variable(u"CUENTA"_s);
            if (!own.isEmpty()) {
                ASSERT_EQ(declareFastTask(program.sistema, firstChannel, {own, false, {u"UNA"_s}}),
                          FastTaskResult::Declared);
                program.add(segment::routines, {increment(program.variable(u"SOBRA"_s))});
            }
            ASSERT_EQ(
                declareFastTask(other.sistema, secondChannel, {u"7000"_s, false, {u"OTRA"_s}}),
                FastTaskResult::Declared);
            other.add(segment::routines, {increment(u"CUENTA"_s)});
            Import import{.other = other.bench.workbench.open, .rows = rows};
            program.bench.prompts.reply(Prompts::Answer::Ok); // the test has no devices
            pasteImport(program.bench.workbench, import);
            TestChip chip = program.chip();
            chip.run(100ms);
            const int before = chip.byte(chip.address(u"DAT00_"_s));
            chip.run(20ms);
            EXPECT_NEAR((chip.byte(chip.address(u"DAT00_"_s)) - before) & 0xFF, 140, 2);
        }
}

} // namespace
