#include "build/resources/own_clock.h"
#include "libraries/services/service_program.h"
#include "model/configuration/symbol_areas.h"
#include "model/program/undo_ring.h"
#include "project/import_bench.h"

namespace {

TEST_F(Imports, FindTheClocksThatBlocksCountBy) {
    ProgramDocument document = other();
    document.sistema.set(inRows(cell::firstClock, 3), u"1 MIN."_s);
    document.sistema.Interfaz(0, row::constants, u"DEMORA"_s);
    document.sistema.Interfaz(0, row::constants + 1, u"2....[1 MIN.] / 4"_s);
    addBlock(document.programa, segment::routines, {.values = {u"4,CLOCK_"_s}});
    ASSERT_TRUE(Guardaprincipal(path, document, bench.workbench.build));
    std::optional<Import> import = Activaimportacion(path, bench.prompts);
    ASSERT_TRUE(import);
    open.sistema.set(inRows(cell::firstClock, 3), u"10 SEG."_s);
    open.sistema.set(inRows(cell::firstClock, 5), u"1 MIN."_s);
    choose(*import, u"130R_SUMAR"_s, ImportMode::Completa);
    choose(*import, u"1F4F-CONSTANTES_A"_s, ImportMode::Complementa);
    EXPECT_TRUE(importAndTell(*import, open, bench.workbench.undo, bench.prompts));
    const int last = open.programa.Mapa(Programa61::LastRow, segment::routines);
    EXPECT_EQ(open.programa.Main(Programa61::OperandValue, last), u"6,CLOCK_");
    EXPECT_EQ(open.sistema.Interfaz(0, row::constants + 1), u"2....[1 MIN.] / 6");
}

using Clocks = QList<std::pair<QString, QString>>; ///< names and divisors, from the second one on

void setClocks(Sistema61 &sistema, const Clocks &clocks) {
    for (int at = 0; at < clocks.size(); ++at) {
        sistema.set(inRows(cell::firstClock, at + 1), clocks[at].first);
        sistema.set(inRows(cell::secondClockPeriod, at), clocks[at].second);
    }
}

TestBlock delay(const QString &time, const QString &count, const QString &output) {
    return {u"NDBKTFBN_"_s,
            {u"BE [VERDADERO]"_s, u"KE "_s + time, u"KT 3,CLOCK_"_s, u"FE "_s + count,
             u"BS "_s + output},
            8,
            u"_B___"_s};
}

/// Those of another program may stand in another order, be called otherwise, be too few or bear the
/// names of others. Its groups may have another pace.
TEST(ImportedClocks, LetTheBlocksCountAsLongAsBefore) {
    const struct {
        Clocks clocks;
        bool isUndone = false;
        int page = row::system, turns = 12;
    } cases[] = {{{{u"1 SEG."_s, u"6"_s}, {u"1 MIN."_s, u"60"_s}}},
                 {{{u"LENTO"_s, u"6"_s}, {u"MUY_LENTO"_s, u"60"_s}}, true},
                 {{{u"1/2 SEG."_s, u"3"_s}, {}}},
                 {{{u"1 SEG."_s, u"2"_s}, {u"LENTO"_s, u"3"_s}}},
                 {{{u"1 SEG."_s, u"2"_s}, {}}},
                 {{{u"PASO"_s, u"2"_s}, {u"1 SEG."_s, u"9"_s}}, false, row::fastGroup, 6}};
    for (const auto &[clocks, isUndone, page, turns] : cases) {
        SCOPED_TRACE(clocks.first().first.toStdString() + clocks.last().first.toStdString());
        ChipProgram program;
        const QString outputs = program.variable(u"SALIDAS"_s), first = program.variable(u"UNA"_s),
                      second = program.variable(u"OTRA"_s);
        program.set({{{0, row::flags}, outputs},
                     {{1, row::flags}, u"LUZ"_s},
                     {{2, row::flags}, u"BOMBA"_s},
                     {{0, row::constants}, u"ESPERA"_s},
                     {{0, row::constants + 1}, u"2....[1 SEG.] / 3"_s}});
        program.add(segment::normalTasks,
                    {delay(u"2"_s, first, u"LUZ"_s), delay(u"(ESPERA)"_s, second, u"BOMBA"_s)});
        Import import{.other = program.bench.workbench.open,
                      .rows = {{.kind = ImportRow::Kind::Configuration,
                                .first = page,
                                .count = page == row::system ? 2 : 3,
                                .mode = ImportMode::Reemplaza}}};
        setClocks(program.sistema, {{u"1/10 SEG."_s, u"2"_s}, {u"1 SEG."_s, u"3"_s}});
        setClocks(import.other.sistema, clocks);
        if (page == row::fastGroup)
            import.other.sistema.set({group::frequency, row::normalGroup}, u"50"_s);
        UndoRing undo;
        undo.push(ProgramSnapshot(program.programa, {}));
        EXPECT_TRUE(
            importAndTell(import, program.bench.workbench.open, undo, program.bench.prompts));
        if (isUndone)
            Deshacer(program.programa, undo);

        Simulator simulator = program.run();
        const auto litAfter = [&](int more) {
            simulator.runTo(u"CICLON_"_s, 1'000'000, more);
            return simulator.byte(simulator.address(u"DAT00_"_s));
        };
        EXPECT_EQ(litAfter(turns * 3 / 4), 0);
        EXPECT_EQ(litAfter(turns / 2), 3);
    }
}

/// It finds room only on the next page of constants.
TEST(ImportedClocks, FollowAConstantToAnotherPage) {
    ChipProgram program;
    Sistema61 &sistema = program.sistema;
    Import import{.other = program.bench.workbench.open,
                  .rows = {{.kind = ImportRow::Kind::Configuration,
                            .first = row::constants,
                            .count = 4,
                            .mode = ImportMode::Complementa}}};
    setClocks(import.other.sistema, {{u"1/10 SEG."_s, u"2"_s}, {u"1 SEG."_s, u"3"_s}});
    ASSERT_TRUE(Buscareemplazo(import.other.sistema, SymbolArea::Constants,
                               {u"ESPERA"_s, u"2....[1 SEG.] / 3"_s}));
    setClocks(sistema, {{u"1 SEG."_s, u"6"_s}, {u"1 MIN."_s, u"60"_s}});
    for (const int own : {1, 2 * listLength}) {
        while (symbolsOf(sistema, SymbolArea::Constants).size() < own)
            ASSERT_TRUE(Buscareemplazo(sistema, SymbolArea::Constants, {u"MIA"_s, u"8"_s}));
        importAndTell(import, program.bench.workbench.open, program.bench.workbench.undo,
                      program.bench.prompts);
        const auto entry = findSymbol(sistema, SymbolArea::Constants, u"ESPERA"_s);
        ASSERT_EQ(entry, own);
        EXPECT_EQ(symbolAt(sistema, SymbolArea::Constants, *entry).companion, u"2....[1 SEG.] / 2");
        setSymbol(sistema, SymbolArea::Constants, *entry, {u"MIA"_s, u"8"_s});
    }
}

/// LARGO is a clock of both, and takes twice as long in the other one.
TEST(ImportedClocks, LetAConstantLastAsLongWhateverStoodInItsPlace) {
    ChipProgram program;
    ProgramDocument &open = program.bench.workbench.open;
    const auto add = [](Sistema61 &sistema, const QString &name, const QString &value) {
        ASSERT_TRUE(Buscareemplazo(sistema, SymbolArea::Constants, {name, value}));
    };
    const auto valueOf = [&](const QString &name) {
        const auto entry = findSymbol(open.sistema, SymbolArea::Constants, name);
        return entry ? symbolAt(open.sistema, SymbolArea::Constants, *entry).companion : QString();
    };
    setClocks(open.sistema, {{u"CORTO"_s, u"2"_s}, {u"LARGO"_s, u"10"_s}});
    add(open.sistema, u"ESPERA"_s, u"2....[LARGO] / 3"_s);
    Import import{.other = open,
                  .rows = {{.kind = ImportRow::Kind::Configuration,
                            .first = row::constants,
                            .count = 4,
                            .mode = ImportMode::Reemplaza}}};
    setClocks(import.other.sistema, {{u"CORTO"_s, u"2"_s}, {u"LARGO"_s, u"20"_s}});
    importAndTell(import, open, program.bench.workbench.undo, program.bench.prompts);
    const QString longer = valueOf(u"ESPERA"_s);
    EXPECT_TRUE(longer.endsWith(u"SEG] / 4")) << longer.toStdString();
    EXPECT_DOUBLE_EQ(CountedClock::in(longer, open.sistema).seconds,
                     secondsOfClock(import.other.sistema, 3));

    import.rows.first().mode = ImportMode::Complementa; // and is told nothing: it is as long
    importAndTell(import, open, program.bench.workbench.undo, program.bench.prompts);
    EXPECT_EQ(valueOf(u"ESPERA"_s), longer);
    EXPECT_TRUE(program.bench.prompts.asked.isEmpty());
}

/// Each divides the one before it.
TEST(ImportedClocks, ComeOnlyWhereTheyAreAsLong) {
    const std::pair<Clocks, QString> cases[] = {
        {{{u"1/10 SEG."_s, u"10"_s}, {u"1 SEG."_s, u"10"_s}, {u"1 MIN."_s, u"60"_s}}, u"1 MIN."_s},
        {{{u"1 SEG."_s, u"100"_s}, {u"1 MIN."_s, u"60"_s}, {u"1 HORA"_s, u"60"_s}}, {}}};
    for (const auto &[clocks, fourth] : cases) {
        ChipProgram program;
        ProgramDocument &open = program.bench.workbench.open;
        Import import{.other = open,
                      .rows = {{.kind = ImportRow::Kind::Configuration,
                                .first = row::system,
                                .count = 2,
                                .mode = ImportMode::Complementa}}};
        setClocks(import.other.sistema, clocks);
        EXPECT_TRUE(
            importAndTell(import, open, program.bench.workbench.undo, program.bench.prompts));
        EXPECT_EQ(open.sistema[inRows(cell::firstClock, 3)], fourth);
        EXPECT_EQ(open.sistema[inRows(cell::secondClockPeriod, 2)].isEmpty(), fourth.isEmpty());
    }
}

/// Blocks that read the bit of a clock have its name.
TEST(ImportedClocks, TellWhichOnesTakeAnotherTime) {
    for (const ImportRow &row : {ImportRow{.kind = ImportRow::Kind::Configuration,
                                .first = row::system,
                                .count = 2,
                                .mode = ImportMode::Reemplaza},
                                 ImportRow{.kind = ImportRow::Kind::Configuration,
                                 .first = row::constants,
                                 .count = 4,
                                 .mode = ImportMode::Complementa},
                                 ImportRow{.kind = ImportRow::Kind::Routine,
                                 .name = u"MIDE"_s,
                                 .first = segment::routines,
                                 .mode = ImportMode::Completa}}) {
        ChipProgram program;
        ProgramDocument &open = program.bench.workbench.open;
        setClocks(open.sistema, {{u"LENTO"_s, u"5"_s}});
        open.sistema.Interfaz(0, row::constants, u"LENTO"_s);
        open.sistema.Interfaz(0, row::constants + 1, u"2....[LENTO] / 2"_s);
        Import import{.other = open, .rows = {row}};
        setClocks(import.other.sistema, {{u"LENTO"_s, u"20"_s}});
        const QStringList read{u"[LENTO]"_s, u"[CONTADOR_LENTO]"_s};
        addBlock(import.other.programa, segment::routines, {.values = read});
        addBlock(open.programa, segment::normalTasks, {.values = read});
        program.bench.prompts.reply(Prompts::Answer::Ok);
        importAndTell(import, open, program.bench.workbench.undo, program.bench.prompts);
        ASSERT_EQ(program.bench.prompts.asked.size(), 1) << row.first;
        EXPECT_TRUE(program.bench.prompts.asked.last().contains(u"\nLENTO"));
        EXPECT_EQ(program.bench.prompts.asked.last().contains(u"CONTADOR_LENTO"),
                  row.first != row::constants);
    }
}

/// A motor would run at full speed with the counts of half of it.
TEST(ImportedTimers, BringTheChannelsWhoseCountsMeanTheSame) {
    const auto paced = [](const QString &frequency, const QString &divider) {
        return timerAt(2, frequency, divider);
    };
    const Settings pulses = channelAs(2, 1, Channel::Pwm), none{{timerCell(timer::use1, 2), {}}},
                   toggled = channelAs(2, 1, Channel::Toggle),
                   task = fastTaskOn(2, 2, u"08:0040:000125:004915"_s);
    const struct {
        Settings own, other, result;
        bool isTold;
    } cases[] = {{paced(u"100"_s, u"1"_s), paced(u"100"_s, {}) + pulses, pulses, false},
                 {paced(u"100"_s, u"64"_s), paced(u"100"_s, u"1"_s) + pulses, none, true},
                 {paced(u"1000"_s, u"1"_s) + pulses, paced(u"100"_s, u"1"_s) + pulses,
                  paced(u"1000"_s, u"1"_s), true},
                 {paced(u"1"_s, u"64"_s), paced(u"1"_s, u"4"_s) + toggled, none, true},
                 {paced(u"1"_s, u"64"_s), paced(u"1"_s, u"4"_s) + toggled + task, toggled, true},
                 {paced({}, u"64"_s), paced(u"100"_s, u"8"_s) + pulses,
                  paced(u"100"_s, u"8"_s) + pulses, false},
                 {paced(u"1"_s, u"1"_s) + toggled, paced(u"1"_s, u"1"_s) + pulses,
                  toggled + Settings{{timerCell(timer::togglesAtOverflow1, 2), {}}}, true}};
    for (const auto &[own, other, result, isTold] : cases) {
        ServiceProgram program;
        ProgramDocument &open = program.bench.workbench.open;
        Import import{.other = open,
                      .rows = {{.kind = ImportRow::Kind::Configuration,
                                .first = row::timers,
                                .count = 2,
                                .mode = ImportMode::Complementa},
                               {.kind = ImportRow::Kind::Routine,
                                .name = u"REGULA"_s,
                                .first = segment::routines,
                                .mode = ImportMode::Completa}}};
        program.set(own);
        for (const auto &[place, text] : other)
            import.other.sistema.set(place, text);
        addBlock(import.other.programa, segment::routines, {.values = {u"[TIM2_CANAL1H]"_s}});
        if (isTold)
            program.bench.prompts.reply(Prompts::Answer::Ok);
        importAndTell(import, open, program.bench.workbench.undo, program.bench.prompts);
        for (const auto &[place, text] : result)
            EXPECT_EQ(open.sistema[place], text) << place.cell;
        EXPECT_EQ(program.bench.prompts.asked.join(u'|').endsWith(u"\nTIM2_CANAL1H"), isTold);
    }
}

/// The lamp that this program dims would get another brightness.
TEST(ImportedTimers, TellWhoseCountsTheyHaveChanged) {
    ServiceProgram program(timerAt(2, u"100"_s) + channelAs(2, 0, Channel::Pwm));
    ProgramDocument &open = program.bench.workbench.open;
    Import import{.other = open,
                  .rows = {{.kind = ImportRow::Kind::Configuration,
                            .first = row::timers,
                            .count = 2,
                            .mode = ImportMode::Reemplaza}}};
    import.other.sistema.set(timerCell(timer::prescaler, 2), u"8"_s);
    addBlock(open.programa, segment::normalTasks, {.values = {u"[TIM2_CANAL0H]"_s}});
    program.bench.prompts.reply(Prompts::Answer::Ok);
    importAndTell(import, open, program.bench.workbench.undo, program.bench.prompts);
    EXPECT_TRUE(program.bench.prompts.asked.join(u'|').endsWith(u"\nTIM2_CANAL0H"));
}

} // namespace
