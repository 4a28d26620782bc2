#include "build/resources/display.h"
#include "build/resources/tables.h"
#include "components/paste_bench.h"
#include "components/record_editing.h"
#include "components/task_places.h"
#include "model/configuration/name_marks.h"
#include "model/configuration/repeated_names.h"
#include "model/program/editable_devices.h"
#include "names/flags.h"
#include "peripherals/digital_pins.h"
#include "project/documentation.h"
#include "samples/test_board.h"
#include "tasks/sequences.h"

namespace {

/// The second program's limit would be that of the first.
TEST_F(ComponentPaste, ANameThatIsAnotherThingInTheNextProgramIsAskedFor) {
    const auto add = [&](const Symbol &variable, const Symbol &constant) {
        setSymbol(source.sistema, SymbolArea::Variables, 0, variable);
        setSymbol(source.sistema, SymbolArea::Constants, 0, constant);
        user.messages.clear();
        builder.addNames(symbolCell(SymbolArea::Variables, 0));
        builder.addNames(symbolCell(SymbolArea::Constants, 0));
        return user.messages.size();
    };
    EXPECT_EQ(add({u"1: DATO"_s}, {u"TOPE"_s, u"6"_s}), 0);
    EXPECT_EQ(add({u"1: DATO"_s}, {u"TOPE"_s, u"6"_s}), 0);
    EXPECT_EQ(add({u"2: DATO"_s}, {u"TOPE"_s, u"30"_s}), 2);

    const auto addFlash = [&](const QString &cycles) {
        source.sistema.set(cell::flashEraseCycles, cycles);
        user.messages.clear();
        builder.Agregaperiferico(ComponentPeripheral::Flash, row::normalGroup);
        return user.messages.size();
    };
    EXPECT_EQ(addFlash(u"5"_s), 0);
    EXPECT_EQ(addFlash(u"5"_s), 0);
    EXPECT_EQ(addFlash(u"6"_s), 1);
}

/// It would be missing where the component is pasted, or the other one would work in its place.
TEST_F(ComponentPaste, APartOfTheNextProgramIsNotTakenForItsNamesake) {
    const ProgramDocument empty = source;
    const auto openProgram = [&](const QString &value) {
        source = empty;
        source.sistema.set(routineName(0), u"FILTRO"_s);
        drawIn(segment::routines, u"MKKF "_s + value);
        drawIn(segment::normalTasks, u"LLBM TRUE, FILTRO; MKKF "_s + value);
        user.messages.clear();
    };
    const auto addParts = [&] {
        return QStringList{builder.Agregarutina(routineName(0)),
                           builder.Agregatarea(segment::normalTasks, false)};
    };
    openProgram(u"91"_s);
    addParts();
    EXPECT_EQ(addParts(), (QStringList{u"LA RUTINA YA PERTENECE AL OBJETO"_s,
                                       u"LA TAREA YA PERTENECE AL OBJETO"_s}));
    EXPECT_EQ(user.messages.size(), 0);

    openProgram(u"92"_s);
    const Archivocomponente before = component;
    EXPECT_EQ(addParts(), (QStringList{{}, {}}));
    EXPECT_EQ(user.messages.size(), 2);
    EXPECT_THAT(user.messages.first().text.toStdString(),
                testing::HasSubstr("ya Tiene FILTRO con Otros Bloques"));
    EXPECT_EQ(component, before);

    user.copies = true;
    addParts();
    user.copies = false;
    EXPECT_THAT(user.messages.last().text.toStdString(),
                testing::HasSubstr("ya Tiene FILTRO con Otros Bloques, Pin, Valor o Longitud, y"));
    paste();
    EXPECT_EQ(operandsIn(segment::routines).join(u' '), u"91");
    EXPECT_EQ(operandsIn(segment::normalTasks).join(u' '),
              u"[VERDADERO] FILTRO 91 [VERDADERO] FILTRO 92"_s);
}

/// One button would start the pump and the saw.
TEST_F(ComponentPaste, ThePartsOfTwoProgramsShareTheirNamesOnlyWhenTheUserWantsIt) {
    const ProgramDocument empty = source;
    const int fastTask = segment::fastTask(1);
    const auto addTasks = [&](const QString &output, const QString &byte) {
        source = empty;
        for (const QString &variable : {u"1: CUENTA"_s, u"1: "_s + byte})
            ASSERT_TRUE(Buscareemplazo(source.sistema, SymbolArea::Variables, {variable}));
        ASSERT_TRUE(storeFlags(source.sistema, byte, {u"ORDEN"_s, u"DE_"_s + output}));
        writeOutput(source.sistema, {.pin = 8, .name = output});
        drawIn(segment::normalTasks, u"MBBB ORDEN, "_s + output);
        drawIn(segment::normalTasks + 1,
               u"MBFF ORDEN, CUENTA, CUENTA; MBBB DE_%1, %1"_s.arg(output));
        drawIn(fastTask, u"MKKF 0, CUENTA"_s);
        user.messages.clear();
        for (const int task : {segment::normalTasks, segment::normalTasks + 1, fastTask}) {
            source.sistema.set(taskNameCell(task).value(), output + decimal(task));
            builder.Agregatarea(task, false);
        }
    };
    const auto sharedNames = [&] {
        QStringList names;
        for (const Prompts::Message &message : std::as_const(user.messages))
            names += message.text.section(u" ya Usan "_s, 1).section(u" en el "_s, 0, 0);
        return names.join(u"; "_s);
    };
    addTasks(u"BOMBA"_s, u"BANDERAS"_s);
    EXPECT_EQ(sharedNames(), u"") << "they are from one program";
    const Archivocomponente pump = component;
    addTasks(u"SIERRA"_s, u"MANDOS"_s);
    EXPECT_EQ(sharedNames(), u"ORDEN; CUENTA, ORDEN; CUENTA");
    EXPECT_EQ(component, pump);
    user.copies = true; // and so he accepts it
    addTasks(u"SIERRA"_s, u"BANDERAS"_s);
    EXPECT_EQ(sharedNames(), u"ORDEN; CUENTA") << "each is asked for once";
}

/// Both programs have taken the routine or the sequence from a third one.
TEST_F(ComponentPaste, APartThatTwoProgramsHaveDoesNotMakeTheirNamesOne) {
    const ProgramDocument empty = source;
    for (const bool isSequence : {false, true}) {
        component = Archivocomponente::begun(workbench.clock(), u"COMPONENTE"_s);
        user.messages.clear();
        for (const QString &task : {u"BOMBA"_s, u"SIERRA"_s}) {
            source = empty;
            ASSERT_TRUE(Buscareemplazo(source.sistema, SymbolArea::Variables, {u"1: ORDENES"_s}));
            ASSERT_TRUE(storeFlags(source.sistema, u"ORDENES"_s, {u"ORDEN"_s}));
            source.sistema.set(taskNameCell(segment::normalTasks).value(), task);
            if (isSequence) {
                appendSequence(source.sistema, u"AVISO_A"_s);
                ASSERT_TRUE(appendState(source.sistema, 0, u"SUENA_A"_s));
                drawIn(segment::firstState(0), u"RSBB TRUE, ORDEN"_s);
                drawIn(segment::normalTasks, u"SEMA ORDEN, [AVISO_A]"_s);
                builder.Agregasecuencia(0);
            } else {
                source.sistema.set(routineName(0), u"AVISA"_s);
                drawIn(segment::routines, u"RSBB TRUE, ORDEN"_s);
                drawIn(segment::normalTasks, u"LLBM ORDEN, AVISA"_s);
                builder.Agregarutina(routineName(0));
            }
            builder.Agregatarea(segment::normalTasks, false);
        }
        ASSERT_EQ(user.messages.size(), 1) << isSequence;
        EXPECT_THAT(user.messages[0].text.toStdString(), testing::HasSubstr("ya Usan ORDEN en"));
    }
}

/// Three presses of one button would start the pump of the other one.
TEST_F(ComponentPaste, WhatIsReachedByAnItemOrATableIsSharedOnlyWhenTheUserWantsIt) {
    const ProgramDocument empty = source;
    const auto questionOn = [&](const QString &operand) {
        component = Archivocomponente::begun(workbench.clock(), u"COMPONENTE"_s);
        user.messages.clear();
        for (const QString &counter : {u"BOTELLAS"_s, u"CAJAS"_s}) {
            source = empty;
            for (const QString &variable : {u"2: TOTAL"_s, u"1: "_s + counter})
                EXPECT_TRUE(Buscareemplazo(source.sistema, SymbolArea::Variables, {variable}));
            EXPECT_TRUE(Buscareemplazo(source.sistema, SymbolArea::Vectors, {u"DATOS"_s, u"8"_s}));
            source.sistema.Interfaz(0, row::moreRomTables, u"LUGARES"_s);
            source.sistema.Interfaz(1, row::moreRomTables, u"{{:DATOS:} + !3}"_s);
            source.sistema.set(taskNameCell(segment::normalTasks).value(), u"CUENTA_"_s + counter);
            drawIn(segment::normalTasks, u"MVFF %1, %2"_s.arg(counter, operand));
            builder.Agregatarea(segment::normalTasks, false);
        }
        return user.messages.isEmpty()
                   ? QString()
                   : user.messages.first().text.section(u" ya Usan "_s, 1).section(u' ', 0, 0);
    };
    EXPECT_EQ(questionOn(u"{{:TOTAL:},X}"_s), u"TOTAL");
    EXPECT_EQ(questionOn(u"{{:DATOS:},X}"_s), u"DATOS");
    EXPECT_EQ(questionOn(u"LUGARES"_s), u"DATOS");
    EXPECT_EQ(questionOn(u"[[ DATO ]]"_s), u"");
}

TEST_F(ComponentPaste, EachCopyProposesNamesOfItsOwn) {
    ASSERT_TRUE(Buscareemplazo(source.sistema, SymbolArea::Variables, {u"1: DATO"_s}));
    builder.addNames(findName(source.sistema, u"DATO"_s)->place);
    user.copies = user.takesProposals = true;
    for (int copy = 0; copy < 3; ++copy)
        paste();
    QSet<QString> names;
    for (int entry = 0; entry < 3; ++entry)
        names += target.sistema.Interfaz(entry, row::ramVariables);
    names.remove({});
    EXPECT_EQ(names.size(), 3);
}

/// Its blocks would stay behind, as those of a routine that the system has.
TEST_F(ComponentPaste, ACopiedRoutineGetsNoNameOfTheSystem) {
    source.sistema.set(routineName(0), u"AVISAR"_s);
    drawIn(segment::routines, u"STBB TRUE, [BITTMPA]"_s);
    drawIn(segment::normalTasks, u"LLBM TRUE, AVISAR"_s);
    builder.Agregarutina(routineName(0));
    builder.Agregatarea(segment::normalTasks, false);
    paste();
    user.copies = true;
    user.typed = {u"[AVISO]"_s, u"2"_s, u"AVISO"_s};
    paste();
    EXPECT_EQ(target.sistema[routineName(1)], u"AVISO");
    EXPECT_FALSE(operandsIn(segment::routines + 1).isEmpty());
}

TEST_F(ComponentPaste, WhatIsProposedForAnOpenFlagBuilds) {
    ASSERT_TRUE(Buscareemplazo(source.sistema, SymbolArea::Variables, {u"1: BANDERAS"_s}));
    ASSERT_TRUE(storeFlags(source.sistema, u"BANDERAS"_s, {u"ORDEN"_s}));
    drawIn(segment::normalTasks, u"STBB TRUE, ORDEN"_s);
    builder.Agregatarea(segment::normalTasks, false);
    for (Registroconfiguracion &record : component.Configobjetos)
        if (record.kind == recordKind::flag) {
            record.type = Registroconfiguracion::Type::External;
            record.reference = {};
        }
    user.copies = user.takesProposals = true;
    for (int copy = 0; copy < 3; ++copy) {
        paste();
        programa.marks.Compilable = true;
        image();
    }
    EXPECT_EQ(Listabanderas(target.sistema).size(), 3);
}

/// The user gives the number, and with it how many of the variables are used.
TEST_F(ComponentPaste, VariablesStandTogetherAsFarAsTheirOpenNumberGoes) {
    for (const QString &variable : {u"1: UNO"_s, u"1: DOS"_s})
        ASSERT_TRUE(Buscareemplazo(source.sistema, SymbolArea::Variables, {variable}));
    for (const QString &variable : {u"1: PRIMERA"_s, u"1: AJENA"_s, u"1: ULTIMA"_s})
        ASSERT_TRUE(Buscareemplazo(target.sistema, SymbolArea::Variables, {variable}));
    ASSERT_TRUE(Buscareemplazo(source.sistema, SymbolArea::Constants, {u"CUANTAS"_s, u"2"_s}));
    drawIn(segment::normalTasks, u"MQWKW UNO, (CUANTAS), UNO"_s);
    builder.Agregatarea(segment::normalTasks, false);
    for (Registroconfiguracion &record : component.Configobjetos)
        if (record.kind == recordKind::variable || record.kind == recordKind::constant)
            record.type = Registroconfiguracion::Type::External;
    const ProgramDocument empty = target;
    for (const auto &[number, parted] :
         {std::pair(u"1"_s, u""_s), {u"2"_s, u"PRIMERA y ULTIMA"_s}}) {
        target = empty;
        user.value = number;
        user.picks = {u"CUANTAS"_s, u"PRIMERA"_s, u"ULTIMA"_s};
        user.messages.clear();
        paste();
        EXPECT_EQ(user.messages.last().text.section(u"Póngalas Juntas:\n"_s, 1), parted);
    }
}

TEST_F(ComponentPaste, AnOpenConstantIsWhatTheUserTypes) {
    const QString calculated = u"OP(BASE) * (2)"_s;
    for (const Symbol &constant : {Symbol{u"BASE"_s, u"2"_s}, Symbol{u"TOPE"_s, calculated}})
        ASSERT_TRUE(Buscareemplazo(source.sistema, SymbolArea::Constants, constant));
    drawIn(segment::normalTasks, u"MKKF (TOPE)"_s);
    builder.Agregatarea(segment::normalTasks, false);
    for (Registroconfiguracion &record : component.Configobjetos)
        if (record.value == u"TOPE")
            record.type = Registroconfiguracion::Type::External;
    const ProgramDocument empty = target;
    for (const auto &[typed, stored] : {std::pair(u"7"_s, u"7"_s), {u""_s, calculated}}) {
        target = empty;
        user.value = typed;
        paste();
        EXPECT_EQ(companionOf(SymbolArea::Constants, u"TOPE"_s), stored);
    }
}

/// Its blocks would write past an array that is only as long as its text.
TEST_F(ComponentPaste, AnOpenFlashArrayIsAsLongAsTheUserTypes) {
    ASSERT_TRUE(Buscareemplazo(source.sistema, SymbolArea::Flash, {u"TEXTO"_s, u"16:Hola"_s}));
    builder.addNames(symbolCell(SymbolArea::Flash, 0));
    for (Registroconfiguracion &record : component.Configobjetos)
        if (record.value == u"TEXTO")
            record.type = Registroconfiguracion::Type::External;
    const ProgramDocument empty = target;
    for (const auto &[typed, stored] : {std::pair(u"32"_s, u"32:"_s),
                                        {u"$20:Ya"_s, u"32:Ya"_s},
                                        {u"Buenas"_s, u"6:Buenas"_s},
                                        {QString(), u"16:Hola"_s}}) {
        target = empty;
        user.value = typed;
        user.picks = {u"TEXTO"_s};
        paste();
        EXPECT_EQ(companionOf(SymbolArea::Flash, u"TEXTO"_s), stored);
    }
}

/// He shares the byte of the flags, as nearly every program calls it the same.
TEST_F(ComponentPaste, FlagsWithoutRoomInTheirByteGoToAnotherOneTogether) {
    const QString byte = u"1: BANDERAS"_s;
    ASSERT_TRUE(Buscareemplazo(source.sistema, SymbolArea::Variables, {byte}));
    ASSERT_TRUE(storeFlags(source.sistema, u"BANDERAS"_s, {u"UNO"_s, u"DOS"_s, u"TRES"_s}));
    ASSERT_TRUE(Buscareemplazo(target.sistema, SymbolArea::Variables, {byte}));
    ASSERT_TRUE(storeFlags(target.sistema, u"BANDERAS"_s, u"A B C D E F G"_s.split(u' ')));
    for (const QString &flag : {u"UNO"_s, u"DOS"_s, u"TRES"_s})
        builder.addNames(findName(source.sistema, flag)->place);
    paste();
    EXPECT_EQ(user.lists.size(), 1);
    EXPECT_EQ(flagsOf(target.sistema, u"BANDERAS"_s).last(), u"UNO");
    const QString other = symbolAt(target.sistema, SymbolArea::Variables, 1).name;
    EXPECT_EQ(flagsOf(target.sistema, Longvariables::presenta(other)).mid(1, 2),
              (QStringList{u"DOS"_s, u"TRES"_s}));
}

/// A siren that follows them by a mask would follow others, or none.
TEST_F(ComponentPaste, BlocksThatUseAByteWithItsFlagsFindThoseInTheirBits) {
    const ProgramDocument giver = source;
    const QString byte = u"ALARMAS"_s, own = u"ALARMAS_2"_s;
    const auto pasteFlags = [&](const QStringList &flags, const QString &blocks) {
        source = giver;
        component = Archivocomponente::begun(workbench.clock(), u"COMPONENTE"_s);
        ASSERT_TRUE(Buscareemplazo(source.sistema, SymbolArea::Variables, {u"1: "_s + byte}));
        ASSERT_TRUE(storeFlags(source.sistema, byte, flags));
        drawIn(segment::normalTasks, blocks);
        builder.Agregatarea(segment::normalTasks, false);
        user.messages.clear();
        paste();
    };
    const auto bitsOf = [&](const QString &name) {
        return flagsOf(target.sistema, name).join(u' ').trimmed();
    };
    const auto told = [&] {
        std::string texts;
        for (const Prompts::Message &message : std::as_const(user.messages))
            texts += message.text.toStdString() + '\n';
        return texts;
    };
    const QString mask = u"MKKB 1, FUEGO; MKKB 1, HUMO; ANFKF ALARMAS, 3, ALARMAS"_s;
    ASSERT_TRUE(Buscareemplazo(target.sistema, SymbolArea::Variables, {u"1: "_s + byte}));
    ASSERT_TRUE(storeFlags(target.sistema, byte, {u"PUERTA"_s}));

    pasteFlags({u"FUEGO"_s, u"HUMO"_s}, mask);
    EXPECT_THAT(told(), testing::HasSubstr("\nALARMAS_2, y no ALARMAS\n"));
    const QStringList operands = operandsIn(segment::normalTasks);
    EXPECT_EQ(operands.count(own), 2);
    pasteFlags({u"FUEGO"_s, u"HUMO"_s}, mask);
    EXPECT_EQ(operandsIn(segment::normalTasks), operands) << "it finds its byte again";
    EXPECT_EQ(bitsOf(byte), u"PUERTA");
    EXPECT_EQ(bitsOf(own), u"FUEGO HUMO");

    ASSERT_TRUE(storeFlags(target.sistema, own, {u"FUEGO"_s, u"HUMO"_s, u"REJA"_s}));
    pasteFlags({u"FUEGO"_s, u"HUMO"_s, u"GAS"_s}, mask + u"; MKKB 1, GAS"_s);
    EXPECT_EQ(bitsOf(own), u"FUEGO HUMO REJA GAS");
    EXPECT_THAT(told(), testing::HasSubstr("Serían Otras: REJA, GAS"));

    place(copyConstant, {u"0"_s, byte});
    pasteFlags({u"LUZ"_s, u"AGUA"_s}, u"MKKB 1, AGUA"_s);
    EXPECT_EQ(bitsOf(byte), u"PUERTA AGUA");
    EXPECT_THAT(told(), testing::HasSubstr("Serían Otras: AGUA")) << "the program clears it, too";
}

/// The siren of one program goes by the flags of all its parts, which come one after the other.
TEST_F(ComponentPaste, PartsThatShareAByteOfFlagsStillDo) {
    const QString byte = u"ALARMAS"_s;
    ASSERT_TRUE(Buscareemplazo(source.sistema, SymbolArea::Variables, {u"1: "_s + byte}));
    ASSERT_TRUE(storeFlags(source.sistema, byte, {u"FUEGO"_s, u"HUMO"_s}));
    source.sistema.set(routineName(0), u"SIRENA"_s);
    drawIn(segment::routines, u"ANFKF ALARMAS, 3, ALARMAS"_s);
    const ProgramDocument giver = source, empty = target;
    for (const auto &[present, shared] :
         {std::pair{QString(), byte}, {u"PUERTA"_s, u"ALARMAS_2"_s}}) {
        target = empty;
        ASSERT_TRUE(Buscareemplazo(target.sistema, SymbolArea::Variables, {u"1: "_s + byte}));
        ASSERT_TRUE(storeFlags(target.sistema, byte, {present}));
        for (const QString &flag : {u"FUEGO"_s, u"HUMO"_s}) {
            source = giver;
            component = Archivocomponente::begun(workbench.clock(), u"COMPONENTE"_s);
            drawIn(segment::normalTasks, u"MKKB 1, %1; LLBM TRUE, SIRENA"_s.arg(flag));
            builder.Agregarutina(routineName(0));
            builder.Agregatarea(segment::normalTasks, false);
            paste();
        }
        EXPECT_EQ(flagsOf(target.sistema, shared).mid(0, 3).join(u' '), u"FUEGO HUMO ");
        EXPECT_EQ(operandsIn(segment::routines).count(shared), 2);
        for (const Prompts::Message &message : std::as_const(user.messages))
            EXPECT_FALSE(message.text.contains(u"con Otros Bloques")) << message.text;
    }
}

TEST_F(ComponentPaste, EveryFormOfOperandFollowsItsNewName) {
    Sistema61 &sistema = source.sistema;
    const std::pair<SymbolArea, Symbol> symbols[] = {
        {SymbolArea::Routines, {u"TODO"_s}},
        {SymbolArea::Modules, {u"ANN:MITAD"_s}},
        {SymbolArea::Variables, {u"1: ALTO"_s}},
        {SymbolArea::Variables, {u"1: BAJO"_s}},
        {SymbolArea::Constants, {u"MENOS"_s, u"-5"_s}},
        {SymbolArea::Constants, {u"RATO"_s, u"25....[1 SEG.] / 3"_s}},
        {SymbolArea::Vectors, {u"COLA"_s, u"12"_s}},
        {SymbolArea::Flash, {u"TEXTO"_s, u"4:Hola"_s}},
        {SymbolArea::Definitions, {u"UNO"_s, u"-5"_s}}};
    for (const auto &[area, symbol] : symbols)
        ASSERT_TRUE(Buscareemplazo(sistema, area, symbol));
    for (const auto &[cell, text] : {std::pair{0, u"CURVA"_s}, {1, u"7"_s}, {2, u"900"_s}})
        sistema.Interfaz(cell, row::moreRomTables, text);
    sistema.set(cell::firstDisplayFormat, u"Temp ###"_s);
    source.programa.Devices = u"[[MIO]]\r\n\tNOP\r\n[[FIN_DISPOSITIVOS]]"_s;
    storeSection(source.documentacion, sectionTitle(u"MITAD:ANN"_s), RichText(u"Divide"_s));
    drawIn(segment::module(0), u"MEAX [[MIO]]"_s);
    drawIn(segment::routines, u"LLBM TRUE, MITAD; MVWW ALTO, [TIM1_CUENTAH]; MKKF (RATO), <UNO>;"
                              " MKKF HI(MENOS), {{:COLA:}}; MKKF LV[TEXTO], MK[COLA], CURVA;"
                              " VSBO TRUE, [00] Temp ###"_s);

    builder.Agregarutina(routineName(0));
    EXPECT_EQ(user.messages.takeLast().text,
              u"Primero Debe Pegar Los Mòdulos Invocados en la RUTINA"_s);
    EXPECT_FALSE(component.hasContent());
    builder.Agregarutina(moduleName(0));
    EXPECT_EQ(builder.Agregarutina(routineName(0)), u"ADICIONADA LA RUTINA   TODO"_s);
    EXPECT_EQ(builder.Agregarutina(routineName(0)), u"LA RUTINA YA PERTENECE AL OBJETO"_s);

    target.sistema.set(cell::firstDisplayFormat, u"Otro"_s);
    paste();
    user.copies = true;
    paste();
    EXPECT_EQ(
        operandsIn(segment::routines + 1).join(u' '),
        u"[VERDADERO] MITAD_B ALTO_B [TIM1_CUENTAH] (RATO_B) <UNO_B> HI(MENOS_B) {{:COLA_B:}} "
        "LV[TEXTO_B] MK[COLA_B] CURVA_B [VERDADERO] [01] Temp ###"_s);
    EXPECT_EQ(target.sistema[moduleName(1)], u"ANN:MITAD_B"_s);
    EXPECT_EQ(target.sistema.Interfaz(3, row::ramVariables), u"1: BAJO_B"_s);
    for (const auto &[area, symbol] : symbols)
        EXPECT_EQ(companionOf(area, symbol.name + u"_B"_s), symbol.companion) << symbol.name;
    EXPECT_EQ(Datostabla(target.sistema, findName(target.sistema, u"CURVA_B"_s)->place.row),
              u"7,900"_s);
    EXPECT_EQ(findDevice(target.programa.Devices, u"MIO"_s), u"[[MIO]]\r\n\tNOP\r\n"_s);
    EXPECT_EQ(Extraecomentarios(target.documentacion, sectionTitle(u"MITAD_B:ANN"_s)).text(),
              u"Divide\r\n"_s);
    EXPECT_EQ(target.documentacion.text().count(u"<COMPONENTE:   PRUEBA>"), 2);
}

/// TOTAL_BAJO is told by its name to belong to TOTAL.
TEST_F(ComponentPaste, TheBytesOfAWordGoByOneName) {
    for (const QString &variable : {u"1: TOTAL"_s, u"1: TOTAL_BAJO"_s})
        ASSERT_TRUE(Buscareemplazo(source.sistema, SymbolArea::Variables, {variable}));
    drawIn(segment::normalTasks, u"MKDW 500, TOTAL"_s);
    builder.Agregatarea(segment::normalTasks, false);
    paste();
    const auto questions = [this] { return user.messages.size(); };
    const qsizetype before = questions();
    user.copies = true;
    paste();
    EXPECT_EQ(questions() - before, 2) << "the help, and whether TOTAL shall be another one";
    const auto variable = [this](int entry) {
        return symbolAt(target.sistema, SymbolArea::Variables, entry).name;
    };
    EXPECT_EQ(variable(2), u"1: TOTAL_B");
    EXPECT_EQ(variable(3), u"1: TOTAL_B_BAJO");
}

TEST_F(ComponentPaste, AConstantBringsWhatItIsWorkedOutFrom) {
    const std::pair<SymbolArea, Symbol> symbols[] = {
        {SymbolArea::Vectors, {u"COLA"_s, u"12"_s}},
        {SymbolArea::Constants, {u"LARGO"_s, u"LV[COLA]"_s}},
        {SymbolArea::Constants, {u"PASO"_s, u"3"_s}},
        {SymbolArea::Constants, {u"TOTAL"_s, u"OP(LARGO) * (PASO)"_s}}};
    for (const auto &[area, symbol] : symbols)
        ASSERT_TRUE(Buscareemplazo(source.sistema, area, symbol));
    drawIn(segment::normalTasks, u"MKKF (TOTAL), A"_s);
    builder.Agregatarea(segment::normalTasks, false);
    paste();
    for (const auto &[area, symbol] : symbols)
        EXPECT_EQ(companionOf(area, symbol.name), symbol.companion) << symbol.name;

    user.copies = true; // and so each copy has its own
    paste();
    EXPECT_EQ(companionOf(SymbolArea::Constants, u"TOTAL_B"_s), u"OP(LARGO_B) * (PASO_B)");
    EXPECT_EQ(companionOf(SymbolArea::Constants, u"LARGO_B"_s), u"LV[COLA_B]");
    EXPECT_EQ(companionOf(SymbolArea::Constants, u"TOTAL"_s), u"OP(LARGO) * (PASO)");
}

/// What the program has under the old names would be taken.
TEST_F(ComponentPaste, ARenamedRecordIsRenamedInWhatIsWorkedOutFromIt) {
    const Symbol limit{u"TOPE"_s, u"4"_s}, warning{u"AVISO"_s, u"OP(TOPE) - (2)"_s},
        data{u"DATOS"_s, u"8"_s};
    for (const Symbol &symbol : {limit, warning})
        ASSERT_TRUE(Buscareemplazo(source.sistema, SymbolArea::Constants, symbol));
    ASSERT_TRUE(Buscareemplazo(source.sistema, SymbolArea::Vectors, data));
    for (const auto &[cell, text] :
         {std::pair{0, u"PASOS"_s}, {1, u"(TOPE)"_s}, {2, u"OP(TOPE) + (1)"_s}, {3, u"DATOS"_s}})
        source.sistema.Interfaz(cell, row::moreRomTables, text);
    drawIn(segment::normalTasks, u"MKKF (AVISO), A; MKKF OP(TOPE) * (2), A; MTFMF A, PASOS, A; "
                                 "MKKF {!30 - {:(TOPE):}}, A; MVFF {{:DATOS:},X}, {{:PASOS:},X}"_s);
    builder.Agregatarea(segment::normalTasks, false);

    for (const QString &name : {limit.name, data.name, u"PASOS"_s}) {
        const Registroconfiguracion before = *std::ranges::find(
            std::as_const(component.Configobjetos), name, &Registroconfiguracion::value);
        Registroconfiguracion edited = before;
        edited.value = u"NUEVO_"_s + name;
        storeEdited(component, before, Objetopropiedades(before, edited));
    }
    ASSERT_TRUE(Buscareemplazo(target.sistema, SymbolArea::Constants, {limit.name, u"100"_s}));
    ASSERT_TRUE(Buscareemplazo(target.sistema, SymbolArea::Vectors, data));
    paste();
    EXPECT_EQ(companionOf(SymbolArea::Constants, u"AVISO"_s), u"OP(NUEVO_TOPE) - (2)");
    EXPECT_THAT(operandsIn(segment::normalTasks),
                testing::IsSupersetOf({u"OP(NUEVO_TOPE) * (2)"_s, u"{!30 - {:(NUEVO_TOPE):}}"_s,
                                       u"{{:NUEVO_DATOS:},X}"_s, u"{{:NUEVO_PASOS:},X}"_s}));
    EXPECT_EQ(Datostabla(target.sistema, findName(target.sistema, u"NUEVO_PASOS"_s)->place.row),
              u"(NUEVO_TOPE),OP(NUEVO_TOPE) + (1),NUEVO_DATOS");
}

/// Two may be written alike and be worked out from different ones.
TEST_F(ComponentPaste, ACalculatedConstantIsComparedByWhatItAmountsTo) {
    const QString square = u"OP(FILAS) * (FILAS)"_s;
    const auto declare = [](Sistema61 &sistema, const QString &rows, const QString &box) {
        ASSERT_TRUE(Buscareemplazo(sistema, SymbolArea::Constants, {u"CAJA"_s, box}));
        ASSERT_TRUE(Buscareemplazo(sistema, SymbolArea::Constants, {u"FILAS"_s, rows}));
    };
    declare(source.sistema, u"3"_s, square);
    builder.addNames(symbolCell(SymbolArea::Constants, 0));
    const ProgramDocument empty = target;
    for (const auto &[rows, box, told] : {std::tuple(u"2"_s, square, u"4, y en el Componente 9"_s),
                                          {u"3"_s, square, u""_s},
                                          {u"2"_s, u"9"_s, u""_s}}) {
        target = empty;
        declare(target.sistema, rows, box);
        user.messages.clear();
        paste();
        ASSERT_THAT(user.messages[1].text.toStdString(), testing::HasSubstr("\"CAJA\""));
        EXPECT_EQ(user.messages[1].text.section(u"Aquí es "_s, 1), told);
    }

    setSymbol(source.sistema, SymbolArea::Constants, 1, {u"FILAS"_s, u"4"_s}); // another program's
    builder.addNames(symbolCell(SymbolArea::Constants, 0));
    EXPECT_THAT(user.messages.last().text.toStdString(), testing::HasSubstr("ya Tiene FILAS"));
}

/// The next program has other texts under their numbers.
TEST_F(ComponentPaste, TextsThatAreNamedAsTablesComeAlong) {
    takeFrom(u"07_Cronometro"_s);
    target = source;
    const ProgramDocument other = target;
    Sistema61 &sistema = target.sistema;
    const auto setTexts = [&](const QStringList &texts) {
        for (int text = 0; text < texts.size(); ++text)
            sistema.set(formatCell(text + 1), texts[text]);
    };
    setTexts({u"ALTO"_s, u"BAJO"_s, u"PARE"_s});
    for (const QString &variable : {u"1: CUAL"_s, u"2: UNO"_s, u"2: DOS"_s, u"2: TRES"_s})
        ASSERT_TRUE(Buscareemplazo(sistema, SymbolArea::Variables, {variable}));
    ASSERT_TRUE(Buscareemplazo(sistema, SymbolArea::Constants, {u"AVISO"_s, u"PLANT03_"_s}));
    for (const auto &[cell, text] : {std::pair{user_table::name, u"TEXTOS"_s},
                                     {user_table::firstValue, u"PLANT02_"_s},
                                     {user_table::width, u"16 Bits"_s}})
        sistema.Interfaz(cell, user_table::rowOf(0), text);
    sistema.Interfaz(1, row::normalTasks, u"AVISOS"_s);
    constexpr int task = segment::normalTasks + 1, readWordOfTable = 91, copyConstantWord = 81,
                  copyWord = 83;
    place(copyConstant, {u"0"_s, u"CUAL"_s}, task);
    place(readWordOfTable, {u"CUAL"_s, u"TEXTOS"_s, u"UNO"_s}, task);
    place(copyConstantWord, {u"(AVISO)"_s, u"DOS"_s}, task);
    place(copyWord, {u"[FORMATO_1]"_s, u"TRES"_s}, task);
    source = target;
    builder.Agregatarea(task, false);

    target = other;
    setTexts({u"CERO"_s, u"PARE"_s, u"SUBE"_s});
    paste();
    const TestBoard board(image(), workbench.folders);
    const auto valueOf = [&](const QString &variable) {
        const auto entry = findSymbol(target.sistema, SymbolArea::Variables, variable);
        return board.chip.word(u"DAT%1_"_s.arg(zeroPadded(entry.value_or(0), 2)));
    };
    EXPECT_EQ(board.chip.bytes(valueOf(u"UNO"_s), 4), "BAJO");
    EXPECT_EQ(board.chip.bytes(valueOf(u"DOS"_s), 4), "PARE");
    EXPECT_EQ(valueOf(u"TRES"_s), 'A' * 256 + 'L');
}

TEST_F(ComponentPaste, AnOpenVariableIsAsLongAsItsBlocksNeedIt) {
    takeFrom(u"07_Cronometro"_s);
    builder.Agregaperiferico(ComponentPeripheral::Display, row::fastGroup);
    builder.addNames(cell::firstDisplayFormat);
    builder.Agregatarea(segment::normalTasks, false);
    for (Registroconfiguracion &record : component.Configobjetos)
        if (record.value == u"DECIMAS") {
            Registroconfiguracion edited = record;
            edited.type = Registroconfiguracion::Type::External;
            record = Objetopropiedades(record, edited);
        }
    ASSERT_TRUE(Buscareemplazo(target.sistema, SymbolArea::Variables, {u"1: CORTA"_s}));
    ASSERT_TRUE(Buscareemplazo(target.sistema, SymbolArea::Variables, {u"2: LARGA"_s}));
    user.picks = {u"LARGA"_s};
    paste();
    EXPECT_EQ(user.lists.last().items.join(u','), u"DECIMAS,<<Nueva Variable>>,LARGA"_s);

    TestBoard board(image(), workbench.folders);
    board.chip.pin("C0").set(gp32::Drive::Low);
    board.pass(30);
    EXPECT_NEAR(board.chip.word(u"DAT01_"_s), 300, 3);
    EXPECT_EQ(board.chip.byte(u"DAT00_"_s), 0);
}

TEST_F(ComponentPaste, ANameThatIsTooShortForTheBlocksIsNotShared) {
    const std::tuple<SymbolArea, Symbol, Symbol> symbols[] = {
        {SymbolArea::Variables, {u"2: CUENTA"_s}, {u"1: CUENTA"_s}},
        {SymbolArea::Vectors, {u"COLA"_s, u"12"_s}, {u"COLA"_s, u"8"_s}},
        {SymbolArea::Flash, {u"TEXTO"_s, u"4:Hola"_s}, {u"TEXTO"_s, u"2:Ya"_s}}};
    for (const auto &[area, needed, present] : symbols) {
        ASSERT_TRUE(Buscareemplazo(source.sistema, area, needed));
        ASSERT_TRUE(Buscareemplazo(target.sistema, area, present));
        builder.addNames(symbolCell(area, 0));
    }
    paste();
    for (const auto &[area, needed, present] : symbols) {
        EXPECT_EQ(symbolAt(target.sistema, area, 0), present);
        const Symbol added = symbolAt(target.sistema, area, 1);
        EXPECT_EQ(std::pair(left(added.name, 2) == left(needed.name, 2), added.companion),
                  std::pair(area == SymbolArea::Variables, needed.companion));
    }
}

/// Its blocks would have the high byte, which is 0 as long as the value is small.
TEST_F(ComponentPaste, AByteIsNoLongerVariableOfItsName) {
    ASSERT_TRUE(Buscareemplazo(source.sistema, SymbolArea::Variables, {u"1: MEDIDA"_s}));
    ASSERT_TRUE(Buscareemplazo(target.sistema, SymbolArea::Variables, {u"2: MEDIDA"_s}));
    builder.addNames(symbolCell(SymbolArea::Variables, 0));
    paste();
    EXPECT_THAT(user.messages.last().text.toStdString(),
                testing::StartsWith("\"MEDIDA\" ya Existe, pero no Tiene la Longitud"));
    EXPECT_EQ(left(symbolAt(target.sistema, SymbolArea::Variables, 1).name, 2), u"1:");
}

/// "TRES" would get what was meant for the variable that came behind "DOS".
TEST_F(ComponentPaste, VariablesThatABlockUsesTogetherStayTogether) {
    const QStringList names = u"UNO DOS TRES CUATRO"_s.split(u' ');
    for (const QString &name : names)
        ASSERT_TRUE(Buscareemplazo(source.sistema, SymbolArea::Variables, {u"1: "_s + name}));
    ASSERT_TRUE(Buscareemplazo(source.sistema, SymbolArea::Constants, {u"CANTIDAD"_s, u"3"_s}));
    drawIn(segment::normalTasks, u"MVFF CUATRO, TRES; MQKKW 7, (CANTIDAD), UNO"_s);
    builder.Agregatarea(segment::normalTasks, false);
    paste();
    QStringList pasted;
    for (const Symbol &variable : symbolsOf(target.sistema, SymbolArea::Variables))
        pasted += Longvariables::presenta(variable.name);
    EXPECT_THAT(pasted.join(u' ').toStdString(), testing::HasSubstr("UNO DOS TRES"));
}

/// The program's "DOS" stands elsewhere, so it would never get what the block writes.
TEST_F(ComponentPaste, AVariableBehindAnotherOneIsSharedOnlyThere) {
    for (const QString &name : {u"UNO"_s, u"DOS"_s})
        ASSERT_TRUE(Buscareemplazo(source.sistema, SymbolArea::Variables, {u"1: "_s + name}));
    drawIn(segment::normalTasks, u"MQKKW 7, 2, UNO"_s);
    builder.Agregatarea(segment::normalTasks, false);
    ASSERT_TRUE(Buscareemplazo(target.sistema, SymbolArea::Variables, {u"1: DOS"_s}));
    paste();
    EXPECT_EQ(symbolsOf(target.sistema, SymbolArea::Variables).size(), 3);
}

/// The second limit would get into the speed, and a motor would start.
TEST_F(ComponentPaste, ChosenVariablesThatABlockUsesTogetherHaveToStandSo) {
    for (const QString &name : {u"UNO"_s, u"DOS"_s})
        ASSERT_TRUE(Buscareemplazo(source.sistema, SymbolArea::Variables, {u"1: "_s + name}));
    drawIn(segment::normalTasks, u"MQKKW 7, 2, UNO"_s);
    builder.Agregatarea(segment::normalTasks, false);
    for (Registroconfiguracion &record : component.Configobjetos)
        if (record.kind == recordKind::variable)
            record.type = Registroconfiguracion::Type::External;
    for (const QString &name : {u"MINIMO"_s, u"VELOCIDAD"_s, u"MAXIMO"_s})
        ASSERT_TRUE(Buscareemplazo(target.sistema, SymbolArea::Variables, {u"1: "_s + name}));
    const ProgramDocument empty = target;
    for (const auto &[second, isTold] : {std::pair(u"VELOCIDAD"_s, false), {u"MAXIMO"_s, true}}) {
        target = empty;
        user.messages.clear();
        user.picks = {u"MINIMO"_s, second};
        paste();
        EXPECT_EQ(user.messages.last().text.endsWith(u"\nMINIMO y MAXIMO"), isTold);
    }
}

TEST_F(ComponentPaste, AnOpenConstantIsATimeOnlyWhenItHasAClock) {
    for (const Symbol &constant : {Symbol{u"CLAVE"_s, u"$1234"_s},
                                   {u"OTRA"_s, u"$5678"_s},
                                   {u"RATO"_s, u"25....[1 SEG.] / 3"_s}})
        ASSERT_TRUE(Buscareemplazo(source.sistema, SymbolArea::Constants, constant));
    for (const Symbol &constant : {Symbol{u"TOPE"_s, u"9"_s}, {u"PAUSA"_s, u"5....[1 SEG.] / 3"_s}})
        ASSERT_TRUE(Buscareemplazo(target.sistema, SymbolArea::Constants, constant));
    for (int constant = 0; constant < 3; ++constant)
        builder.addNames(symbolCell(SymbolArea::Constants, constant));
    for (Registroconfiguracion &record : component.Configobjetos)
        if (record.kind == recordKind::constant) {
            record.type = Registroconfiguracion::Type::External;
            Registroconfiguracion withoutValue = record;
            withoutValue.reference.reset();
            EXPECT_EQ(Objetopropiedades(record, withoutValue), record);
        }
    user.picks = {u"TOPE"_s, u"OTRA"_s, u"PAUSA"_s};
    paste();
    EXPECT_EQ(user.lists[0].items.join(u','), u"CLAVE,<<Nueva Constante>>,TOPE,PAUSA"_s);
    EXPECT_EQ(user.lists[2].items.join(u','), u"RATO,<<Nueva Constante de Tiempo>>,PAUSA"_s);
    EXPECT_EQ(symbolsOf(target.sistema, SymbolArea::Constants).size(), 3);
    EXPECT_EQ(companionOf(SymbolArea::Constants, u"OTRA"_s), u"$5678"_s);
}

/// The build says that a value must be whole; a pulse of 2 tenths for 25 would not be seen.
TEST_F(ComponentPaste, AValueWithACommaIsNotCutShort) {
    ASSERT_TRUE(Buscareemplazo(source.sistema, SymbolArea::Constants, {u"TOPE"_s, u"9"_s}));
    builder.addNames(symbolCell(SymbolArea::Constants, 0));
    for (Registroconfiguracion &record : component.Configobjetos)
        if (record.kind == recordKind::constant)
            record.type = Registroconfiguracion::Type::External;
    const ProgramDocument empty = target;
    for (const auto &[typed, taken] : {std::pair(u"2,5"_s, u"2,5"_s),
                                       {u"1.000"_s, u"1.000"_s},
                                       {u"25 piezas"_s, u"25 PIEZAS"_s},
                                       {u"2 vueltas y media"_s, u"2 VUELTAS Y MEDIA"_s},
                                       {u"5 x filas"_s, u"5 X FILAS"_s},
                                       {u"maximo"_s, u"MAXIMO"_s}}) {
        target = empty;
        user.picks = {u"TOPE"_s};
        user.value = typed;
        paste();
        EXPECT_EQ(companionOf(SymbolArea::Constants, u"TOPE"_s), taken);
    }
}

} // namespace
