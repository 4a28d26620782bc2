#include "build/assembler/listing.h"
#include "build/resources/converter_channel.h"
#include "build/resources/display.h"
#include "build/resources/tables.h"
#include "files/library_file.h"
#include "files/text_file.h"
#include "libraries/services/service_program.h"
#include "model/configuration/chip_timers.h"
#include "model/configuration/symbol_areas.h"
#include "model/program/placement.h"
#include "model/program/rows.h"
#include "peripherals/digital_pins.h"
#include "support/printers.h"
#include "support/simulator.h"
#include "support/test_workbench.h"
#include "tasks/sampler.h"
#include "tasks/sequences.h"
#include "tasks/tareabarrido.h"
#include "workbench/commands.h"
#include "workbench/failure_text.h"

#include <QLockFile>

#include <gmock/gmock.h>

#ifdef Q_OS_UNIX
#include "support/nearly_full_disk.h"
#endif

namespace {

using testing::StartsWith;

/// A new program with the libraries that the program is delivered with.
class Build : public testing::Test {
protected:
    TestWorkbench bench;
    Workbench &workbench = bench.workbench;
    Servicios61 &servicios = workbench.servicios;
    Programa61 &programa = workbench.open.programa;
    QList<int> shownRows, shownRoutines;
    static constexpr int copyBit = 55, copyByte = 82;

    void SetUp() override {
        const QString data = QStringLiteral(ZVD_LIBRARIES) + u"/.."_s;
        ASSERT_EQ(fillProgramFolder(bench.folder.path(), data), QString());
        workbench.assembler = QStringLiteral(ZVD_AHC08);
        bench.prompts.cancel();
        Nuevaaplicacion(workbench, u"U"_s);
        QObject::connect(&servicios, &Servicios61::showRow, &servicios,
                         [this](int row) { shownRows.append(row); });
        QObject::connect(&servicios, &Servicios61::showRoutine, &servicios,
                         [this](qsizetype position) { shownRoutines.append(int(position)); });
        workbench.open.sistema.Interfaz(0, row::ramVariables, u"1: PESO"_s);
        workbench.open.sistema.set(cell::sampler, u"0 SIN MUESTREADOR"_s); // no timer here
        copy(u"PESO"_s);
    }
    /// Appends a block that sets the variable, to a task that runs at every turn.
    void copy(const QString &variable) {
        constexpr int setByte = 80;
        programa.Tarea = segment::fastTask(0);
        const int row = Pega(programa, workbench.open.sistema, workbench.componentes, setByte,
                             programa.Mapa(Programa61::LastRow, programa.Tarea) + 1, level::first)
                            .row;
        programa.Main(Programa61::OperandValue, row, u"7"_s);
        programa.Main(Programa61::OperandValue + 1, row, variable);
        Actualizable(programa.marks, u"MEC");
    }
    /// Puts one that counts with the first clock in this row.
    void delay(int row) {
        constexpr int device = 68, clock = 2, count = 3;
        workbench.open.sistema.Interfaz(1, row::ramVariables, u"1: CUENTA"_s);
        Pega(programa, workbench.open.sistema, workbench.componentes, device, row, level::first);
        programa.Main(Programa61::OperandValue, row, u"[1 SEG.]"_s);
        programa.Main(Programa61::OperandValue + clock, row, u"1,CLOCK_"_s);
        programa.Main(Programa61::OperandValue + count, row, u"CUENTA"_s);
    }
    /// Puts a device behind the last one of a segment, with these operands. Answers its row.
    int place(int device, int segment, const QStringList &operands) {
        programa.Tarea = segment;
        const int row = Pega(programa, workbench.open.sistema, workbench.componentes, device,
                             programa.Mapa(Programa61::LastRow, segment) + 1, level::first)
                            .row;
        for (int i = 0; i < operands.size(); ++i)
            programa.Main(Programa61::OperandValue + i, row, operands[i]);
        Actualizable(programa.marks, u"MEC");
        return row;
    }
    void callRoutine(const QString &name) {
        constexpr int call = 36;
        const int row = programa.Cantidadmain() + 1;
        Pega(programa, workbench.open.sistema, workbench.componentes, call, row, level::first);
        programa.Main(Programa61::OperandValue, row, u"[VERDADERO]"_s);
        programa.Main(Programa61::OperandValue + 1, row, name);
    }
    void saveAs(const QString &name) {
        bench.prompts.reply(bench.folder.filePath(name));
        ASSERT_TRUE(Guardarprograma(workbench, Save::As));
    }
    bool hasImage() const { return canExportImage(workbench); }
    std::string build() {
        const std::optional<BuildFailure> failure = Generarcodhex(workbench);
        return failure ? failureText(*failure).toStdString() : "";
    }
};

TEST_F(Build, GoesFromTheStoredProgramToAnImageThatRuns) {
    EXPECT_EQ(build(), "ERROR M:0000 Cambie el nombre de la aplicación");
    saveAs(u"motor.Zvd"_s);
    ASSERT_TRUE(Abrirprograma(workbench, servicios.path));
    EXPECT_EQ(build(), "");
    EXPECT_THAT(servicios.Mensaje().toStdString(), StartsWith("FLASH: "));
    EXPECT_TRUE(readFile(bench.folder.filePath(u"motor.ASM"_s)));

    const std::optional<QByteArray> image = readFile(bench.folder.filePath(u"X.Sx"_s));
    ASSERT_TRUE(image);
    const Listing listing = readListing(*Recuperacadena(bench.folder.filePath(u"X.Lst"_s)));
    Simulator chip(*image);
    constexpr int locked = 0x40; // the clock has its frequency
    chip.write(listing.addresses[u"PBWC_"_s], {locked});
    chip.run(10'000);
    EXPECT_EQ(chip.byte(listing.addresses[u"DAT00_"_s]), 7);

    // Nothing has changed: nothing is built.
    ASSERT_TRUE(writeFile(bench.folder.filePath(u"X.Lst"_s), "old"));
    EXPECT_EQ(build(), "");
    EXPECT_EQ(readFile(bench.folder.filePath(u"X.Lst"_s)), "old");
}

TEST_F(Build, DoesNotTakeTheImageOfAnotherProgramForItsOwn) {
    saveAs(u"motor.Zvd"_s);
    EXPECT_EQ(build(), "");
    const QString path = bench.folder.filePath(u"X.Sx"_s);
    const std::optional<QByteArray> own = readFile(path);
    // Two programs are at work in the same folder, and the other one builds its image.
    ASSERT_TRUE(writeFile(path, "S9030000FC\r\n"));
    QFile image(path);
    ASSERT_TRUE(image.open(QIODevice::ReadWrite));
    ASSERT_TRUE(image.setFileTime(QDateTime::currentDateTime().addSecs(1),
                                  QFileDevice::FileModificationTime));
    EXPECT_FALSE(hasImage());
    EXPECT_EQ(build(), "");
    EXPECT_EQ(readFile(path), own);
}

TEST_F(Build, TellsWhenAGroupHasToBeSlower) {
    saveAs(u"motor.Zvd"_s);
    ASSERT_EQ(build(), "");
    workbench.open.sistema.set(cell::scanFrequency, u"200"_s);
    Actualizable(programa.marks, u"MEC");
    bench.prompts.reply(Prompts::Answer::Ok);
    EXPECT_EQ(build(), "");
    EXPECT_THAT(bench.prompts.asked.last().toStdString(),
                StartsWith("El Grupo Normal Trabaja Ahora a 66 Hertz, no a 100"));

    workbench.open.sistema.set(cell::scanFrequency, u"1000"_s);
    workbench.open.sistema.set(timerCell(timer::timeBase, 1), u"1"_s);
    for (const Cell clock : {cell::crystal, cell::oscillator})
        workbench.open.sistema.set(clock, u"9830400"_s);
    Actualizable(programa.marks, u"MEC");
    bench.prompts.reply(Prompts::Answer::Ok);
    EXPECT_EQ(build(), "");
    EXPECT_THAT(bench.prompts.asked.last().toStdString(),
                StartsWith("El Módulo TBM Interrumpe Ahora a 300 Hertz, no a 1"));
}

/// The program has its widths in counts of that period: 200 of 154 are all of the power.
TEST_F(Build, TellsWhenPulsesGetAnotherPeriod) {
    Sistema61 &sistema = workbench.open.sistema;
    ASSERT_TRUE(setSampler(sistema, {Sampler::Overflow, u"1"_s}));
    for (const auto &[cell, value] : channelAs(1, 0, Channel::Pwm))
        sistema.set(cell, value);
    saveAs(u"motor.Zvd"_s);
    EXPECT_EQ(build(), "");
    ASSERT_TRUE(Guardarprograma(workbench, Save::Here));
    ASSERT_TRUE(Abrirprograma(workbench, servicios.path));
    sistema.set(cell::scanFrequency, u"8000"_s);
    bench.prompts.reply(Prompts::Answer::Ok);
    for (int builds = 0; builds < 2; ++builds) {
        Actualizable(programa.marks, u"MEC");
        EXPECT_EQ(build(), "");
    }
    EXPECT_THAT(bench.prompts.asked.last().toStdString(),
                StartsWith("El Período del Temporizador 1 Tiene Ahora 154 Cuentas, y Tenía 1229"));
}

TEST_F(Build, TellsWhenAClockNoLongerTakesTheTimeInItsName) {
    Sistema61 &sistema = workbench.open.sistema;
    const auto remarkAfter = [&](const std::function<void()> &change) {
        const Sistema61 before = sistema;
        const qsizetype asked = bench.prompts.asked.size();
        change();
        Actualizable(programa.marks, u"MEC");
        EXPECT_EQ(build(), "");
        sistema = before;
        return bench.prompts.asked.mid(asked).join(u'|').section(u',', 0, 0);
    };
    const auto halve = [&] { setGroupFrequency(sistema, normalGroup, u"50"_s); };
    const auto pace = [&](const QString &hertz, int divider) {
        return [&sistema, hertz, divider] {
            EXPECT_TRUE(setSampler(sistema, {Sampler::TimeBase, hertz, divider}));
        };
    };
    saveAs(u"motor.Zvd"_s);
    EXPECT_EQ(remarkAfter(halve), u"") << "no block counts with a clock";
    delay(2);
    EXPECT_EQ(remarkAfter([] {}), u"");
    EXPECT_EQ(remarkAfter(pace(u"1024"_s, 5)), u"");
    for (const QString &name :
         {u"0,01 SEG"_s, u".01 SEG"_s, u"1MIN30SEG"_s, u"BOMBA 2 SEGURA"_s, u"10 MSEG."_s,
          u"10MS"_s, u"10 MILISEGUNDOS"_s, u"1 HORA Y MEDIA"_s, u"BOMBA 2 HORNO"_s})
        EXPECT_EQ(remarkAfter([&] { sistema.set(cell::firstClock, name); }), u"");
    bench.prompts.reply(Prompts::Answer::Ok).reply(Prompts::Answer::Ok);
    EXPECT_EQ(remarkAfter(halve), u"1/100 SEG. Dura Ahora 0.02 Segundos");
    EXPECT_EQ(remarkAfter(pace(u"256"_s, 3)), u"1/100 SEG. Dura Ahora 0.0391 Segundos");
    for (const QString &name : {u"1 MSEG."_s, u"5 MS"_s, u"2 HORAS"_s, u"1 DÍA"_s}) {
        bench.prompts.reply(Prompts::Answer::Ok);
        EXPECT_EQ(remarkAfter([&] { sistema.set(cell::firstClock, name); }),
                  name + u" Dura Ahora 0.01 Segundos"_s);
    }
}

/// Else nobody would read the new ones.
TEST_F(Build, TellsEachRemarkOnce) {
    const auto buildAnew = [&] {
        bench.prompts.asked.clear();
        Actualizable(programa.marks, u"MEC");
        EXPECT_EQ(build(), "");
        return servicios.Mensaje().toStdString();
    };
    const QString unwritten = u"[REGTMP0]"_s;
    const int row = place(copyByte, segment::normalTasks, {unwritten, u"PESO"_s});
    saveAs(u"motor.Zvd"_s);
    bench.prompts.reply(Prompts::Answer::Ok);
    EXPECT_THAT(buildAnew(), testing::EndsWith("   AVISOS: 1"));
    EXPECT_THAT(buildAnew(), testing::EndsWith("   AVISOS: 1"));
    EXPECT_EQ(bench.prompts.asked, QStringList());

    workbench.open.sistema.Interfaz(1, row::ramVariables, u"1: GRADOS"_s);
    place(copyByte, segment::normalTasks, {u"GRADOS"_s, u"PESO"_s});
    bench.prompts.reply(Prompts::Answer::Ok);
    EXPECT_THAT(buildAnew(), testing::EndsWith("   AVISOS: 2"));
    EXPECT_THAT(bench.prompts.asked.first().toStdString(),
                testing::AllOf(testing::HasSubstr("GRADOS"), testing::HasSubstr("[REGTMP0]")));

    ASSERT_TRUE(Guardarprograma(workbench, Save::Here));
    ASSERT_TRUE(Abrirprograma(workbench, servicios.path));
    bench.prompts.reply(Prompts::Answer::Ok);
    buildAnew();
    programa.Main(Programa61::OperandValue, row, u"PESO"_s);
    EXPECT_THAT(buildAnew(), testing::EndsWith("   AVISOS: 1"));
    programa.Main(Programa61::OperandValue, row + 1, u"PESO"_s);
    EXPECT_THAT(buildAnew(), testing::Not(testing::HasSubstr("AVISOS")));
}

/// Who leaves one thing as it is has to hear of the next.
TEST_F(Build, ARemarkThatIsKnownHidesNoOther) {
    constexpr int delayDevice = 68, sheet = segment::initialization; // where no timer ends
    Sistema61 &sistema = workbench.open.sistema;
    for (int entry = 1; const QString &name : u"UNO DOS TRES"_s.split(u' '))
        sistema.Interfaz(entry++, row::ramVariables, u"1: "_s + name);
    const auto delayBy = [&](int clock, const QString &count, int segment) {
        return place(delayDevice, segment,
                     {u"[VERDADERO]"_s, u"3"_s, decimal(clock) + u",CLOCK_"_s, count});
    };
    const auto remarksOfBuild = [&](bool hasNews = true) {
        bench.prompts.asked.clear();
        shownRows.clear();
        Actualizable(programa.marks, u"MEC");
        if (hasNews)
            bench.prompts.reply(Prompts::Answer::Ok);
        EXPECT_EQ(build(), "");
        return bench.prompts.asked.join(u'|').toStdString();
    };
    saveAs(u"motor.Zvd"_s);
    const int first = delayBy(1, u"UNO"_s, sheet);
    EXPECT_THAT(remarksOfBuild(), StartsWith("Este Temporizador no Llega a Contar"));
    const int second = delayBy(3, u"DOS"_s, sheet);
    EXPECT_THAT(remarksOfBuild(), testing::EndsWith("(Hay 2 Dispositivos Así)"));
    EXPECT_EQ(shownRows, QList<int>{second});
    EXPECT_EQ(remarksOfBuild(false), "");
    programa.removeRow(first);
    addRows(programa, sheet, -1);
    EXPECT_THAT(remarksOfBuild(), StartsWith("Este Temporizador no Llega a Contar"));
    EXPECT_EQ(shownRows, QList<int>{first}) << "where the second one is now";

    delayBy(1, u"TRES"_s, segment::normalTasks);
    for (const auto &[clock, name] : {std::pair(0, u"5 SEG."_s), {2, u"9 SEG."_s}}) {
        sistema.set(inRows(cell::firstClock, clock), name);
        EXPECT_THAT(remarksOfBuild(), testing::HasSubstr(name.toStdString() + " Dura Ahora"));
    }
}

TEST_F(Build, TellsWhichTimersShareTheirCount) {
    delay(2);
    delay(3);
    saveAs(u"motor.Zvd"_s);
    bench.prompts.reply(Prompts::Answer::Ok);
    EXPECT_EQ(build(), "");
    EXPECT_EQ(shownRows, QList<int>{2});
    EXPECT_THAT(bench.prompts.asked.last().toStdString(),
                StartsWith("Los Temporizadores o Flancos que Usan CUENTA Trabajarán Mal"));
}

/// The wrong name is what the user has to see.
TEST_F(Build, TellsNothingBesideAFailure) {
    delay(2);
    delay(3);
    copy(u"NADIE"_s);
    const int wrong = programa.Cantidadmain();
    saveAs(u"motor.Zvd"_s);
    bench.prompts.asked.clear();
    EXPECT_THAT(build(), StartsWith("ERROR A:"));
    EXPECT_EQ(bench.prompts.asked, QStringList());
    EXPECT_EQ(shownRows, QList<int>{wrong});

    programa.Main(Programa61::OperandValue + 1, wrong, u"PESO"_s);
    Actualizable(programa.marks, u"MEC");
    bench.prompts.reply(Prompts::Answer::Ok);
    EXPECT_EQ(build(), "");
    EXPECT_EQ(bench.prompts.asked.size(), 1);
    EXPECT_THAT(servicios.Mensaje().toStdString(), StartsWith("FLASH"));
}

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
        {set, segment::slowTasks, "más Lenta: Casi Nunca lo Ve"},
        {toggle, segment::normalTasks, "", end},
        {toggle, segment::fastTask(0), "más Rápida: lo Cuenta Varias Veces", end},
        {set, segment::slowTasks, "más Lenta: Casi Nunca lo Ve", end},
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
}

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

    constexpr int addWords = 114, divideByConstant = 124;
    programa.removeRow(row);
    addRows(programa, segment::normalTasks, -1);
    sistema.Interfaz(2, row::ramVariables, u"2: SUMA"_s);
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

TEST_F(Build, TellsWhichDelayOfAStateWaitsOnlyOnce) {
    constexpr int selector = 32, change = 34, delay = 68, writeByte = 80;
    Sistema61 &sistema = workbench.open.sistema;
    sistema.Interfaz(1, row::ramVariables, u"ESPERA"_s);
    appendSequence(sistema, u"CICLO"_s);
    appendState(sistema, 0, u"LLENADO"_s);
    place(selector, segment::normalTasks, {u"[CICLO]"_s});
    const int row = place(delay, segment::firstState(0), {u"[BITTMPB]"_s});
    programa.Main(Programa61::OperandValue + 3, row, u"ESPERA"_s);
    saveAs(u"motor.Zvd"_s);
    EXPECT_EQ(build(), "") << "its input may fall";

    programa.Main(Programa61::OperandValue, row, u"[VERDADERO]"_s);
    appendState(sistema, 0, u"TRABAJO"_s);
    place(change, segment::firstState(0), {u"[CICLO]"_s, u"TRABAJO"_s});
    EXPECT_EQ(build(), "") << "the sequence only begins with it";

    place(change, segment::firstState(0) + 1, {u"[CICLO]"_s, u"LLENADO"_s});
    bench.prompts.reply(Prompts::Answer::Ok);
    EXPECT_EQ(build(), "");
    EXPECT_EQ(shownRows, QList<int>{row});
    EXPECT_THAT(bench.prompts.asked.last().toStdString(),
                StartsWith("Este RETARDO Solo Espera la Primera Vez"));

    place(writeByte, segment::normalTasks, {u"0"_s, u"ESPERA"_s});
    EXPECT_EQ(build(), "") << "somebody begins its count anew";
}

TEST_F(Build, TellsWhichTimerStandsWhereNoTimePasses) {
    constexpr int offDelay = 70;
    workbench.open.sistema.Interfaz(1, row::ramVariables, u"1: ESPERA"_s);
    const QStringList operands{u"[PULSO_0.4SEG]"_s, u"5"_s, u"1,CLOCK_"_s, u"ESPERA"_s};
    const int row = place(offDelay, segment::initialization, operands);
    saveAs(u"motor.Zvd"_s);
    bench.prompts.reply(Prompts::Answer::Ok);
    EXPECT_EQ(build(), "");
    EXPECT_EQ(shownRows, QList<int>{row});
    EXPECT_THAT(bench.prompts.asked.last().toStdString(),
                StartsWith("Este Temporizador no Llega a Contar"));

    place(offDelay, segment::normalTasks, operands);
    EXPECT_EQ(build(), "") << "it goes on with what the start has begun";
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
}

TEST_F(Build, TellsWhenTheStackMayReachTheVariables) {
    callRoutine(u"HONDA"_s);
    programa.Rutinas = u"HONDA:\tAIS\t#-30\r\n\t\tAIS\t#30\r\n\t\tRTS"_s;
    Sistema61 &sistema = workbench.open.sistema;
    sistema.set(cell::stackLength, u"16"_s);
    sistema.Interfaz(0, row::ramVectors, u"DATOS"_s);
    saveAs(u"motor.Zvd"_s);
    for (const int length : {460, 480}) {
        sistema.Interfaz(0, row::ramVectors + 1, QString::number(length));
        Actualizable(programa.marks, u"MEC");
        if (length == 480)
            bench.prompts.reply(Prompts::Answer::Ok);
        EXPECT_EQ(build(), "");
    }
    EXPECT_THAT(bench.prompts.asked.last().toStdString(),
                StartsWith("La Pila Puede Llegar a 38 Bytes, y las Variables Solo le Dejan 23"));
}

TEST_F(Build, LeadsToTheBlockThatIsWrong) {
    copy(u"NADIE"_s);
    const int wrong = programa.Cantidadmain();
    saveAs(u"motor.Zvd"_s);
    EXPECT_THAT(build(), StartsWith("ERROR A:000" + std::to_string(wrong) + " "));
    EXPECT_EQ(shownRows, QList<int>{wrong});
    EXPECT_FALSE(hasImage());
}

/// A call then leads beyond the last address, and the block that makes it is not to blame.
TEST_F(Build, SaysThatAProgramHasOutgrownTheFlash) {
    callRoutine(u"ULTIMA"_s);
    for (const int length : {31'300, 32'000, 33'000}) {
        programa.Rutinas = u"\t\tDS.B\t!%1\r\nULTIMA:\tRTS"_s.arg(length);
        saveAs(u"motor.Zvd"_s);
        Actualizable(programa.marks, u"MEC");
        EXPECT_THAT(build(), testing::EndsWith("El programa no cabe en la memoria flash"));
    }
}

TEST_F(Build, LeadsToTheLineOfARoutineThatIsNotUnderstood) {
    saveAs(u"motor.Zvd"_s);
    programa.Rutinas = u"AQUI:\tRTS\r\n\tLDA\t[PESO]"_s;
    const std::optional<BuildFailure> failure = Generarcodhex(workbench);
    ASSERT_TRUE(failure);
    EXPECT_THAT(failure->message.toStdString(), testing::HasSubstr("[<:NOMBRE>]   LDA\t[PESO]"));
    EXPECT_EQ(shownRoutines, QList<int>{12});
}

TEST_F(Build, HasNoImageWithoutTheWholeTemplate) {
    saveAs(u"motor.Zvd"_s);
    const QString path = bench.folder.filePath(u"Zvs/ZVP32SYS.Zvl"_s);
    const QString library = *Recuperacodigo(path);
    for (const qsizetype length :
         {library.indexOf(u"[SISTEMA OPERATIVO]"), library.lastIndexOf(u"VECT")}) {
        ASSERT_TRUE(writeFile(path, scrambled(library.first(length))));
        workbench.libraries.loadChip(u"ZVP32SYS"_s);
        Actualizable(programa.marks, u"MEC");
        EXPECT_THAT(build(), testing::EndsWith("LA LIBRERIA DEL MICROCONTROLADOR ESTA INCOMPLETA"));
        EXPECT_FALSE(hasImage());
    }
}

TEST_F(Build, LeadsToTheRoutineThatIsWrong) {
    saveAs(u"motor.Zvd"_s);
    for (const QString &wrong : {u"NOPE"_s, u"NOPE 3Ω"_s}) {
        programa.Rutinas = u"\r\nMALA:\r\n\t\t"_s + wrong + u"\r\n\t\tRTS\r\n"_s;
        Actualizable(programa.marks, u"MEC");
        const int place = int(programa.Rutinas.indexOf(wrong)) + 1;
        EXPECT_THAT(build(), StartsWith("ERROR R:000" + std::to_string(place)));
        EXPECT_EQ(shownRoutines, QList<int>{place});
        shownRoutines.clear();
    }
}

TEST_F(Build, SaysWhatIsMissingAndWorksTheNextTime) {
    saveAs(u"motor.Zvd"_s);
    std::swap(workbench.assembler, servicios.Dirobjeto);
    EXPECT_THAT(build(), StartsWith("ERROR M:0000 NO SE PUEDE EJECUTAR EL ENSAMBLADOR"));
    EXPECT_FALSE(hasImage());
    std::swap(workbench.assembler, servicios.Dirobjeto);

    workbench.libraries.clear();
    EXPECT_THAT(build(), StartsWith("ERROR S:0000 ERROR AL ABRIR EL SISTEMA"));
    workbench.libraries.loadChip(u"ZVP32SYS"_s);
    workbench.libraries.loadRoutines();
    EXPECT_EQ(build(), "");
    programa.Main(Programa61::OperandValue, programa.Cantidadmain(), u"123"_s);
    Actualizable(programa.marks, u"MEC");
    {
        const Busy::Scope other = workbench.busy.begin();
        EXPECT_FALSE(Compilar(workbench));
        EXPECT_THAT(build(), StartsWith("ERROR M:0000 Espere"));
    }
    EXPECT_EQ(build(), "");
    EXPECT_TRUE(workbench.compila.code().contains(u"123")); // not the code of the build before
    EXPECT_TRUE(hasImage());
}

TEST_F(Build, KeepsOutOfTheFilesOfAnotherRun) {
    saveAs(u"motor.Zvd"_s);
    QLockFile other(bench.folder.filePath(u"X.lock"_s));
    ASSERT_TRUE(other.lock());
    EXPECT_THAT(build(), StartsWith("ERROR M:0000 Otra ventana"));
    other.unlock();
    EXPECT_EQ(build(), "");

    // Its computer lost its power yesterday, and this one cannot ask for it.
    ASSERT_TRUE(writeFile(other.fileName(), "4711\nzvd\naula-07\n"_ba));
    QFile left(other.fileName());
    ASSERT_TRUE(left.open(QIODevice::ReadWrite)
                && left.setFileTime(QDateTime::currentDateTime().addDays(-1),
                                    QFileDevice::FileModificationTime));
    left.close();
    Actualizable(programa.marks, u"MEC");
    EXPECT_EQ(build(), "");
}

#ifdef Q_OS_UNIX
TEST_F(Build, AFullDiskNeverGivesAnImageThatIsNotWhole) {
    saveAs(u"motor.Zvd"_s);
    ASSERT_EQ(build(), "");
    const QString image = bench.folder.filePath(u"X.Sx"_s);
    const QByteArray whole = *readFile(image);
    const auto assembly = rlim_t(QFileInfo(generatedAssembly(workbench)).size());
    int failures = 0;
    for (rlim_t room = 0; room < 20'000; room += 400) {
        Actualizable(programa.marks, u"MEC");
        if (room < assembly)
            bench.prompts.reply(Prompts::Answer::Ok); // to the message that it cannot be written
        const NearlyFullDisk disk(room);
        if (build() == "") {
            EXPECT_EQ(readFile(image), whole) << room;
        } else {
            ++failures;
            EXPECT_FALSE(hasImage()) << room;
        }
    }
    EXPECT_GT(failures, 10);
}
#endif

TEST_F(Build, WritesTheTextAnewUnderAnotherName) {
    for (const QString &name : {u"motor.Zvd"_s, u"copia.Zvd"_s}) {
        saveAs(name);
        EXPECT_EQ(build(), "");
        EXPECT_TRUE(QFile::exists(generatedAssembly(workbench))) << name.toStdString();
    }
}

TEST_F(Build, AssemblesTheUsersOwnText) {
    const QString path = bench.folder.filePath(u"pulsos.Asm"_s);
    ASSERT_TRUE(writeFile(path, "MCULIB_:\tEQU\tZVP32SYS\r\n\t\tORG\t$8000\r\n\t\tNOP\r\n"));
    bench.prompts.reply(Prompts::Answer::No).reply(path);
    ASSERT_TRUE(Edicionasm(workbench));
    EXPECT_EQ(build(), "");
    EXPECT_TRUE(hasImage());
}

} // namespace
