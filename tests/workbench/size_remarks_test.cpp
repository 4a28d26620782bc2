#include "build/resources/converter_channel.h"
#include "build/resources/tables.h"
#include "workbench/build_bench.h"

namespace {

using testing::StartsWith;

/// To the program, a low level is the low byte of the level.
TEST_F(Build, TellsWhoWritesTheLowByteOfAMeasuredWord) {
    Sistema61 &sistema = workbench.open.sistema;
    sistema.Interfaz(1, row::ramVariables, u"1: NIVEL"_s);
    sistema.Interfaz(2, row::ramVariables, u"1: NIVEL_BAJO"_s);
    sistema.Interfaz(group::converter, row::normalGroup, u"1"_s);
    ConverterChannel channel = plainConverterChannel(u"255"_s);
    channel.variable = u"NIVEL"_s;
    channel.format = u"2"_s;
    setConverterChannel(sistema, 0, channel);
    saveAs(u"motor.Zvd"_s);
    copy(u"NIVEL_BAJO"_s);
    bench.prompts.reply(Prompts::Answer::Ok);
    EXPECT_EQ(build(), "");
    EXPECT_THAT(bench.prompts.asked.last().toStdString(),
                StartsWith("NIVEL_BAJO es el Segundo Byte de NIVEL"));
}

TEST_F(Build, TellsWhichComparisonIgnoresTheSignOfAMeasuredValue) {
    constexpr int isGreater = 103, isLessWithSign = 141;
    Sistema61 &sistema = workbench.open.sistema;
    sistema.Interfaz(1, row::ramVariables, u"2: GRADOS"_s);
    sistema.Interfaz(group::converter, row::normalGroup, u"1"_s);
    ConverterChannel channel = plainConverterChannel(u"255"_s);
    channel.variable = u"GRADOS"_s;
    saveAs(u"motor.Zvd"_s);
    place(isLessWithSign, segment::normalTasks, {u"GRADOS"_s, u"20"_s, u"[BITTMPB]"_s});
    const int row = place(isGreater, segment::normalTasks, {u"GRADOS"_s, u"22"_s, u"[BITTMPB]"_s});
    const struct {
        QString format, high, low;
        bool isTold;
    } cases[] = {{u"2"_s, u"100"_s, u"0"_s, false},
                 {u"3"_s, u"0"_s, u"100"_s, false}, // which falls, and so needs a sign
                 {u"3"_s, u"100"_s, u"-20"_s, true}};
    for (const auto &[format, high, low, isTold] : cases) {
        channel.format = format;
        channel.presentedHigh = high;
        channel.presentedLow = low;
        setConverterChannel(sistema, 0, channel);
        Actualizable(programa.marks, u"MEC");
        if (isTold)
            bench.prompts.reply(Prompts::Answer::Ok);
        EXPECT_EQ(build(), "");
        EXPECT_EQ(shownRows, isTold ? QList<int>{row} : QList<int>());
    }
    EXPECT_THAT(bench.prompts.asked.last().toStdString(), StartsWith("GRADOS Puede Ser Negativo"));

    constexpr int addWords = 114, divideByConstant = 124, subtractConstant = 119;
    constexpr int conditional = 33, endOfConditional = 37;
    programa.removeRow(row);
    addRows(programa, segment::normalTasks, -1);
    sistema.Interfaz(2, row::ramVariables, u"2: SUMA"_s);
    const int first = place(conditional, segment::normalTasks, {u"[BITTMPB]"_s});
    place(subtractConstant, segment::normalTasks, {u"GRADOS"_s, u"20"_s, u"SUMA"_s});
    place(endOfConditional, segment::normalTasks, {});
    place(isGreater, segment::normalTasks, {u"SUMA"_s, u"5"_s, u"[BITTMPB]"_s});
    EXPECT_EQ(build(), "") << "it may subtract only from what is more";
    while (programa.Mapa(Programa61::LastRow, segment::normalTasks) >= first) {
        programa.removeRow(first);
        addRows(programa, segment::normalTasks, -1);
    }
    place(addWords, segment::normalTasks, {u"GRADOS"_s, u"GRADOS"_s, u"SUMA"_s});
    place(divideByConstant, segment::normalTasks, {u"SUMA"_s, u"2"_s, u"SUMA"_s});
    bench.prompts.reply(Prompts::Answer::Ok);
    EXPECT_EQ(build(), "");
    EXPECT_THAT(bench.prompts.asked.last().toStdString(), StartsWith("SUMA Puede Ser Negativo"));

    constexpr int absoluteValue = 142;
    programa.removeRow(programa.Mapa(Programa61::LastRow, segment::normalTasks));
    addRows(programa, segment::normalTasks, -1);
    place(absoluteValue, segment::normalTasks, {u"SUMA"_s, u"SUMA"_s});
    place(divideByConstant, segment::normalTasks, {u"SUMA"_s, u"2"_s, u"SUMA"_s});
    EXPECT_EQ(build(), "");
}

TEST_F(Build, TellsWhereTheSignOfAMeasureGetsLostOnItsWay) {
    constexpr int copyToWord = 85, isGreater = 97, addConstant = 113, subtractConstant = 117,
                  multiply = 125;
    Sistema61 &sistema = workbench.open.sistema;
    for (int entry = 1; const QString &name : {u"1: GRADOS"_s, u"1: MUESTRA"_s, u"2: TOTAL"_s})
        sistema.Interfaz(entry++, row::ramVariables, name);
    sistema.Interfaz(group::converter, row::normalGroup, u"1"_s);
    ConverterChannel channel = plainConverterChannel(u"255"_s);
    channel.variable = u"GRADOS"_s;
    channel.format = u"1"_s;
    channel.presentedHigh = u"100"_s;
    channel.presentedLow = u"-20"_s;
    setConverterChannel(sistema, 0, channel);
    saveAs(u"motor.Zvd"_s);
    copy(u"MUESTRA"_s);
    place(isGreater, segment::normalTasks, {u"MUESTRA"_s, u"22"_s, u"[BITTMPB]"_s});
    const struct {
        int device;
        QStringList operands;
        std::string told;
    } cases[] = {
        {copyByte, {u"GRADOS"_s, u"MUESTRA"_s}, "MUESTRA Puede Ser Negativo"},
        {addConstant, {u"GRADOS"_s, u"19"_s, u"MUESTRA"_s}, "MUESTRA Puede Ser Negativo"},
        {addConstant, {u"GRADOS"_s, u"20"_s, u"MUESTRA"_s}, ""},
        {subtractConstant, {u"GRADOS"_s, u"2"_s, u"MUESTRA"_s}, "MUESTRA Puede Ser Negativo"},
        {copyToWord, {u"GRADOS"_s, u"TOTAL"_s}, "GRADOS Puede Ser Negativo"},
        {multiply, {u"GRADOS"_s, u"10"_s, u"TOTAL"_s}, "GRADOS Puede Ser Negativo"},
    };
    for (const auto &[device, operands, told] : cases) {
        const int row = place(device, segment::fastTask(0), operands);
        workbench.toldRemarks.clear();
        bench.prompts.asked.clear();
        if (!told.empty())
            bench.prompts.reply(Prompts::Answer::Ok);
        EXPECT_EQ(build(), "");
        EXPECT_THAT(bench.prompts.asked.value(0).toStdString(), StartsWith(told)) << device;
        EXPECT_EQ(bench.prompts.asked.size(), told.empty() ? 0 : 1) << device;
        programa.removeRow(row);
        addRows(programa, segment::fastTask(0), -1);
    }
}

TEST_F(Build, TellsWhichWordGetsOnlyItsHighByte) {
    constexpr int copyWord = 83;
    Sistema61 &sistema = workbench.open.sistema;
    sistema.Interfaz(1, row::ramVariables, u"2: TOTAL"_s);
    sistema.Interfaz(2, row::ramVariables, u"2: MUESTRA"_s);
    copy(u"TOTAL"_s);
    const int row = programa.Cantidadmain();
    saveAs(u"motor.Zvd"_s);
    EXPECT_EQ(build(), "") << "nobody reads it as a word";
    constexpr int addFractions = 128;
    place(addFractions, segment::fastTask(0), {u"TOTAL"_s, u"MUESTRA"_s, u"MUESTRA"_s});
    EXPECT_EQ(build(), "") << "the high byte of a fraction is its whole part";
    programa.removeRow(row + 1);
    addRows(programa, segment::fastTask(0), -1);

    Pega(programa, sistema, workbench.componentes, copyWord, row + 1, level::first);
    programa.Main(Programa61::OperandValue, row + 1, u"TOTAL"_s);
    programa.Main(Programa61::OperandValue + 1, row + 1, u"MUESTRA"_s);
    Actualizable(programa.marks, u"MEC");
    bench.prompts.reply(Prompts::Answer::Ok);
    EXPECT_EQ(build(), "");
    EXPECT_EQ(shownRows, QList<int>{row});
    EXPECT_THAT(bench.prompts.asked.last().toStdString(), StartsWith("TOTAL Tiene Dos Bytes"));

    copy(u"LB[TOTAL]"_s);
    EXPECT_EQ(build(), "") << "both bytes are written";
}

/// The menus declare TOTAL and TOTAL_BAJO.
TEST_F(Build, TellsWhichWordOfTwoNamesGetsOnlyItsHighByte) {
    constexpr int copyWord = 83, copyArray = 88;
    Sistema61 &sistema = workbench.open.sistema;
    for (int entry = 1;
         const QString &name : u"TOTAL TOTAL_BAJO MUESTRA MUESTRA_BAJO"_s.split(u' '))
        sistema.Interfaz(entry++, row::ramVariables, u"1: "_s + name);
    const int reader = place(copyWord, segment::fastTask(0), {u"TOTAL"_s, u"MUESTRA"_s});
    place(copyArray, segment::fastTask(0), {u"TOTAL"_s, u"2"_s, u"MUESTRA"_s}); // only reads it
    saveAs(u"motor.Zvd"_s);

    sistema.set({group::converter, row::fastGroup}, u"1"_s);
    ConverterChannel channel = plainConverterChannel(u"255"_s);
    channel.variable = u"TOTAL"_s;
    setConverterChannel(sistema, 3, channel);
    Actualizable(programa.marks, u"MEC");
    bench.prompts.reply(Prompts::Answer::Ok);
    EXPECT_EQ(build(), "");
    EXPECT_EQ(shownRows, QList<int>{reader});
    EXPECT_THAT(bench.prompts.asked.last().toStdString(),
                StartsWith("TOTAL Tiene Dos Bytes, y el Canal ADC-3"));
    programa.removeRow(reader + 1);
    addRows(programa, segment::fastTask(0), -1);

    setConverterChannel(sistema, 3, {});
    copy(u"TOTAL"_s);
    bench.prompts.reply(Prompts::Answer::Ok);
    EXPECT_EQ(build(), "");
    EXPECT_EQ(shownRows.last(), reader + 1);

    copy(u"TOTAL_BAJO"_s);
    EXPECT_EQ(build(), "") << "both bytes are written";
}

TEST_F(Build, TellsWhoComparesOnlyTheHighByteOfAWord) {
    constexpr int addToWord = 115, isGreater = 97, copyArray = 88;
    Sistema61 &sistema = workbench.open.sistema;
    sistema.Interfaz(1, row::ramVariables, u"1: PIEZAS"_s); // as the menu declares two bytes
    sistema.Interfaz(2, row::ramVariables, u"1: PIEZAS_BAJO"_s);
    sistema.Interfaz(3, row::ramVariables, u"2: ENVIADO"_s);
    place(addToWord, segment::normalTasks, {u"PIEZAS"_s, u"1"_s, u"PIEZAS"_s});
    place(copyArray, segment::normalTasks, {u"PIEZAS"_s, u"2"_s, u"ENVIADO"_s});
    saveAs(u"motor.Zvd"_s);
    EXPECT_EQ(build(), "");
    const int row = place(isGreater, segment::normalTasks, {u"PIEZAS"_s, u"12"_s, u"[BITTMPB]"_s});
    bench.prompts.reply(Prompts::Answer::Ok);
    EXPECT_EQ(build(), "");
    EXPECT_EQ(shownRows, QList<int>{row});
    EXPECT_THAT(bench.prompts.asked.last().toStdString(),
                StartsWith("PIEZAS Tiene Dos Bytes, y Este Dispositivo Solo Lee el Alto"));

    programa.Main(Programa61::OperandValue, row, u"{{:PIEZAS:} + !0}"_s);
    Actualizable(programa.marks, u"MEC");
    EXPECT_EQ(build(), "") << "so it is meant";
    programa.Main(Programa61::OperandValue, row, u"PIEZAS"_s);
    place(isGreater, segment::normalTasks, {u"PIEZAS_BAJO"_s, u"12"_s, u"[BITTMPB]"_s});
    EXPECT_EQ(build(), "") << "he looks at both bytes by themselves";

    constexpr int toCharacters = 156, isEqual = 101;
    sistema.Interfaz(4, row::ramVariables, u"1: LETRAS"_s);
    sistema.Interfaz(5, row::ramVariables, u"1: LETRAS_BAJO"_s);
    place(toCharacters, segment::normalTasks, {u"PIEZAS_BAJO"_s, u"LETRAS"_s});
    place(isEqual, segment::normalTasks, {u"LETRAS"_s, u"65"_s, u"[BITTMPB]"_s});
    EXPECT_EQ(build(), "") << "the first one of two characters";
}

/// A counter got its second byte, and not all of its blocks are for words yet.
TEST_F(Build, TellsWhoCountsInTheHighByteOfAWord) {
    constexpr int setByte = 80, setWord = 81, subtractFromByte = 117;
    Sistema61 &sistema = workbench.open.sistema;
    sistema.Interfaz(1, row::ramVariables, u"1: LUGARES"_s);
    sistema.Interfaz(2, row::ramVariables, u"1: LUGARES_BAJO"_s);
    place(setWord, segment::initialization, {u"300"_s, u"LUGARES"_s});
    saveAs(u"motor.Zvd"_s);
    EXPECT_EQ(build(), "");
    const int row =
        place(subtractFromByte, segment::normalTasks, {u"LUGARES"_s, u"1"_s, u"LUGARES"_s});
    bench.prompts.reply(Prompts::Answer::Ok);
    EXPECT_EQ(build(), "");
    EXPECT_EQ(shownRows, QList<int>{row});
    EXPECT_THAT(bench.prompts.asked.last().toStdString(),
                StartsWith("LUGARES Tiene Dos Bytes, y Este Dispositivo Solo Escribe el Alto"));

    programa.removeRow(row);
    addRows(programa, segment::normalTasks, -1);
    const int clears = place(setByte, segment::normalTasks, {u"0"_s, u"LUGARES"_s});
    bench.prompts.reply(Prompts::Answer::Ok);
    EXPECT_EQ(build(), "");
    EXPECT_EQ(shownRows.last(), clears) << "the low byte keeps its value";
    place(setByte, segment::normalTasks, {u"0"_s, u"LUGARES_BAJO"_s});
    EXPECT_EQ(build(), "");
}

/// The block that counts events has one byte for them, which is among its inputs.
TEST_F(Build, TellsWhoCountsEventsInAWordOrBehindOne) {
    constexpr int countEvents = 166, copyWord = 83, addToWord = 115;
    Sistema61 &sistema = workbench.open.sistema;
    sistema.Interfaz(1, row::ramVariables, u"2: PIEZAS"_s);
    sistema.Interfaz(2, row::ramVariables, u"2: MUESTRA"_s);
    sistema.Interfaz(3, row::ramVariables, u"1: CAJAS"_s);
    sistema.Interfaz(4, row::ramVariables, u"1: SEGUNDOS"_s);
    saveAs(u"motor.Zvd"_s);
    const int counter =
        place(countEvents, segment::normalTasks, {u"PIEZAS"_s, u"200"_s, u"[BITTMPB]"_s});
    EXPECT_EQ(build(), "") << "nobody reads it as a word";
    place(copyWord, segment::normalTasks, {u"PIEZAS"_s, u"MUESTRA"_s});
    bench.prompts.reply(Prompts::Answer::Ok);
    EXPECT_EQ(build(), "");
    EXPECT_EQ(shownRows, QList<int>{counter});
    EXPECT_THAT(bench.prompts.asked.last().toStdString(),
                StartsWith("PIEZAS Tiene Dos Bytes, y Este Dispositivo Solo Escribe el Alto"));

    programa.Main(Programa61::OperandValue, counter, u"SEGUNDOS"_s);
    const int adder = place(addToWord, segment::normalTasks, {u"CAJAS"_s, u"1"_s, u"CAJAS"_s});
    place(addToWord, segment::normalTasks, {u"PIEZAS"_s, u"1"_s, u"PIEZAS"_s});
    bench.prompts.reply(Prompts::Answer::Ok);
    EXPECT_EQ(build(), "");
    EXPECT_EQ(shownRows.last(), adder);
    EXPECT_THAT(bench.prompts.asked.last().toStdString(),
                StartsWith("CAJAS Tiene un Byte, y Este Dispositivo Escribe Dos: También Cambia "
                           "SEGUNDOS"));
}

TEST_F(Build, TellsWhichWordGoesOnIntoAnotherVariable) {
    constexpr int wholePart = 138, addToWord = 115;
    Sistema61 &sistema = workbench.open.sistema;
    sistema.Interfaz(1, row::ramVariables, u"1: PIEZAS"_s);
    sistema.Interfaz(2, row::ramVariables, u"1: NIVEL"_s);
    sistema.Interfaz(3, row::ramVariables, u"2: MEDIDA"_s);
    saveAs(u"motor.Zvd"_s);
    const int row = place(wholePart, segment::normalTasks, {u"MEDIDA"_s, u"10"_s, u"PIEZAS"_s});
    place(addToWord, segment::normalTasks, {u"MEDIDA"_s, u"1"_s, u"MEDIDA"_s});
    EXPECT_EQ(build(), "") << "the other one has no use but this";

    copy(u"NIVEL"_s);
    shownRows.clear();
    bench.prompts.reply(Prompts::Answer::Ok);
    EXPECT_EQ(build(), "");
    EXPECT_EQ(shownRows, QList<int>{row + 1}); // behind the new block
    EXPECT_THAT(bench.prompts.asked.last().toStdString(),
                StartsWith("PIEZAS Tiene un Byte, y Este Dispositivo Escribe Dos: También Cambia "
                           "NIVEL"));

    copy(u"PIEZAS"_s);
    EXPECT_EQ(build(), "") << "a word of two variables";
}

TEST_F(Build, TellsWhichWordIsWrittenIntoAByte) {
    constexpr int addToWord = 115;
    Sistema61 &sistema = workbench.open.sistema;
    sistema.Interfaz(1, row::ramVariables, u"1: PIEZAS"_s);
    sistema.Interfaz(2, row::ramVariables, u"1: NIVEL"_s);
    saveAs(u"motor.Zvd"_s);
    const int row = place(addToWord, segment::normalTasks, {u"PIEZAS"_s, u"1"_s, u"PIEZAS"_s});
    const int reader = place(copyByte, segment::normalTasks, {u"PIEZAS"_s, u"PESO"_s});
    for (const QString &byte : {u"PIEZAS"_s, u"NIVEL"_s}) { // the last one, too
        for (const int operand : {0, 2})
            programa.Main(Programa61::OperandValue + operand, row, byte);
        programa.Main(Programa61::OperandValue, reader, byte);
        Actualizable(programa.marks, u"MEC");
        bench.prompts.reply(Prompts::Answer::Ok);
        EXPECT_EQ(build(), "");
        EXPECT_EQ(shownRows.last(), row);
        EXPECT_THAT(
            bench.prompts.asked.last().toStdString(),
            StartsWith(
                (byte + u" Tiene un Byte, y Este Dispositivo Escribe Dos: en "_s).toStdString()));
    }
}

TEST_F(Build, TellsWhichTableHasValuesOfAnotherSize) {
    constexpr int readByte = 90, readWord = 91, table = user_table::rowOf(0);
    Sistema61 &sistema = workbench.open.sistema;
    sistema.Interfaz(1, row::ramVariables, u"2: TOTAL"_s);
    sistema.Interfaz(user_table::name, table, u"CURVA"_s);
    sistema.Interfaz(user_table::firstValue, table, u"63"_s);
    saveAs(u"motor.Zvd"_s);
    const struct {
        QString width;
        int device;
        const char *told;
    } cases[] = {{u"16 Bits"_s, readWord, ""},
                 {u"8 Bits"_s, readWord, "CURVA Tiene Valores de 8 Bits, y"},
                 {u"8 Bits"_s, readByte, ""},
                 {u"16 Bits"_s, readByte, "CURVA Tiene Valores de 16 Bits, y"}};
    for (const auto &[width, device, told] : cases) {
        sistema.Interfaz(user_table::width, table, width);
        const int row = place(device, segment::normalTasks,
                              {u"PESO"_s, u"CURVA"_s, device == readWord ? u"TOTAL"_s : u"PESO"_s});
        bench.prompts.asked.clear();
        if (*told)
            bench.prompts.reply(Prompts::Answer::Ok);
        EXPECT_EQ(build(), "");
        EXPECT_THAT(bench.prompts.asked.join(u'|').toStdString(), StartsWith(told));
        programa.removeRow(row);
        addRows(programa, segment::normalTasks, -1);
    }
    sistema.Interfaz(user_table::firstValue, table, u"18511"_s); // "HO"
    place(readByte, segment::normalTasks, {u"PESO"_s, u"CURVA"_s, u"PESO"_s});
    EXPECT_EQ(build(), "") << "its letters lie byte by byte";
}

/// A setting that the program copies from the flash has no other writer.
TEST_F(Build, TellsWhichWordGoesOnIntoAnArraysPlace) {
    constexpr int addToWord = 115, copyArray = 88;
    Sistema61 &sistema = workbench.open.sistema;
    sistema.Interfaz(1, row::ramVariables, u"1: LOTES"_s);
    sistema.Interfaz(2, row::ramVariables, u"1: AJUSTE"_s);
    sistema.Interfaz(3, row::ramVariables, u"1: GUARDADO"_s);
    saveAs(u"motor.Zvd"_s);
    const int row = place(addToWord, segment::normalTasks, {u"LOTES"_s, u"1"_s, u"LOTES"_s});
    copy(u"GUARDADO"_s);
    EXPECT_EQ(build(), "");
    place(copyArray, segment::normalTasks, {u"GUARDADO"_s, u"1"_s, u"AJUSTE"_s});
    bench.prompts.reply(Prompts::Answer::Ok);
    EXPECT_EQ(build(), "");
    EXPECT_EQ(shownRows, QList<int>{row + 1}); // behind the fast one
    EXPECT_THAT(bench.prompts.asked.last().toStdString(),
                StartsWith("LOTES Tiene un Byte, y Este Dispositivo Escribe Dos: También Cambia "
                           "AJUSTE"));
}

TEST_F(Build, TellsWhichQueueIsLongerThanItsVariable) {
    constexpr int append = 92;
    Sistema61 &sistema = workbench.open.sistema;
    sistema.Interfaz(1, row::ramVariables, u"1: COLA"_s);
    sistema.Interfaz(2, row::ramVariables, u"1: LUGAR"_s);
    place(append, segment::normalTasks, {u"PESO"_s, u"[VALOR_DIEZ]"_s, u"COLA"_s});
    saveAs(u"motor.Zvd"_s);
    EXPECT_EQ(build(), "") << "nothing else uses what it takes";

    copy(u"LUGAR"_s);
    const int row = programa.Cantidadmain();
    bench.prompts.reply(Prompts::Answer::Ok);
    EXPECT_EQ(build(), "");
    EXPECT_EQ(shownRows, QList<int>{row});
    EXPECT_THAT(bench.prompts.asked.last().toStdString(),
                StartsWith("La Cola COLA Ocupa 11 Bytes, y También Cambia LUGAR"));

    sistema.Interfaz(1, row::ramVariables, u"4: COLA"_s);
    programa.Main(Programa61::OperandValue + 1, row, u"3"_s);
    Actualizable(programa.marks, u"MEC");
    EXPECT_EQ(build(), "");
}

TEST_F(Build, TellsWhichWordIsReadFromAByte) {
    constexpr int copyWord = 83, isGreater = 103;
    Sistema61 &sistema = workbench.open.sistema;
    sistema.Interfaz(1, row::ramVariables, u"1: NIVEL"_s);
    sistema.Interfaz(2, row::ramVariables, u"2: MUESTRA"_s);
    saveAs(u"motor.Zvd"_s);
    const int row = place(copyWord, segment::normalTasks, {u"PESO"_s, u"MUESTRA"_s});
    bench.prompts.reply(Prompts::Answer::Ok);
    EXPECT_EQ(build(), "");
    EXPECT_EQ(shownRows, QList<int>{row});
    EXPECT_THAT(bench.prompts.asked.last().toStdString(),
                StartsWith("PESO Tiene un Byte, y Este Dispositivo Lee Dos"));

    copy(u"NIVEL"_s);
    EXPECT_EQ(build(), "") << "a word of two variables";

    constexpr int delay = 68;
    place(delay, segment::normalTasks,
          {u"[1 SEG.]"_s, u"5"_s, u"1,CLOCK_"_s, u"NIVEL"_s, u"[BITTMPB]"_s});
    bench.prompts.asked.clear();
    bench.prompts.reply(Prompts::Answer::Ok);
    EXPECT_EQ(build(), "");
    EXPECT_EQ(bench.prompts.asked.size(), 1) << "a timer counts in the second one";

    sistema.Interfaz(3, row::ramVariables, u"1: GRADOS"_s); // the last one
    sistema.Interfaz(group::converter, row::normalGroup, u"1"_s);
    ConverterChannel channel = plainConverterChannel(u"255"_s);
    channel.variable = u"GRADOS"_s;
    setConverterChannel(sistema, 0, channel);
    place(isGreater, segment::normalTasks, {u"GRADOS"_s, u"22"_s, u"[BITTMPB]"_s});
    bench.prompts.reply(Prompts::Answer::Ok);
    EXPECT_EQ(build(), "");
    EXPECT_THAT(bench.prompts.asked.last().toStdString(), StartsWith("GRADOS Tiene un Byte"));
}

TEST_F(Build, TellsWhoGivesAPwmOnlyTheHighByte) {
    for (const auto &[cell, value] : timerAt(2, u"1000"_s) + channelAs(2, 0, Channel::Pwm))
        workbench.open.sistema.set(cell, value);
    place(copyByte, segment::normalTasks, {u"PESO"_s, u"[TIM2_CANAL0L]"_s}); // too early
    const int row = place(copyByte, segment::normalTasks, {u"PESO"_s, u"[TIM2_CANAL0H]"_s});
    saveAs(u"motor.Zvd"_s);
    bench.prompts.reply(Prompts::Answer::Ok);
    EXPECT_EQ(build(), "");
    EXPECT_EQ(shownRows, QList<int>{row});
    EXPECT_THAT(bench.prompts.asked.last().toStdString(),
                StartsWith("[TIM2_CANAL0H] Tiene Dos Bytes"));

    bench.prompts.asked.clear();
    place(copyByte, segment::normalTasks, {u"PESO"_s, u"[TIM2_CANAL0L]"_s});
    EXPECT_EQ(build(), "") << "the low one follows";
    EXPECT_EQ(bench.prompts.asked, QStringList());
}

/// A capture waits until both of its bytes have been read.
TEST_F(Build, TellsWhoReadsOnlyTheHighByteOfACapture) {
    for (const auto &[mode, isTold] :
         {std::pair{Channel::CaptureBoth, true}, {Channel::Pwm, false}}) {
        for (const auto &[cell, value] : timerAt(2, u"1000"_s) + channelAs(2, 0, mode))
            workbench.open.sistema.set(cell, value);
        const int row = place(copyByte, segment::normalTasks, {u"[TIM2_CANAL0H]"_s, u"PESO"_s});
        saveAs(u"motor.Zvd"_s);
        bench.prompts.asked.clear();
        if (isTold)
            bench.prompts.reply(Prompts::Answer::Ok);
        EXPECT_EQ(build(), "");
        EXPECT_EQ(shownRows.contains(row), isTold);
        EXPECT_EQ(bench.prompts.asked.size(), isTold ? 1 : 0);
        programa.removeRow(row);
    }
}

/// What lies behind the byte has a use of its own, which does not make a word of the two.
TEST_F(Build, TellsWhoAddsAByteToAWord) {
    constexpr int setWord = 81, addWords = 114, addToByte = 113, isGreater = 102;
    Sistema61 &sistema = workbench.open.sistema;
    const QStringList variables{u"1: CAJAS"_s, u"1: TURNO"_s, u"1: NIVEL"_s, u"1: TOTAL"_s,
                                u"1: TOTAL_BAJO"_s};
    for (int i = 0; i < variables.size(); ++i)
        sistema.Interfaz(i + 1, row::ramVariables, variables[i]);
    const auto count = [&](const QString &variable) {
        place(addToByte, segment::normalTasks, {variable, u"1"_s, variable});
    };
    for (const QString &byte : {u"CAJAS"_s, u"TURNO"_s, u"NIVEL"_s})
        count(byte);
    place(setWord, segment::initialization, {u"300"_s, u"TOTAL"_s});
    place(isGreater, segment::normalTasks, {u"CAJAS"_s, u"TOTAL"_s, u"[BITTMPB]"_s});
    saveAs(u"motor.Zvd"_s);
    EXPECT_EQ(build(), "") << "as hours and minutes are compared";

    for (const QString &byte : {u"CAJAS"_s, u"NIVEL"_s}) {
        const int row = place(addWords, segment::normalTasks, {u"TOTAL"_s, byte, u"TOTAL"_s});
        shownRows.clear();
        bench.prompts.reply(Prompts::Answer::Ok);
        EXPECT_EQ(build(), "");
        EXPECT_EQ(shownRows, QList<int>{row});
        EXPECT_TRUE(bench.prompts.asked.last().startsWith(byte + u" Tiene un Byte"_s));
        programa.Main(Programa61::OperandValue + 1, row, u"TOTAL"_s);
    }

    constexpr int multiplyByte = 125;
    place(multiplyByte, segment::normalTasks, {u"TOTAL"_s, u"3"_s, u"TOTAL"_s});
    bench.prompts.reply(Prompts::Answer::Ok);
    EXPECT_EQ(build(), "");
    EXPECT_TRUE(bench.prompts.asked.last().startsWith(u"TOTAL Tiene Dos Bytes"_s));
}

} // namespace
