#include "build/remarks/finders.h"
#include "build/resources/converter_channel.h"
#include "build/resources/display.h"
#include "model/configuration/symbol_areas.h"
#include "peripherals/digital_pins.h"
#include "tasks/fast_tasks.h"
#include "tasks/sequences.h"
#include "tasks/tareabarrido.h"
#include "workbench/build_bench.h"

namespace {

using testing::StartsWith;

/// A heater would be on for ever, when its converter has not been set up, or is off again.
TEST_F(Build, TellsWhichBlockReadsWhatNobodyWrites) {
    Sistema61 &sistema = workbench.open.sistema;
    sistema.Interfaz(1, row::ramVariables, u"1: GRADOS"_s);
    const Cell measured{0, row::converter}, served{group::converter, row::normalGroup};
    saveAs(u"motor.Zvd"_s);
    for (const QString &name : {u"[REGTMP0]"_s, u"GRADOS"_s}) {
        SCOPED_TRACE(name);
        const auto buildAnew = [&] {
            bench.prompts.asked.clear();
            shownRows.clear();
            Actualizable(programa.marks, u"MEC");
            EXPECT_EQ(build(), "");
        };
        const int row = place(copyByte, segment::normalTasks, {name, u"PESO"_s});
        setConverterChannel(sistema, 0, plainConverterChannel(u"255"_s));
        sistema.set(measured, name);
        sistema.set(served, u"1"_s);
        buildAnew();

        for (const Cell missing : {served, measured}) {
            sistema.set(missing, {});
            workbench.toldRemarks.clear();
            bench.prompts.reply(Prompts::Answer::Ok);
            buildAnew();
            EXPECT_EQ(shownRows, QList<int>{row});
            EXPECT_THAT(
                bench.prompts.asked.join(u'|').toStdString(),
                StartsWith("Este Dispositivo Lee " + name.toStdString() + ", que Ninguno Escribe"));
        }
        copy(name);
        buildAnew();
    }

    sistema.Interfaz(2, row::ramVariables, u"1: NIVEL"_s);
    sistema.Interfaz(3, row::ramVariables, u"1: NIVEL_BAJO"_s);
    place(copyByte, segment::normalTasks, {u"NIVEL_BAJO"_s, u"PESO"_s});
    ConverterChannel channel = plainConverterChannel(u"255"_s);
    channel.variable = u"NIVEL"_s;
    channel.format = u"2"_s;
    setConverterChannel(sistema, 0, channel);
    sistema.set(served, u"1"_s);
    EXPECT_EQ(build(), "") << "its word is measured";
}

/// A block of words also writes the low byte, or finds what stands there alone. One of arrays
/// writes the variables behind the first, and a countdown its counter.
TEST_F(Build, KnowsWhoWritesWhatNoOutputNames) {
    constexpr int setWord = 81, copyWord = 83, fill = 84, countDown = 47, end = 37;
    for (int entry = 1; const QString &name :
                        u"TOTAL TOTAL_BAJO VECES MEDIDA MEDIDA_BAJO FILA SEGUNDO"_s.split(u' '))
        workbench.open.sistema.Interfaz(entry++, row::ramVariables, u"1: "_s + name);
    place(setWord, segment::normalTasks, {u"5"_s, u"TOTAL"_s});
    copy(u"MEDIDA_BAJO"_s);
    place(copyWord, segment::normalTasks, {u"MEDIDA"_s, u"TOTAL"_s});
    place(countDown, segment::normalTasks, {u"VECES"_s});
    place(end, segment::normalTasks, {});
    place(fill, segment::normalTasks, {u"5"_s, u"2"_s, u"FILA"_s});
    for (const QString &name : {u"TOTAL_BAJO"_s, u"SEGUNDO"_s})
        place(copyByte, segment::normalTasks, {name, u"PESO"_s});
    saveAs(u"motor.Zvd"_s);
    EXPECT_EQ(build(), "");
}

/// A stop button whose block has got its input, but not yet its output, stops nothing.
TEST_F(Build, TellsWhichBlockChangesWhatNobodyReads) {
    constexpr int switchOff = 65;
    const QString unchosen = u"[BITTMPA]"_s;
    saveAs(u"motor.Zvd"_s);
    for (const int device : {switchOff, copyBit}) {
        const int row = place(device, segment::normalTasks, {u"[PULSO_0.4SEG]"_s});
        ASSERT_EQ(programa.Main(Programa61::OperandValue + 1, row), unchosen);
        bench.prompts.reply(Prompts::Answer::Ok);
        EXPECT_EQ(build(), "");
        EXPECT_EQ(shownRows.last(), row);
        EXPECT_THAT(bench.prompts.asked.last().toStdString(),
                    StartsWith("Este Dispositivo Solo Cambia [BITTMPA], que Ninguno Lee"));

        place(switchOff, segment::normalTasks, {unchosen, unchosen});
        EXPECT_EQ(build(), "");
        for (const int used : {row + 1, row}) {
            programa.removeRow(used);
            addRows(programa, segment::normalTasks, -1);
        }
    }
}

/// The key would be number 0 for ever.
TEST_F(Build, TellsWhoWaitsForAKeyThatNoKeypadStores) {
    const QString key = u"CODIGO_DE_TECLA"_s;
    Sistema61 &sistema = workbench.open.sistema;
    ASSERT_TRUE(Buscareemplazo(sistema, SymbolArea::Variables, {u"1: "_s + key}));
    place(copyByte, segment::normalTasks, {key, u"PESO"_s});
    saveAs(u"motor.Zvd"_s);
    for (const QString &stored : {QString(), key}) { // and then by a keypad that is off
        sistema.set(cell::keyCodeFalling, stored);
        Actualizable(programa.marks, u"MEC");
        workbench.toldRemarks.clear();
        bench.prompts.reply(Prompts::Answer::Ok);
        EXPECT_EQ(build(), "");
        EXPECT_THAT(bench.prompts.asked.last().toStdString(),
                    StartsWith("Este Dispositivo Lee CODIGO_DE_TECLA, que Ninguno Escribe"));
    }

    sistema.Interfaz(group::keypad, row::normalGroup, u"1"_s);
    for (const auto &[place, text] : {std::pair(cell::keyScanPort, u"A"_s),
                                      {cell::keyScanBits, u"4,5,6,7"_s},
                                      {cell::keyReturnPort, u"C"_s},
                                      {cell::keyReturnBits, u"0,1,2,3"_s}})
        sistema.set(place, text);
    Actualizable(programa.marks, u"MEC");
    workbench.toldRemarks.clear();
    EXPECT_EQ(build(), "");
}

/// The end of a state lasts one turn, too.
TEST_F(Build, TellsWhichEdgeATaskOfAnotherGroupMissesOrCountsTwice) {
    constexpr int pin = 23, toggle = 66, set = 64, holdItself = 49, selector = 32;
    Sistema61 &sistema = workbench.open.sistema;
    sistema.Interfaz(pin, row::inputRises, u"PULSA"_s);
    sistema.Interfaz(group::inputPorts, row::normalGroup, u"D"_s);
    setGroupFrequency(sistema, slowGroup, u"5"_s);
    appendSequence(sistema, u"CICLO"_s);
    appendState(sistema, 0, u"REPOSO"_s);
    place(selector, segment::normalTasks, {u"[CICLO]"_s});
    saveAs(u"motor.Zvd"_s);
    const QString end = u"[FINAL_CICLO]"_s;
    const struct {
        int device, segment;
        const char *told;
        QString bit = u"PULSA_N"_s;
    } cases[] = {
        {toggle, segment::normalTasks, ""},
        {toggle, segment::fastTask(0), "más Rápida: lo Cuenta Varias Veces"},
        {set, segment::fastTask(0), ""},
        {holdItself, segment::fastTask(0), ""},
        {set, segment::slowTasks, "más Lenta: Puede no Verlo"},
        {toggle, segment::normalTasks, "", end},
        {toggle, segment::fastTask(0), "más Rápida: lo Cuenta Varias Veces", end},
        {set, segment::slowTasks, "más Lenta: Puede no Verlo", end},
        {toggle, segment::slowTasks, "que Cuenta una Sola", u"[1/10 SEG.]"_s},
        {set, segment::slowTasks, "", u"[1/10 SEG.]"_s},
        {toggle, segment::slowTasks, "", u"[1 SEG.]"_s},
    };
    for (const auto &[device, segment, told, bit] : cases) {
        const QString kept = u"[BITTMPB]"_s;
        const int row =
            place(device, segment,
                  device == holdItself ? QStringList{bit, kept, kept} : QStringList{bit, kept});
        const bool isTold = *told != 0;
        bench.prompts.asked.clear();
        shownRows.clear();
        if (isTold)
            bench.prompts.reply(Prompts::Answer::Ok);
        EXPECT_EQ(build(), "");
        EXPECT_THAT(bench.prompts.asked.join(u' ').toStdString(), testing::HasSubstr(told));
        EXPECT_EQ(shownRows, isTold ? QList<int>{row} : QList<int>());
        programa.removeRow(row);
        addRows(programa, segment, -1);
    }

    // One that the slow group calls, too, misses nothing.
    constexpr int call = 36;
    sistema.set(routineName(0), u"MIRA"_s);
    for (const int segment : {segment::normalTasks, segment::slowTasks})
        place(call, segment, {u"[VERDADERO]"_s, u"MIRA"_s});
    place(set, segment::routines, {u"PULSA_N"_s, u"[BITTMPB]"_s});
    EXPECT_EQ(build(), "");

    // An interrupt keeps its own pace, and may hold an edge, but not count it.
    constexpr int secondOverflow = 4;
    ASSERT_EQ(declareFastTask(sistema, secondOverflow, {u"1000"_s, false, {u"VELOZ"_s}}),
              FastTaskResult::Declared);
    place(set, segment::routines + 1, {u"PULSA_N"_s, u"[BITTMPB]"_s});
    EXPECT_EQ(build(), "");
    const int row = place(toggle, segment::routines + 1, {u"PULSA_N"_s, u"[BITTMPB]"_s});
    bench.prompts.reply(Prompts::Answer::Ok);
    EXPECT_EQ(build(), "");
    EXPECT_THAT(bench.prompts.asked.last().toStdString(),
                testing::HasSubstr("una Interrupción Tiene su Propio Paso"));
    EXPECT_EQ(shownRows.last(), row);

    // One that comes less often than the port is read has mostly missed it.
    programa.removeRow(row);
    addRows(programa, segment::routines + 1, -1);
    ASSERT_EQ(declareFastTask(sistema, secondOverflow, {u"40"_s, false, {u"VELOZ"_s}}),
              FastTaskResult::Declared);
    EXPECT_EQ(build(), "");
    EXPECT_EQ(findMisreadEdge(workbench.build).size(), 1);
}

TEST_F(Build, TellsWhichBlockSetsAnOutputForNothing) {
    Sistema61 &sistema = workbench.open.sistema;
    constexpr int pin = 16;
    sistema.Interfaz(pin, row::outputs, u"LUZ"_s);
    sistema.Interfaz(group::outputPorts, row::normalGroup, u"C"_s);
    const int first = place(copyBit, segment::normalTasks, {u"[1 SEG.]"_s, u"LUZ"_s});
    const int copied = place(copyBit, segment::normalTasks, {u"[ARRANQUE]"_s, u"LUZ"_s});
    saveAs(u"motor.Zvd"_s);
    bench.prompts.reply(Prompts::Answer::Ok);
    EXPECT_EQ(build(), "");
    EXPECT_EQ(shownRows, QList<int>{first});
    EXPECT_THAT(bench.prompts.asked.last().toStdString(),
                StartsWith("Lo que Este Dispositivo le Da a LUZ se Pierde"));

    bench.prompts.asked.clear();
    programa.Main(Programa61::OperandValue + 1, copied, u"[BITTMPB]"_s);
    Actualizable(programa.marks, u"MEC");
    EXPECT_EQ(build(), "");
    EXPECT_EQ(bench.prompts.asked, QStringList());
}

TEST_F(Build, TellsWhichStateUsesTheFlagOfAnotherSequence) {
    constexpr int selector = 32;
    Sistema61 &sistema = workbench.open.sistema;
    for (const QString &name : {u"BOMBA"_s, u"VALVULA"_s}) {
        appendSequence(sistema, name);
        appendState(sistema, sequencesIn(sistema) - 1, name + u"_QUIETA"_s);
        place(selector, segment::normalTasks, {u'[' + name + u']'});
    }
    place(copyBit, segment::firstState(0), {u"[INICIO_BOMBA]"_s, u"[BITTMPB]"_s});
    saveAs(u"motor.Zvd"_s);
    EXPECT_EQ(build(), "");
    const int copied =
        place(copyBit, segment::firstState(1), {u"[INICIO_BOMBA]"_s, u"[BITTMPB]"_s});
    bench.prompts.reply(Prompts::Answer::Ok);
    EXPECT_EQ(build(), "");
    EXPECT_EQ(shownRows, QList<int>{copied});
    EXPECT_THAT(bench.prompts.asked.last().toStdString(),
                StartsWith("Este Dispositivo Está en un Estado de VALVULA y Usa [INICIO_BOMBA]"));

    bench.prompts.asked.clear();
    constexpr int isEqual = 101;
    const int waits = place(isEqual, segment::firstState(1),
                            {u"[ESTADO_BOMBA]"_s, u"BOMBA_QUIETA"_s, u"[BITTMPB]"_s});
    EXPECT_EQ(build(), "") << "it waits for the other one";
    programa.removeRow(waits);
    addRows(programa, segment::firstState(1), -1);
    place(selector, segment::firstState(0), {u"[VALVULA]"_s}); // it may look at who runs it
    EXPECT_EQ(build(), "");
    EXPECT_EQ(bench.prompts.asked, QStringList());
}

TEST_F(Build, TellsWhichFieldOfADisplayShowsWhatAnotherBlockChooses) {
    constexpr int showByte = 162, showFormat = 160;
    Sistema61 &sistema = workbench.open.sistema;
    sistema.Interfaz(group::display, row::fastGroup, u"1"_s);
    sistema.set(ChosenDisplay::lengthCell(DisplayType::Variable), u"8"_s);
    sistema.set(cell::displayVariable, u"LETRA"_s);
    sistema.Interfaz(1, row::ramVariables, u"1: LETRA"_s);
    sistema.set(formatCell(0), u"KG (###)"_s);
    sistema.set(formatCell(1), u"CM (###)"_s);
    const int lost = place(showByte, segment::normalTasks, {u"PESO"_s, u"[VISUAL_0]"_s});
    place(showByte, segment::normalTasks, {u"PESO"_s, u"[VISUAL_0]"_s});
    constexpr int call = 36, setByte = 80;
    sistema.set(routineName(0), u"AVISA"_s); // which looks at no field
    place(setByte, segment::routines, {u"7"_s, u"PESO"_s});
    place(call, segment::normalTasks, {u"[VERDADERO]"_s, u"AVISA"_s});
    const int other = place(showByte, segment::normalTasks, {u"LETRA"_s, u"[VISUAL_0]"_s});
    place(showFormat, segment::normalTasks, {u"[1 SEG.]"_s, u"[01]"_s});
    saveAs(u"motor.Zvd"_s);
    bench.prompts.reply(Prompts::Answer::Ok);
    EXPECT_EQ(build(), "");
    EXPECT_EQ(shownRows, QList<int>{lost});
    EXPECT_THAT(bench.prompts.asked.last().toStdString(),
                StartsWith("Lo que Este Dispositivo Presenta en [VISUAL_0] no se Ve"));

    bench.prompts.asked.clear();
    programa.Main(Programa61::OperandValue + 1, other, u"[VISUAL_1]"_s);
    sistema.set(formatCell(1), u"CM (###)(#)"_s);
    Actualizable(programa.marks, u"MEC");
    EXPECT_EQ(build(), "");
    EXPECT_EQ(bench.prompts.asked, QStringList());
}

TEST_F(Build, TellsWhichFlagsAreOneBit) {
    Sistema61 &sistema = workbench.open.sistema;
    sistema.Interfaz(1, row::ramVariables, u"1: ORDENES"_s);
    constexpr int nextGroup = 9;
    for (const auto &[cell, name] : {std::pair(0, u"ORDENES"_s),
                                     {1, u"MARCHA"_s},
                                     {nextGroup, u"ORDENES"_s},
                                     {nextGroup + 2, u"PARO"_s}})
        sistema.Interfaz(cell, row::flags, name);
    saveAs(u"motor.Zvd"_s);
    EXPECT_EQ(build(), "") << "no bit has two names";
    sistema.Interfaz(nextGroup + 1, row::flags, u"LUZ"_s);
    Actualizable(programa.marks, u"MEC");
    bench.prompts.reply(Prompts::Answer::Ok);
    EXPECT_EQ(build(), "");
    EXPECT_THAT(bench.prompts.asked.last().toStdString(),
                StartsWith("MARCHA y LUZ Son el Mismo Bit"));
}

TEST_F(Build, TellsWhichFieldOfADisplayShowsWhatNobodyHasChosen) {
    constexpr int showByte = 162;
    Sistema61 &sistema = workbench.open.sistema;
    sistema.Interfaz(group::display, row::fastGroup, u"1"_s);
    sistema.set(ChosenDisplay::lengthCell(DisplayType::Variable), u"5"_s);
    sistema.set(cell::displayVariable, u"PESO"_s);
    sistema.set(formatCell(0), u"(####)(0)"_s);
    sistema.Interfaz(1, row::ramVariables, u"TARA"_s);
    const auto show = [&](const QString &variable, const QString &visualizer) {
        copy(u"PESO"_s);
        const int row = programa.Cantidadmain();
        Pega(programa, sistema, workbench.componentes, showByte, row, level::first);
        programa.Main(Programa61::OperandValue, row, variable);
        programa.Main(Programa61::OperandValue + 1, row, visualizer);
    };
    show(u"PESO"_s, u"[VISUAL_0]"_s);
    saveAs(u"motor.Zvd"_s);
    bench.prompts.reply(Prompts::Answer::Ok);
    EXPECT_EQ(build(), "");
    EXPECT_THAT(bench.prompts.asked.last().toStdString(),
                StartsWith("Ningún Dispositivo Dice qué Muestra el Campo 2 del Formato 00. Ponga "
                           "una PRESENTACION en [VISUAL_1]"));

    bench.prompts.asked.clear();
    show(u"PESO"_s, u"[VISUAL_1]"_s);
    show(u"PESO"_s, u"[VISUAL_0]"_s);
    EXPECT_EQ(build(), "");
    EXPECT_EQ(bench.prompts.asked, QStringList());
}

TEST_F(Build, TellsWhichOutputHasThePinOfAButton) {
    constexpr int pinOfPortD = 26;
    Sistema61 &sistema = workbench.open.sistema;
    InputPin button = readInput(sistema, pinOfPortD);
    button.fall = u"MARCHA"_s;
    button.pullUp = true;
    button.scan.propose();
    writeInput(sistema, button);
    saveAs(u"motor.Zvd"_s);
    EXPECT_EQ(build(), "");

    OutputPin relay = readOutput(sistema, pinOfPortD);
    relay.name = u"MOTOR"_s;
    relay.scan.propose();
    writeOutput(sistema, relay);
    Actualizable(programa.marks, u"MEC");
    bench.prompts.reply(Prompts::Answer::Ok);
    EXPECT_EQ(build(), "");
    EXPECT_THAT(bench.prompts.asked.last().toStdString(),
                StartsWith("El Pin D3 es la Salida MOTOR, y También la Entrada MARCHA"));

    button = readInput(sistema, pinOfPortD);
    button.pullUp = false;
    writeInput(sistema, button);
    Actualizable(programa.marks, u"MEC");
    EXPECT_EQ(build(), "") << "it reads what it drives";
}

TEST_F(Build, TellsWhoOrdersAPinThatHasBecomeAnInput) {
    constexpr int pinOfPortD = 26;
    Sistema61 &sistema = workbench.open.sistema;
    OutputPin pump = readOutput(sistema, pinOfPortD);
    pump.name = u"BOMBA"_s;
    pump.scan.propose();
    writeOutput(sistema, pump);
    place(copyBit, segment::fastTask(0), {u"[VERDADERO]"_s, u"BOMBA"_s});
    saveAs(u"motor.Zvd"_s);
    EXPECT_EQ(build(), "");

    pump.name.clear();
    writeOutput(sistema, pump);
    InputPin level = readInput(sistema, pinOfPortD);
    level.level = u"BOMBA"_s;
    level.scan.propose();
    writeInput(sistema, level);
    Actualizable(programa.marks, u"MEC");
    bench.prompts.reply(Prompts::Answer::Ok);
    EXPECT_EQ(build(), "");
    EXPECT_THAT(bench.prompts.asked.last().toStdString(), StartsWith("BOMBA es una Entrada"));
}

/// The page of the pins lets choose that an overload relay is an output: it would be shorted, and
/// the motor run on.
TEST_F(Build, TellsWhoReadsAnInputWhosePinIsAnOutput) {
    constexpr int pinOfPortD = 26; // D3
    Sistema61 &sistema = workbench.open.sistema;
    OutputPin alarm = readOutput(sistema, pinOfPortD - 1);
    alarm.name = u"ALARMA"_s;
    alarm.scan.propose();
    writeOutput(sistema, alarm);
    InputPin relay = readInput(sistema, pinOfPortD);
    relay.level = u"TERMICO"_s;
    relay.fall = u"DISPARO"_s;
    relay.scan.propose();
    writeInput(sistema, relay);
    const int row = place(copyBit, segment::normalTasks, {u"TERMICO_N"_s, u"ALARMA"_s});
    saveAs(u"motor.Zvd"_s);

    const struct {
        const char *nature;
        bool isTold;
        QString shared = {}, input = u"TERMICO_N"_s, output = {}, assembly = {};
    } cases[] = {
        {"0 ENTRA", false},
        {"1 ENTRA PULL", false},
        {"2 ENT/SAL", true},
        {"3 E / S PULL", true},
        {"4 SALIDA", true},
        {"4 SALIDA", true, {}, u"DISPARO_N"_s},
        {"3 E / S PULL", false, u"D"_s}, // the scan lets go of it to read
        {"4 SALIDA", true, u"D"_s},
        {"4 SALIDA", false, {}, u"TERMICO_N"_s, u"MOTOR"_s}, // which it reads back
        {"4 SALIDA", false, {}, u"TERMICO_N"_s, {}, u"\tBCLR\t3,DDRD_\r\n"_s},
    };
    for (const auto &[nature, isTold, shared, input, output, assembly] : cases) {
        SCOPED_TRACE(nature);
        sistema.Interfaz(pinOfPortD, row::pinNatures, QString::fromLatin1(nature));
        sistema.Interfaz(pinOfPortD, row::outputs, output);
        sistema.set(cell::sharedPorts, shared);
        programa.Main(Programa61::OperandValue, row, input);
        programa.Rutinas = assembly;
        Actualizable(programa.marks, u"MEC");
        workbench.toldRemarks.clear();
        bench.prompts.asked.clear();
        shownRows.clear();
        if (isTold)
            bench.prompts.reply(Prompts::Answer::Ok);
        EXPECT_EQ(build(), "");
        EXPECT_EQ(shownRows, isTold ? QList<int>{row} : QList<int>());
        EXPECT_THAT(bench.prompts.asked.join(u'|').toStdString(),
                    StartsWith(isTold ? (input + u" no se Puede Leer"_s).toStdString() : ""));
    }
}

TEST_F(Build, TellsWhichDeviceGoesOnBehindItsEnd) {
    constexpr int assignByte = 163;
    copy(u"PESO"_s);
    const int row = programa.Cantidadmain();
    Pega(programa, workbench.open.sistema, workbench.componentes, assignByte, row, level::first);
    programa.Main(Programa61::OperandValue, row, u"PESO"_s);
    programa.Main(Programa61::OperandValue + 1, row, u"[[PROPIO]]"_s);
    const QString code = u"[[PROPIO]]\r\n\tINC\t[<ARG1>]\r\n\r\n"_s,
                  end = u"[[FIN_DISPOSITIVOS]]\r\n"_s;
    programa.Devices = code + u"; the end\r\n"_s + end;
    saveAs(u"motor.Zvd"_s);
    bench.prompts.asked.clear();
    EXPECT_EQ(build(), "");
    EXPECT_EQ(bench.prompts.asked, QStringList());

    programa.Devices = code + u"\tINC\t[<ARG1>]\r\n"_s + end;
    programa.marks = {true, true, true};
    bench.prompts.reply(Prompts::Answer::Ok);
    EXPECT_EQ(build(), "");
    EXPECT_THAT(bench.prompts.asked.last().toStdString(),
                StartsWith("El Dispositivo [[PROPIO]] Termina en su Primera"));

    bench.prompts.asked.clear();
    const QString forKind =
        u"[[PROPIO]]\r\n;IF <TIP1> == \"%1\"\r\n\tNOP\r\n\r\n\tNOP\r\n;ENDIF\r\n"
        "\r\n\tINC\t[<ARG1>]\r\n"_s;
    programa.Devices = forKind.arg(u"W"_s) + end; // it is a byte, and so this one is whole
    programa.marks = {true, true, true};
    EXPECT_EQ(build(), "");
    EXPECT_EQ(bench.prompts.asked, QStringList());
    programa.Devices = forKind.arg(u"F"_s) + end;
    programa.marks = {true, true, true};
    EXPECT_THAT(build(), testing::HasSubstr("UNA LINEA VACIA TERMINA EL DISPOSITIVO ANTES DE LA "
                                            "LINEA ;ENDIF"));
}

} // namespace
