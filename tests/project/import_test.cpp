#include "build/resources/tables.h"
#include "model/program/segment_lists.h"
#include "platform/codepage.h"
#include "platform/whole_file.h"
#include "project/import_bench.h"

namespace {

TEST_F(Imports, OfferTasksThatShareASlotAndThoseNeverCompiled) {
    ProgramDocument document = other();
    document.sistema.set({group::procedures, row::normalGroup}, u"TAQ"_s);
    document.sistema.Interfaz(1, row::normalTasks, u"Llenar"_s);
    addBlock(document.programa, segment::normalTasks + 1, {.instruction = u"MVFFNNNN_"_s});
    ASSERT_TRUE(Guardaprincipal(path, document, bench.workbench.build));
    std::optional<Import> import = Activaimportacion(path, bench.prompts);
    ASSERT_TRUE(import);
    const auto row = std::ranges::find(import->rows, u"LLENAR"_s, &ImportRow::name);
    ASSERT_NE(row, import->rows.end());

    open.sistema.set({group::frequency, row::normalGroup}, u"100"_s);
    open.sistema.Interfaz(1, row::normalTasks, u"Llenar"_s);
    Seleccionaimportacion(*import, int(row - import->rows.begin()));
    importAndTell(*import, open, bench.workbench.undo, bench.prompts);
    EXPECT_EQ(rows(segment::normalTasks + 1), 1);
}

TEST_F(Imports, TakeOverWhatWasChosen) {
    other();
    std::optional<Import> import = Activaimportacion(path, bench.prompts);
    ASSERT_TRUE(import);
    open.sistema.set({group::frequency, row::normalGroup}, u"50"_s);
    open.sistema.set({group::procedures, row::normalGroup}, u"AAA"_s);
    open.sistema.Interfaz(0, row::normalTasks, u"OTRA"_s);
    open.sistema.Interfaz(1, row::normalTasks, u"PESAR"_s);
    open.sistema.Interfaz(2, row::constants, u"MAXIMO"_s);
    open.sistema.set({group::sequences, row::fastGroup}, u"MOTOR"_s);

    choose(*import, u"002T_PESAR"_s, ImportMode::Reemplaza);
    choose(*import, u"130R_SUMAR"_s, ImportMode::Completa);
    choose(*import, u"066S_ABIERTA"_s, ImportMode::Sobreescribe);
    choose(*import, u"1F4F-CONSTANTES_A"_s, ImportMode::Complementa);
    importAndTell(*import, open, bench.workbench.undo, bench.prompts);

    EXPECT_EQ(rows(segment::normalTasks + 1), 5) << "the task of the same name";
    EXPECT_EQ(rows(segment::normalTasks), 0);
    EXPECT_EQ(open.sistema[routineName(0)], u"SUMAR"_s);
    EXPECT_EQ(rows(segment::routines), 1);
    EXPECT_EQ(open.sistema.Interfaz(group::sequences + 1, row::fastGroup), u"PUERTA"_s);
    EXPECT_EQ(open.sistema.Interface(0, 1), u"ABIERTA"_s);
    EXPECT_EQ(rows(segment::firstState(1)), 1);
    EXPECT_EQ(open.sistema.Interfaz(2, row::constants), u"MAXIMO"_s) << "only empty cells";
    EXPECT_TRUE(open.programa.marks.Modificado);
}

/// In another form it counts its times otherwise, and a sequence without one never runs.
TEST_F(Imports, LeaveTheSequencesOfTheProgramTheirForms) {
    ProgramDocument document = other();
    document.sistema.set(cell::stateForms, u"S,N,N,N,N,N,N,N,"_s);
    ASSERT_TRUE(Guardaprincipal(path, document, bench.workbench.build));
    for (const auto &[own, forms] : {std::pair(u"PUERTA"_s, u"I,I,"_s), {u"MOTOR"_s, u"I,S,"_s}}) {
        std::optional<Import> import = Activaimportacion(path, bench.prompts);
        ASSERT_TRUE(import);
        choose(*import, u"066S_ABIERTA"_s, ImportMode::Sobreescribe);
        import->rows.append({.kind = ImportRow::Kind::Configuration,
                             .first = row::system,
                             .count = 2,
                             .mode = ImportMode::Reemplaza});
        open = {};
        open.sistema.set({group::sequences, row::fastGroup}, own);
        importAndTell(*import, open, bench.workbench.undo, bench.prompts);
        EXPECT_EQ(open.sistema[cell::stateForms].left(4), forms);
    }
}

/// The corrected routine would stay behind.
TEST_F(Imports, TellWhichPartsKeepTheirOwnBlocks) {
    open = other();
    std::optional<Import> import = Activaimportacion(path, bench.prompts);
    ASSERT_TRUE(import);
    choose(*import, u"130R_SUMAR"_s, ImportMode::Completa);
    choose(*import, u"066S_ABIERTA"_s, ImportMode::Completa);
    importAndTell(*import, open, bench.workbench.undo, bench.prompts);
    EXPECT_TRUE(bench.prompts.asked.isEmpty());

    open.programa.Main(Programa61::OperandValue,
                       open.programa.Mapa(Programa61::FirstRow, segment::routines), u"OTRO"_s);
    bench.prompts.reply(Prompts::Answer::Ok);
    importAndTell(*import, open, bench.workbench.undo, bench.prompts);
    EXPECT_TRUE(bench.prompts.asked.last().endsWith(u"\nSUMAR"));
}

/// It begins in its first state, and that may have nothing to do.
TEST_F(Imports, BringTheStateInWhichASequenceRests) {
    ProgramDocument document = other();
    document.sistema.Interface(0, 0, u"REPOSO"_s);
    document.sistema.Interface(1, 0, u"ABRIENDO"_s);
    addRows(document.programa, segment::firstState(0), -1);
    addRows(document.programa, segment::firstState(0) + 1, 1);
    ASSERT_TRUE(Guardaprincipal(path, document, bench.workbench.build));
    std::optional<Import> import = Activaimportacion(path, bench.prompts);
    ASSERT_TRUE(import);
    Seleccionaimportacion(*import, rowOf(*import, u"ESTADOS   ."_s));
    EXPECT_TRUE(importAndTell(*import, open, bench.workbench.undo, bench.prompts));
    EXPECT_EQ(open.sistema.Interface(0, 0), u"REPOSO");
    EXPECT_EQ(open.sistema.Interface(1, 0), u"ABRIENDO");
    EXPECT_EQ(rows(segment::firstState(0) + 1), 1);

    addBlock(open.programa, segment::firstState(0), {}); // what there is to do here stays
    choose(*import, u"066S_REPOSO"_s, ImportMode::Sobreescribe);
    EXPECT_TRUE(importAndTell(*import, open, bench.workbench.undo, bench.prompts));
    EXPECT_EQ(rows(segment::firstState(0)), 1);
}

/// Whoever runs one of them would run the other.
TEST_F(Imports, TellASequenceFromAnotherOneOfItsName) {
    ProgramDocument document = other();
    document.sistema.Interface(1, 0, u"CERRADA"_s);
    ASSERT_TRUE(Guardaprincipal(path, document, bench.workbench.build));
    std::optional<Import> import = Activaimportacion(path, bench.prompts);
    ASSERT_TRUE(import);
    choose(*import, u"066S_ABIERTA"_s, ImportMode::Completa);
    const auto toldOf = [&](const QStringList &states) {
        open = {};
        open.sistema.set(sequenceNameCell(0), u"PUERTA"_s);
        for (int state = 0; state < states.size(); ++state)
            open.sistema.Interface(state, 0, states[state]);
        bench.prompts.asked.clear();
        EXPECT_TRUE(importAndTell(*import, open, bench.workbench.undo, bench.prompts));
        QStringList things;
        for (const QString &text : bench.prompts.asked.join(u'\n').split(u"\n\n"_s))
            things += text.section(u'\n', -1);
        return things.join(u'|');
    };
    bench.prompts.reply(Prompts::Answer::Ok);
    EXPECT_EQ(toldOf({u"SUBIENDO"_s, u"BAJANDO"_s}),
              u"PUERTA|PUERTA: en SUBIENDO, y no en ABIERTA");
    EXPECT_EQ(toldOf({u"ABIERTA"_s, u"CERRADA"_s, u"TRABADA"_s}), u"") << "a later version";
    EXPECT_EQ(toldOf({}), u"");
    bench.prompts.reply(Prompts::Answer::Ok);
    EXPECT_EQ(toldOf({u"CERRADA"_s}), u"PUERTA: en CERRADA, y no en ABIERTA");
}

/// The suffix of a state tells it from those of the other sequences.
TEST_F(Imports, LetEachSequenceHaveTheSameStates) {
    ProgramDocument document = other();
    document.sistema.set(sequenceNameCell(0), u"PUERTA_SEC_1"_s);
    document.sistema.Interface(0, 0, u"REPOSO_SEC_1"_s);
    document.sistema.set(stateCallsOf(0), u"1"_s);
    const QStringList theirs{u"[INICIO_PUERTA_SEC_1]"_s, u"[PUERTA_SEC_1]"_s, u"REPOSO_SEC_1"_s,
                             u"[<ESTD_ANTERIOR_1>]"_s},
        ours{u"[INICIO_PUERTA_SEC_2]"_s, u"[PUERTA_SEC_2]"_s, u"REPOSO_SEC_2"_s,
             u"[<ESTD_ANTERIOR_2>]"_s};
    for (const int segment : {segment::firstState(0) + 0, segment::routines + 0})
        addBlock(document.programa, segment, {.instruction = u"CCBMMNNN_"_s, .values = theirs});
    const Cell value{user_table::firstValue, user_table::rowInOrder(0)};
    document.sistema.Interfaz(user_table::name, value.row, u"PASOS"_s);
    document.sistema.set(value, u"REPOSO_SEC_1"_s);
    for (Sistema61 *sistema : {&document.sistema, &open.sistema})
        sistema->set(cell::stateStartPrefix, u"INICIO"_s);
    ASSERT_TRUE(Guardaprincipal(path, document, bench.workbench.build));

    open.sistema.set(sequenceNameCell(0), u"BOMBA_SEC_1"_s);
    open.sistema.Interface(0, 0, u"REPOSO_SEC_1"_s);
    addBlock(open.programa, segment::firstState(0), {});
    for (int time = 0; time < 2; ++time) { // what is there is replaced
        std::optional<Import> import = Activaimportacion(path, bench.prompts);
        ASSERT_TRUE(import);
        choose(*import, u"066S_REPOSO_SEC_1"_s, ImportMode::Sobreescribe);
        choose(*import, u"130R_SUMAR"_s, ImportMode::Sobreescribe);
        choose(*import, u"098F-T_FIJAS_A"_s, ImportMode::Complementa);
        EXPECT_TRUE(importAndTell(*import, open, bench.workbench.undo, bench.prompts));
        EXPECT_TRUE(bench.prompts.asked.isEmpty());
        EXPECT_EQ(open.sistema[value], u"REPOSO_SEC_2");
        EXPECT_EQ(open.sistema[sequenceNameCell(1)], u"PUERTA_SEC_2");
        EXPECT_EQ(open.sistema[sequenceNameCell(2)], u"");
        EXPECT_EQ(open.sistema.Interface(0, 1), u"REPOSO_SEC_2");
        EXPECT_EQ(open.sistema.Interface(1, 1), u"");
        EXPECT_EQ(open.sistema[stateCallsOf(1)], u"1");
        for (const int segment : {segment::firstState(1) + 0, segment::routines + 0}) {
            const int row = open.programa.Mapa(Programa61::LastRow, segment);
            EXPECT_EQ(open.programa.Arrmain().cellsOf(row).mid(Programa61::OperandValue, 4), ours);
        }
    }
}

TEST_F(Imports, TellWhichDevicesTheProgramHasOtherwise) {
    const QString end = u"[[FIN_DISPOSITIVOS]]"_s;
    ProgramDocument document = other();
    document.programa.Devices = u"[[A]]\r\n\tINC\r\n[[B]]\r\n\tINC\r\n[[C]]\r\n\tINC\r\n"_s + end;
    addBlock(document.programa, segment::routines,
             {.instruction = u"MEAXNNNN_"_s, .values = {{}, u"[[B]]"_s}});
    ASSERT_TRUE(Guardaprincipal(path, document, bench.workbench.build));
    const struct {
        const char *row;
        ImportMode mode;
        QStringList told;
    } cases[] = {{"130R_SUMAR", ImportMode::Completa, {u"[[B]]"_s}},
                 {"222D=DISPOSITIVOS", ImportMode::Adiciona, {u"[[A]]"_s, u"[[B]]"_s}},
                 {"222D=DISPOSITIVOS", ImportMode::Reemplaza, {}}};
    for (const auto &[row, mode, told] : cases) {
        std::optional<Import> import = Activaimportacion(path, bench.prompts);
        ASSERT_TRUE(import);
        open = {};
        open.programa.Devices = u"[[A]]\r\n\tDEC\r\n[[B]]\r\n\tDEC\r\n"_s + end;
        choose(*import, QString::fromLatin1(row), mode);
        bench.prompts.asked.clear();
        for (qsizetype i = 0; i < told.size(); ++i)
            bench.prompts.reply(Prompts::Answer::Ok);
        EXPECT_EQ(importAndTell(*import, open, bench.workbench.undo, bench.prompts).isWhole,
                  told.isEmpty());
        ASSERT_EQ(bench.prompts.asked.size(), told.size());
        for (qsizetype i = 0; i < told.size(); ++i)
            EXPECT_TRUE(bench.prompts.asked[i].contains(told[i]));
    }
}

TEST_F(Imports, TakeTheHardwareOnlyOfTheSameChip) {
    other();
    std::optional<Import> import = Activaimportacion(path, bench.prompts);
    ASSERT_TRUE(import);
    import->other.sistema.set(cell::chipLibrary, u"ZVP32SYS"_s);
    import->other.sistema.set(cell::oscillator, u"4915200"_s);
    choose(*import, u"372F-ESQUEMA"_s, ImportMode::Reemplaza);

    open.sistema.set(cell::chipLibrary, u"ZVX99SYS"_s);
    bench.prompts.reply(Prompts::Answer::Ok);
    importAndTell(*import, open, bench.workbench.undo, bench.prompts);
    EXPECT_THAT(bench.prompts.asked.last().toStdString(), testing::HasSubstr("ESQUEMA"));
    EXPECT_EQ(open.sistema[cell::chipLibrary], u"ZVX99SYS");

    open.sistema.set(cell::chipLibrary, u"zvp32sys"_s);
    importAndTell(*import, open, bench.workbench.undo, bench.prompts);
    EXPECT_EQ(open.sistema[cell::oscillator], u"4915200");
}

TEST_F(Imports, AFastTaskTakesThePlaceOfItsNameOrAFreeOne) {
    ProgramDocument document = other();
    const int second = segment::fastTask(1);
    document.sistema.Interfaz(0, row::fastTasks, u"SIN_BLOQUES"_s);
    document.sistema.Interfaz(1, row::fastTasks, u"FILTRO"_s);
    addBlock(document.programa, second, {.instruction = u"MVFFNNNN_"_s});
    ASSERT_TRUE(Guardaprincipal(path, document, bench.workbench.build));

    const struct {
        QStringList present; ///< each with a block
        int slot;
    } cases[] = {{{}, 0}, {{u"LECTURA"_s}, 1}, {{u"FILTRO"_s}, 0}, {{u"A"_s, u"FILTRO"_s}, 1}};
    for (const auto &[present, slot] : cases) {
        SCOPED_TRACE(present.join(u' ').toStdString());
        std::optional<Import> import = Activaimportacion(path, bench.prompts);
        open = {};
        for (int task = 0; task < present.size(); ++task) {
            open.sistema.Interfaz(task, row::fastTasks, present[task]);
            addBlock(open.programa, segment::fastTask(task), {});
        }
        choose(*import, u"420T_FILTRO"_s, ImportMode::Reemplaza);
        EXPECT_TRUE(importAndTell(*import, open, bench.workbench.undo, bench.prompts));
        EXPECT_EQ(open.sistema.Interfaz(slot, row::fastTasks), u"FILTRO");
        const int first = open.programa.Mapa(Programa61::FirstRow, segment::fastTask(slot));
        EXPECT_EQ(open.programa.Main(Programa61::Instruction, first), u"MVFFNNNN_");
        EXPECT_EQ(open.sistema.Interfaz(int(present.size()) + 1, row::fastTasks), u"");
    }
}

/// The names of the other program's pages would leave them without a place.
TEST_F(Imports, KeepTheNamesThatLeadToBlocks) {
    const struct {
        const char *item;
        SegmentList list;
    } pages[] = {{"781F-T_RAPIDAS", {SheetKind::EarlyTask}},
                 {"3F1F-T_NORMALES", {SheetKind::NormalTask}},
                 {"293F-ESTRUCTURA", {SheetKind::Routine}},
                 {"241F-FUNCIONALES", {SheetKind::Module}}};
    const auto name = [](ProgramDocument &document, const SegmentList &list,
                         const QStringList &names) {
        for (int entry = 0; entry < names.size(); ++entry)
            setTextAt(document.sistema, list.name(entry), names[entry]);
    };
    ProgramDocument document = other();
    for (const auto &[item, list] : pages)
        name(document, list, {u"NNN:UNO"_s, u"NNN:DOS"_s});
    ASSERT_TRUE(Guardaprincipal(path, document, bench.workbench.build));
    for (const auto &[item, list] : pages)
        for (const auto &[mode, expected] :
             {std::pair(ImportMode::Reemplaza, u"NNN:UNO NNN:DOS NNN:MIO"_s),
              std::pair(ImportMode::Complementa, u"NNN:A NNN:B NNN:MIO"_s)}) {
            SCOPED_TRACE(item);
            std::optional<Import> import = Activaimportacion(path, bench.prompts);
            open = {};
            name(open, list, {u"NNN:A"_s, u"NNN:B"_s, u"NNN:MIO"_s});
            addBlock(open.programa, list.segment(2), {});
            choose(*import, QString::fromUtf8(item), mode);
            importAndTell(*import, open, bench.workbench.undo, bench.prompts);
            EXPECT_EQ(namesOf(open.sistema, list).join(u' '), expected);
        }
}

TEST_F(Imports, GiveNoNameToTwoThings) {
    ProgramDocument document = other();
    document.sistema.Interfaz(3, row::inputLevels, u"MARCHA"_s);
    document.sistema.Interfaz(3, row::pinNatures, u"0 ENTRA"_s);
    document.sistema.Interfaz(4, row::outputs, u"LUZ"_s);
    ASSERT_TRUE(Guardaprincipal(path, document, bench.workbench.build));
    std::optional<Import> import = Activaimportacion(path, bench.prompts);
    import->other.sistema.set({group::inputPorts, row::normalGroup}, u"A"_s);
    import->rows = importList(import->other);
    open.sistema.Interfaz(1, row::inputLevels, u"MARCHA"_s);
    import->other.sistema.Interfaz(0, row::constants, u"TOPE"_s);
    import->other.sistema.Interfaz(1, row::constants, u"PARO"_s);
    open.sistema.Interfaz(1, row::flags, u"PARO"_s);
    choose(*import, u"116F-E/S DIGITAL"_s, ImportMode::Complementa);
    choose(*import, u"1F4F-CONSTANTES_A"_s, ImportMode::Complementa);
    bench.prompts.reply(Prompts::Answer::Ok);
    importAndTell(*import, open, bench.workbench.undo, bench.prompts);
    EXPECT_EQ(open.sistema.Interfaz(0, row::constants), u"TOPE");
    EXPECT_EQ(open.sistema.Interfaz(1, row::constants), u"LIMITE") << "no gap stays";
    EXPECT_EQ(open.sistema.Interfaz(3, row::inputLevels), u"");
    EXPECT_EQ(open.sistema.Interfaz(3, row::pinNatures), u"");
    EXPECT_EQ(open.sistema.Interfaz(4, row::outputs), u"LUZ");
}

TEST_F(Imports, AddEachAssemblerRoutineOnce) {
    const QString heading = QString(20, u'*') + lineEnd + u'\'' + lineEnd;
    const auto routine = [](const QString &name, const QString &code) {
        return u";*** "_s + name + u" ***"_s + lineEnd + name + u":\t\t"_s + lineEnd + code
               + lineEnd + lineEnd;
    };
    const QString empty = routine(u"RUTEXTERNA"_s, u"\t\tRTS"_s);
    const QString shared = routine(u"PAUSA"_s, u"\t\tNOP\r\n\t\tRTS"_s);
    const QString own = routine(u"SUMA"_s, u"\t\tINCA\r\n\t\tRTS"_s);
    Import import{.other = {},
                  .rows = {{.kind = ImportRow::Kind::Routines, .mode = ImportMode::Adiciona}}};
    import.other.programa.Rutinas = heading + empty + shared
                                    + routine(u"SUMA"_s, u"\t\tDECA\r\n\t\tRTS"_s)
                                    + routine(u"NUEVA"_s, u"\t\tCLRA\r\n\t\tRTS"_s);
    open.programa.Rutinas = heading + empty + shared + own;
    bench.prompts.reply(Prompts::Answer::Ok);
    EXPECT_FALSE(importAndTell(import, open, bench.workbench.undo, bench.prompts));
    EXPECT_EQ(bench.prompts.asked.last(),
              u"No se Puede Pegar la Rutina SUMA: ya hay otra con ese nombre");
    const QString all =
        heading + empty + shared + own + routine(u"NUEVA"_s, u"\t\tCLRA\r\n\t\tRTS"_s);
    EXPECT_EQ(open.programa.Rutinas, all);

    import.other.programa.Rutinas = shared + own; // the user has deleted the heading
    EXPECT_TRUE(importAndTell(import, open, bench.workbench.undo, bench.prompts));
    EXPECT_EQ(open.programa.Rutinas, all);
}

/// What stands behind a heading may be a part of the routine above it, which would lose it.
TEST_F(Imports, AddNoAssemblerRoutineInPieces) {
    const QString heading = u"'"_s + QString(20, u'*') + lineEnd + u'\'' + lineEnd,
                  one = u";*** Uno ***\r\nUNO:\tINCA\r\n\tRTS\r\n"_s,
                  halves = u"\tLDA\t#%1\r\n;*** guarda ***\r\n\tSTA\t$80\r\n\tRTS\r\n"_s,
                  two = u"; Dos ***\r\nDOS:\r\n"_s + halves.arg(2),
                  table = u";*** Curva ***\r\nCURVA:\r\n\tDC.B\t1,2\r\n"_s;
    const struct {
        QString own, theirs, added, told = {};
    } cases[] = {
        {heading + u"TRES:"_s + halves.arg(3), heading + two, two},
        {heading + one, heading + u";*** Dos ***\r\nDOS:\tBSR\tUNO\r\n"_s + one, {}, u"UNO"_s},
        {heading + one, heading + u";*** Dos ***\r\n\tRTS\r\nDOS:\r\n"_s + one, {}, u"UNO"_s},
        {heading + u"; Uno ***\r\nUNO:\tRTS\r\n"_s, heading + u"; Uno ***\r\nUNO:\tRTS\r\n"_s + two,
         two},
        {heading + one, heading + table + one, table},
        {heading + one, two + heading + one, two},
    };
    for (const auto &[own, theirs, added, told] : cases) {
        Import import{.other = {},
                      .rows = {{.kind = ImportRow::Kind::Routines, .mode = ImportMode::Adiciona}}};
        import.other.programa.Rutinas = theirs;
        open.programa.Rutinas = own;
        bench.prompts.asked.clear();
        if (!told.isEmpty())
            bench.prompts.reply(Prompts::Answer::Ok);
        importAndTell(import, open, bench.workbench.undo, bench.prompts);
        EXPECT_EQ(open.programa.Rutinas, own + added);
        EXPECT_EQ(bench.prompts.asked.join(lineEnd).contains(u"la Rutina %1:"_s.arg(told)),
                  !told.isEmpty());
    }
}

/// The blocks, or the interrupt, would run what this program has under the name.
TEST_F(Imports, TellWhichAssemblerRoutinesTheProgramHasOtherwise) {
    const auto routines = [](const QString &code) {
        return QString(20, u'*') + lineEnd + u'\'' + lineEnd
               + u";*** Una ***\r\nUNA:\t%1\r\n\tRTS\r\n;*** Dos ***\r\nDOS:\t%1\r\nOTRA:\tRTS\r\n"
                 ";*** Tres ***\r\nTRES:\tJMP\tDOS\r\n"_s.arg(code);
    };
    ProgramDocument document = other();
    document.programa.Rutinas = routines(u"LSLA"_s);
    document.sistema.Interfaz(vectors::first, row::interruptVectors, u"UNA"_s);
    addBlock(document.programa, segment::routines,
             {.instruction = u"LLBMNNNN_"_s, .values = {u"[VERDADERO]"_s, u"TRES"_s}});
    ASSERT_TRUE(Guardaprincipal(path, document, bench.workbench.build));
    const struct {
        QList<std::pair<const char *, ImportMode>> parts;
        QString here;
        QStringList told;
    } cases[] = {
        {{{"130R_SUMAR", ImportMode::Completa}}, u"LSRA"_s, {u"DOS"_s}},
        {{{"130R_SUMAR", ImportMode::Completa}}, u"LSLA"_s, {}},
        {{{"461F-EVENTOS", ImportMode::Complementa}}, u"LSRA"_s, {u"UNA"_s}},
        {{{"130R_SUMAR", ImportMode::Completa}, {"333D=RUTINAS_ASM", ImportMode::Adiciona}},
         u"LSRA"_s,
         {u"UNA"_s, u"DOS"_s}},
        {{{"130R_SUMAR", ImportMode::Completa}, {"333D=RUTINAS_ASM", ImportMode::Reemplaza}},
         u"LSRA"_s,
         {}},
        {{{"130R_SUMAR", ImportMode::Completa}}, u"LSLA ; por dos\r\n ; y ya"_s, {}},
        {{{"130R_SUMAR", ImportMode::Completa}},
         u"\r\n;FOR(1,2,1)\r\n\tLSLA\r\n;NEXT"_s,
         {u"DOS"_s}},
    };
    for (const auto &[parts, here, told] : cases) {
        std::optional<Import> import = Activaimportacion(path, bench.prompts);
        ASSERT_TRUE(import);
        open = {};
        open.programa.Rutinas = routines(here);
        for (const auto &[row, mode] : parts)
            choose(*import, QString::fromLatin1(row), mode);
        bench.prompts.asked.clear();
        for (qsizetype i = 0; i < told.size(); ++i)
            bench.prompts.reply(Prompts::Answer::Ok);
        importAndTell(*import, open, bench.workbench.undo, bench.prompts);
        QStringList texts;
        for (const QString &name : told)
            texts += u"No se Puede Pegar la Rutina %1: ya hay otra con ese nombre"_s.arg(name);
        EXPECT_EQ(bench.prompts.asked, texts);
    }
}

TEST_F(Imports, MakeAssemblerRoutinesKnownAtOnce) {
    Import import{.other = {},
                  .rows = {{.kind = ImportRow::Kind::Routines, .mode = ImportMode::Reemplaza}}};
    import.other.programa.Rutinas = u";*** PAUSA ***\r\nESPERA:\tRTS"_s;
    importAndTell(import, open, bench.workbench.undo, bench.prompts);
    EXPECT_EQ(open.sistema.Interfaz(group::sequences, row::normalGroup), u"ESPERA");
}

TEST_F(Imports, LeaveAloneWhatHasNoRoom) {
    other();
    std::optional<Import> import = Activaimportacion(path, bench.prompts);
    ASSERT_TRUE(import);
    open.programa = exampleProgram();
    const int room = Programa61::Entradas - 1 - open.programa.Cantidadmain();
    ASSERT_TRUE(Insertarsegmento(open.programa, TextTable(Programa61::Campos, room), 2,
                                 segment::normalTasks));
    const Programa61 before = open.programa;

    choose(*import, u"130R_SUMAR"_s, ImportMode::Completa);
    bench.prompts.reply(Prompts::Answer::Ok);
    importAndTell(*import, open, bench.workbench.undo, bench.prompts);
    EXPECT_EQ(bench.prompts.asked.last(), u"No se Puede Pegar la Rutina SUMAR"_s);
    EXPECT_EQ(open.programa.Arrmain(), before.Arrmain());
}

TEST_F(Imports, RefuseOtherVersionsAndOtherFiles) {
    other();
    const QString whole = Recuperartf(path, bench.prompts)->body;
    const struct {
        QString body, message;
    } cases[]{
        {QString(whole).replace(Aplicacion::version, u"2.04.05"_s),
         u"Debe Actualizar el Programa a Importar a la Presente Versión"_s},
        {u"Hola"_s, u"Archivo no Válido"_s},
        {QString(whole).replace(u"[MAPA]"_s, u"[MAPAS]"_s), u"Archivo no Válido"_s},
    };
    for (const auto &[body, message] : cases) {
        ASSERT_TRUE(writeFile(path, toCodePage(body)));
        bench.prompts.reply(Prompts::Answer::Ok);
        EXPECT_FALSE(Activaimportacion(path, bench.prompts));
        EXPECT_EQ(bench.prompts.asked.last(), message);
    }
}

TEST_F(Imports, OfAGroupMarksAllItsRows) {
    other();
    std::optional<Import> import = Activaimportacion(path, bench.prompts);
    ASSERT_TRUE(import);
    Seleccionaimportacion(*import, rowOf(*import, u"CONFIGURACION   ."_s));
    for (const ImportRow &row : import->rows)
        EXPECT_EQ(row.mode == ImportMode::Reemplaza,
                  row.kind == ImportRow::Kind::Configuration || row.text == u"CONFIGURACION   ."_s)
            << row.text.toStdString();
}

/// The values that the program starts with would be gone. A sum that only a condition without
/// blocks asks is no empty sheet.
TEST_F(Imports, OfAGroupLeaveAloneWhatAnEmptySheetWouldReplace) {
    const PlacedBlock placeholder{.instruction = u"MEAXNNNN_"_s,
                                  .values = {{}, noOperation.toString()}};
    const PlacedBlock sum{.instruction = u"ADFKFNNN_"_s, .values = {u"PESO"_s, u"1"_s, u"PESO"_s}};
    const PlacedBlock condition{.instruction = u"JPBANNNN_"_s, .values = {u"[[ BIT ]]"_s}};
    const PlacedBlock end{.instruction = u"LPAANNNN_"_s};
    const std::pair<QList<PlacedBlock>, ImportMode> sheets[] = {
        {{placeholder}, ImportMode::None},
        {{sum}, ImportMode::Reemplaza},
        {{sum, condition, end}, ImportMode::Reemplaza},
    };
    for (const auto &[blocks, mode] : sheets) {
        Import import;
        for (const PlacedBlock &block : blocks)
            addBlock(import.other.programa, segment::initialization, block);
        import.rows = importList(import.other);
        const int sheet = rowOf(import, u"000T_INICIALIZACION"_s);
        Seleccionaimportacion(import, rowOf(import, u"GRUPO DE INICIALIZACION   ."_s));
        EXPECT_EQ(import.rows[sheet].mode, mode) << blocks.size();
        import.rows[sheet].mode = ImportMode::None;
        Seleccionaimportacion(import, sheet);
        EXPECT_EQ(import.rows[sheet].mode, ImportMode::Reemplaza);
    }
}

} // namespace
