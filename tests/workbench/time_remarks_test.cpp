#include "build/resources/clocks.h"
#include "dialogs/operands/task_menu.h"
#include "grid/page_keys.h"
#include "model/configuration/chip_timers.h"
#include "model/configuration/grid_page.h"
#include "tasks/sampler.h"
#include "tasks/sequences.h"
#include "tasks/tareabarrido.h"
#include "workbench/build_bench.h"
#include "workbench/build_remarks.h"
#include "workbench/grid_editing.h"

namespace {

using testing::StartsWith;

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

TEST_F(Build, WhoSlowsAGroupLearnsItAtOnce) {
    Sistema61 &sistema = workbench.open.sistema;
    const auto menu = [&](const QString &pace, const ScriptedPrompts::Reply &hertz) {
        bench.prompts.reply(QStringList{u"Cambiar Frecuencia %1 ..."_s.arg(pace)}).reply(hertz);
        bench.prompts.reply(Prompts::Answer::Ok);
        editTaskGroups(workbench);
        return bench.prompts.asked.last().toStdString();
    };
    const auto grid = [&](int groupRow, const std::function<void()> &change) {
        openPage(workbench, pageKey::groups.toString());
        workbench.page->moveTo(1, groupRow - row::fastGroup + 1);
        bench.prompts.reply(Prompts::Answer::Ok);
        change();
        return bench.prompts.asked.last().toStdString();
    };
    const Sistema61 before = sistema;
    const auto slowed = StartsWith("El Grupo Normal Trabaja Ahora a 66 Hertz, no a 100");
    EXPECT_THAT(menu(u"Rápida"_s, u"200"_s), slowed);
    sistema = before;
    EXPECT_THAT(grid(row::fastGroup, [&] { commitText(workbench, u"200"_s); }), slowed);

    sistema = before;
    sistema.set({group::frequency, row::slowGroup}, u"50"_s);
    const Sistema61 withSlowGroup = sistema;
    const auto slowerYet = StartsWith("El Grupo Lento Trabaja Ahora a 16 Hertz, no a 50");
    EXPECT_THAT(menu(u"Normal"_s, QStringList{u"50 Hertz"_s}), slowerYet);
    sistema = withSlowGroup;
    EXPECT_THAT(grid(row::normalGroup, [&] { putValue(workbench, u"50"_s); }), slowerYet);
}

/// Only a build that succeeds tells what it has changed.
TEST_F(Build, ARefusedBuildLeavesTheFrequenciesThatTheUserHas) {
    Sistema61 &sistema = workbench.open.sistema;
    const Cell normal{group::frequency, row::normalGroup}, timeBase = timerCell(timer::timeBase, 1);
    saveAs(u"motor.Zvd"_s);
    sistema.set(timeBase, u"16"_s);
    ASSERT_EQ(build(), "");
    sistema.set(cell::scanFrequency, u"50"_s);
    for (const Cell clock : {cell::crystal, cell::oscillator})
        sistema.set(clock, u"9830400"_s);
    Actualizable(programa.marks, u"MEC");
    EXPECT_THAT(build(), testing::HasSubstr("MENOR QUE 66"));
    EXPECT_EQ(sistema[normal], u"100");
    EXPECT_EQ(sistema[timeBase], u"16");
}

/// The program has its widths in counts of that period: 400 of 307 are all of the power.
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
                StartsWith("El Período del Temporizador 1 Tiene Ahora 307 Cuentas, y Tenía 2458"));
}

/// At once, since the file that is saved then does not say what the counts were.
TEST_F(Build, WhoChangesTheOscillatorLearnsWhatTimersCount) {
    constexpr int oscillatorRow = 7, setWord = 82;
    const struct {
        Channel mode;
        QStringList operands;
        const char *text;
    } cases[] = {
        {Channel::Pwm,
         {u"1229"_s, u"[TIM2_CANAL0H]"_s},
         "Período del Temporizador 2 Tiene Ahora 49"},
        {Channel::Pwm,
         {u"[TIM2_MODULOH]"_s, u"PESO"_s}, // compared with a width, it measures no time
         "Período del Temporizador 2 Tiene Ahora 49"},
        {Channel::CaptureRising,
         {u"[TIM2_CANAL0H]"_s, u"PESO"_s},
         "2 Da Ahora 4915200 Cuentas por"},
        {Channel::CaptureRising, {u"[TIM2_CANAL0L]"_s, u"PESO"_s}, ""},
    };
    saveAs(u"motor.Zvd"_s);
    Sistema61 &sistema = workbench.open.sistema;
    for (const auto &[mode, operands, text] : cases) {
        sistema.set(cell::oscillator, u"9830400"_s);
        updateBusFrequency(sistema);
        for (const auto &[cell, value] : timerAt(2, u"1000"_s) + channelAs(2, 0, mode))
            sistema.set(cell, value);
        const int row = place(setWord, segment::fastTask(0), operands);
        workbench.toldCounts = timerCounts(sistema);
        sistema.set(timerCell(timer::frequency, 2), {});
        tellNewCounts(workbench); // it is off for a moment
        sistema.set(timerCell(timer::frequency, 2), u"1000"_s);
        openPage(workbench, pageKey::hardware.toString());
        workbench.page->moveTo(oscillatorRow, 1);
        const qsizetype asked = bench.prompts.asked.size();
        bench.prompts.reply(Prompts::Answer::Ok); // on the bootloader
        if (*text)
            bench.prompts.reply(Prompts::Answer::Ok);
        commitText(workbench, u"19660800"_s);
        EXPECT_THAT(bench.prompts.asked.mid(asked).join(u'|').toStdString(),
                    testing::HasSubstr(text));
        Borrarsegmento(programa, row, row, segment::fastTask(0));
    }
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
    for (const QString &name : {u"0,01 SEG"_s, u".01 SEG"_s, u"1MIN30SEG"_s, u"BOMBA 2 SEGURA"_s,
                                u"10 MSEG."_s, u"10MS"_s, u"10 MILISEGUNDOS"_s, u"1 HORA Y MEDIA"_s,
                                u"BOMBA 2 HORNO"_s, u"2 HÉLICES"_s, u"MINUTERO"_s})
        EXPECT_EQ(remarkAfter([&] { sistema.set(cell::firstClock, name); }), u"");
    bench.prompts.reply(Prompts::Answer::Ok).reply(Prompts::Answer::Ok);
    EXPECT_EQ(remarkAfter(halve), u"1/100 SEG. Dura Ahora 0.02 Segundos");
    EXPECT_EQ(remarkAfter(pace(u"256"_s, 3)), u"1/100 SEG. Dura Ahora 0.0391 Segundos");
    bench.prompts.reply(Prompts::Answer::Ok);
    EXPECT_EQ(remarkAfter([&] { sistema.set(cell::sampler, u"0 SIN MUESTREADOR"_s); }),
              u"Sin Muestreador");
    programa.Rutinas = u"ESPERA:\t\t\r\n\t\tRTS\r\n"_s;
    sistema.set(routineName(0), u"DIBUJADA"_s);
    for (const SamplerChoice &idle : {SamplerChoice{Sampler::Subroutine, u"ESPERA"_s},
                                      {Sampler::Subroutine, u"DIBUJADA"_s},
                                      {Sampler::Device, u"[[NOP_INSTR]]"_s}}) {
        workbench.toldRemarks.clear();
        bench.prompts.reply(Prompts::Answer::Ok);
        EXPECT_EQ(remarkAfter([&] { EXPECT_TRUE(setSampler(sistema, idle)); }),
                  u"Con un Muestreador que No Espera");
    }
    const auto delayTurns = [&](const QString &cycles) {
        return [&sistema, cycles] {
            EXPECT_TRUE(setSampler(sistema, {Sampler::BusDelay, cycles}));
        };
    };
    for (const QString &cycles : {u"1300"_s, u"2400"_s, u"2458"_s})
        EXPECT_EQ(remarkAfter(delayTurns(cycles)), u"") << cycles;
    for (const QString &cycles : {u"1"_s, u"1000"_s, u"5000"_s}) {
        bench.prompts.reply(Prompts::Answer::Ok);
        EXPECT_EQ(remarkAfter(delayTurns(cycles)), u"Con el Muestreador RETARDO BUS=>"_s + cycles);
    }
    for (const QString &name : {u"1 MSEG."_s, u"5 MS"_s, u"2 HORAS"_s, u"1 DÍA"_s, u"MINUTOS"_s,
                                u"SEG."_s, u"UNA HORA"_s}) {
        bench.prompts.reply(Prompts::Answer::Ok);
        EXPECT_EQ(remarkAfter([&] { sistema.set(cell::firstClock, name); }),
                  name + u" Dura Ahora 0.01 Segundos"_s);
    }
}

/// As after its name was deleted to be typed for another one.
TEST_F(Build, TellsWhichTimersCountWithAClockWithoutAName) {
    saveAs(u"motor.Zvd"_s);
    delay(2);
    programa.Main(Programa61::OperandValue + 2, 2, u"4,CLOCK_"_s);
    workbench.open.sistema.set(inRows(cell::secondClockPeriod, 2), u"10"_s);
    bench.prompts.reply(Prompts::Answer::Ok);
    EXPECT_EQ(build(), "");
    EXPECT_THAT(bench.prompts.asked.last().toStdString(),
                StartsWith("Hay Temporizadores que Cuentan con el Reloj 4, que No Tiene Nombre"));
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

TEST_F(Build, TellsWhichDelayOfAStateWaitsOnlyOnce) {
    constexpr int selector = 32, change = 34, delay = 68, writeByte = 80;
    Sistema61 &sistema = workbench.open.sistema;
    sistema.Interfaz(1, row::ramVariables, u"ESPERA"_s);
    appendSequence(sistema, u"CICLO"_s);
    appendState(sistema, 0, u"LLENADO"_s);
    place(selector, segment::normalTasks, {u"[CICLO]"_s});
    const int row = place(delay, segment::firstState(0), {u"[BITTMPB]"_s});
    programa.Main(Programa61::OperandValue + 3, row, u"ESPERA"_s);
    programa.Main(Programa61::OperandValue + 4, row, u"[BITTMPA]"_s);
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

} // namespace
