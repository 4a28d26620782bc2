#include "chip/parts/button.h"
#include "model/configuration/symbol_areas.h"
#include "model/program/name_uses.h"
#include "model/program/placement.h"
#include "model/program/segments.h"
#include "support/blocks.h"
#include "target/trace/scripted_peer.h"
#include "target/trace/trace_link.h"
#include "target/trace/traced_light.h"
#include "target/trace/traced_operands.h"
#include "workbench/burn_commands.h"
#include "workbench/watch_commands.h"

#include <set>

namespace {

using testing::ElementsAre;

const QString sequence = u"[SEMAFORO]"_s;

class TraceOnRoad : public testing::TestWithParam<Road> {};

TEST_P(TraceOnRoad, ShowsWhatTheChipDoesOnEverySheet) {
    TracedLight t(GetParam());
    gp32::Button pedestrian(t.target.chip.pin("D0"));
    t.burn();
    t.showSheet(segment::normalTasks);
    Emular(t.workbench);
    ASSERT_TRUE(isTracing(t.workbench)) << t.workbench.servicios.Mensaje();
    t.traceFor(500ms);
    EXPECT_EQ(t.valueBeside(sequence), u".06CARROS");
    EXPECT_EQ(t.valueBeside(u"PEDIDO"_s), u"F");

    pedestrian.pressFor(200ms);
    t.traceFor(600ms);
    EXPECT_EQ(t.valueBeside(u"PEDIDO"_s), u"V");

    t.showSheet(segment::firstState(0));
    const int counter = addressInListing(t.workbench, u"DAT00_"_s);
    t.traceFor(2s);
    EXPECT_NEAR(t.valueBeside(u"TIEMPO"_s).toInt(), quint8(t.target.chip.bytes(counter, 1)[0]), 1);
    EXPECT_NE(t.valueBeside(u"TIEMPO"_s).toInt(), 0);
    t.traceFor(8s);
    EXPECT_EQ(t.valueBeside(sequence), u".10PRECAUCION");

    EXPECT_FALSE(burnProgram(t.workbench, BurnPages::Changed));
    EXPECT_EQ(t.workbench.servicios.Mensaje(), u"PRIMERO DEBE DETENER EL TRAZADO");
    Emular(t.workbench);
    EXPECT_EQ(t.workbench.sheetTrace->values, SheetTrace::Sides());
    EXPECT_TRUE(burnProgram(t.workbench, BurnPages::Changed));
}

INSTANTIATE_TEST_SUITE_P(Roads, TraceOnRoad,
                         testing::Values(Road::Direct, Road::OldBoard, Road::NewBoard),
                         testing::PrintToStringParamName());

TEST(SheetTracer, ShowsAChangingWordWholeAlsoAfterScrolling) {
    TracedLight t(Road::Direct);
    ProgramDocument &open = t.workbench.open;
    for (const QString &word : {u"2: SUMA"_s, u"2: VAIVEN"_s, u"1: PASO"_s})
        ASSERT_TRUE(Buscareemplazo(open.sistema, SymbolArea::Variables, {word}));
    t.target.set(cell::lastTraced, u"VAIVEN"_s);
    const int row = addBlock(open.programa, segment::normalTasks,
                             {.instruction = u"SBWWWNNN_"_s,
                              .position = u"8311808"_s,
                              .types = {u"0WE"_s, u"1WE"_s, u"2WS"_s},
                              .placements = {u"02"_s, u"06"_s, u"A2"_s},
                              .values = {u"SUMA"_s, u"VAIVEN"_s, u"VAIVEN"_s}});
    open.programa.Main(Programa61::PropertyClass, row, u"hP___"_s);
    constexpr int copyByte = 82;
    open.programa.Tarea = segment::normalTasks;
    const int copy =
        Pega(open.programa, open.sistema, t.workbench.componentes, copyByte, row + 1, level::first)
            .row;
    open.programa.Main(Programa61::OperandValue, copy, u"[ESTADO_SEMAFORO]"_s);
    open.programa.Main(Programa61::OperandValue + 1, copy, u"PASO"_s);
    t.bench.prompts.reply(Prompts::Answer::Ok); // only this test writes SUMA, as the build tells
    t.burn();
    const auto label = [&](const QString &name) {
        return addressInListing(t.workbench, Aliastoreal(t.workbench.prepared.aliases, name).text);
    };
    // From now on it goes from 00FF to 0100 and back, turn by turn.
    t.target.chip.write(label(u"SUMA"_s), {0x01, 0xFF});
    t.target.chip.write(label(u"VAIVEN"_s), {0x00, 0xFF});
    t.showSheet(segment::normalTasks);
    Emular(t.workbench);

    for (const int scrolled : {0, 2}) {
        t.showSheet(segment::normalTasks, scrolled);
        std::set<QString> seen;
        for (int look = 0; look < 30; ++look) {
            t.traceFor(110ms);
            seen.insert(t.valueBeside(u"VAIVEN"_s));
        }
        EXPECT_EQ(seen, (std::set{u"255"_s, u"256"_s})) << scrolled;
        EXPECT_EQ(t.valueBeside(u"SUMA"_s), u"511");
        EXPECT_EQ(t.valueBeside(u"[ESTADO_SEMAFORO]"_s), u".06CARROS");
    }
}

TEST(SheetTracer, NamesTheStatesOfEveryForm) {
    for (const QString &form : {u"R"_s, u"S"_s, u"C"_s}) {
        TracedLight t(Road::Direct);
        t.target.set(cell::stateForms, form + u",I,I,I,I,I,I,I,"_s);
        if (form != u"R") // the others do not tell when a state begins
            Reemplazaetiqueta(t.workbench.open.programa, u"[INICIO_SEMAFORO]"_s, u"[VERDADERO]"_s);
        t.burn();
        t.showSheet(segment::normalTasks);
        Emular(t.workbench);
        const Listing listing = readListing(*Recuperacadena(t.bench.folder.filePath(u"X.Lst"_s)));
        const int third = listing.addresses[u"EST068_"_s] - listing.addresses[u"ROMES0_"_s];
        const int state = listing.addresses[u"ESTD0_"_s];
        t.traceFor(100ms);
        EXPECT_EQ(t.valueBeside(sequence), u".06CARROS") << form;
        if (form == u"C")
            t.target.chip.write(state, {third});
        else
            t.target.chip.write(state, {form == u"R" ? 0x40 : 0, third});
        t.traceFor(100ms);
        EXPECT_EQ(t.valueBeside(sequence), u".08PEATONES") << form;
    }
}

TEST(SheetTracer, ABoardIsToldThePaceOfTheGroupThatTraces) {
    TracedLight t(Road::OldBoard, row::normalGroup);
    t.target.set({group::frequency, row::fastGroup}, u"2000"_s);
    t.target.set({group::frequency, row::normalGroup}, u"500"_s);
    t.bench.prompts.reply(Prompts::Answer::Ok); // its clocks are five times as fast now
    t.burn();
    t.showSheet(segment::normalTasks);
    Emular(t.workbench);
    t.traceFor(1s);
    EXPECT_EQ(t.valueBeside(sequence), u".06CARROS") << t.workbench.servicios.Mensaje();
}

TEST(SheetTracer, FindsAnAdapterThatCameBackUnderAnotherName) {
    TracedLight t(Road::Direct);
    t.burn();
    t.showSheet(segment::normalTasks);
    Emular(t.workbench);
    t.target.cable->pullOut();
    t.traceFor(100ms);
    ASSERT_FALSE(isTracing(t.workbench));
    t.target.cable->plugIn();
    t.workbench.ports.setDevices(u"1=/nowhere,2=%1"_s.arg(t.target.cable->device()));
    t.target.set(cell::portList, u"1,2"_s);
    t.bench.prompts.reply(Prompts::Answer::Ok);
    Emular(t.workbench);
    EXPECT_TRUE(t.bench.prompts.asked.last().startsWith(u"Puerto Serial No Disponible"));
    Emular(t.workbench);
    EXPECT_TRUE(isTracing(t.workbench)) << t.workbench.servicios.Mensaje();
}

/// Its values would be taken for those of the program that is seen.
TEST(SheetTracer, TellsThatTheChipRunsAnotherProgram) {
    TracedLight t(Road::Direct);
    t.target.installBootloader();
    Workbench &workbench = t.workbench;
    const auto traces = [&] {
        t.showSheet(segment::normalTasks);
        Emular(workbench);
        const bool isTraced = isTracing(workbench);
        Emular(workbench);
        return isTraced;
    };
    const auto opensPlotter = [&] {
        const bool opened = Activatrazadores(workbench, PortOwner::Plotter);
        workbench.servicios.releasePort(PortOwner::Plotter);
        return opened;
    };
    ASSERT_TRUE(burnProgram(workbench, BurnPages::All));
    t.target.chip.run(300ms);
    EXPECT_TRUE(traces());
    t.target.set({0, row::constants + 1}, u"11"_s);
    t.bench.prompts.reply(Prompts::Answer::Ok).reply(Prompts::Answer::Ok);
    EXPECT_TRUE(traces());
    EXPECT_TRUE(opensPlotter());
    EXPECT_TRUE(t.bench.prompts.asked.last().contains(u"Tiene Otro Programa"));
    ASSERT_TRUE(burnProgram(workbench, BurnPages::Changed));
    t.target.chip.run(300ms);
    EXPECT_TRUE(traces());
    EXPECT_TRUE(opensPlotter());
    t.target.set({0, row::constants + 1}, u"NADA"_s); // cannot be built
    t.bench.prompts.reply(Prompts::Answer::Ok);
    EXPECT_TRUE(traces());
}

/// The traffic light's sheet before a new board that is only a script.
struct ScriptedTrace : testing::Test {
    ScriptedTrace() {
        t.workbench.port.close();
        t.workbench.board.found = true;
        t.showSheet(segment::normalTasks);
        peer.answer = [this](const QString &heard) {
            return heard == u"22 FF"         ? status
                   : heard.startsWith(u"83") ? (frames.size() > 1 ? frames.takeFirst() : frames[0])
                                             : done;
        };
    }
    void trace(Timer1::Time time) {
        if (!isTracing(t.workbench))
            Emular(t.workbench);
        peer.runFor(time, [this] { t.workbench.tracer->step(); });
    }
    void expectEnd(const QString &message) {
        EXPECT_EQ(t.workbench.servicios.Mensaje(), message);
        EXPECT_EQ(t.workbench.servicios.portOwner(), PortOwner::Nobody);
        EXPECT_FALSE(t.workbench.port.isOpen());
    }

    TracedLight t{Road::Direct};
    ScriptedPeer peer{t.workbench};
    const QByteArray good = bytesOf({0, 0x81, 1, 2, 3}), overrun = bytesOf({0x0C, 0x81, 1, 2, 3});
    QByteArray status = bytesOf({0x53, 0x11, 40}), done = bytesOf({0x51});
    QList<QByteArray> frames{good};
};

TEST_F(ScriptedTrace, StartsAsksAndEndsWhenTheProgramIsLeft) {
    trace(100ms);
    EXPECT_EQ(t.valueBeside(sequence), u".10PRECAUCION");
    emit t.workbench.servicios.aboutToLeave();
    EXPECT_THAT(peer.heard.first(3), ElementsAre(u"43 00 04", u"43 00 04", u"22 FF"));
    EXPECT_THAT(peer.heard.last(2), ElementsAre(u"83 00 29", u"43 00 00"));
    expectEnd(u"TRAZADO DETENIDO"_s);
}

TEST_F(ScriptedTrace, GivesUpAtTheNinthOverrunWithoutAFrame) {
    frames = QByteArrayList(8, overrun)
             << good << QByteArrayList(8, overrun) << QByteArray() << overrun << good;
    trace(1s);
    EXPECT_TRUE(isTracing(t.workbench));
    trace(2s);
    expectEnd(u"HAY POSIBLE DESBORDAMIENTO EN EL TIEMPO DE EJECUCION DE LA TAREA"_s);
}

TEST_F(ScriptedTrace, SilenceShortRepliesAndNoiseAreNoFrames) {
    for (const QByteArray &reply : {QByteArray(), good.chopped(1), good + "noise"}) {
        frames = {reply};
        peer.heard.clear();
        trace(16s);
        EXPECT_EQ(peer.heard.count(u"83 00 29"), 9);
        EXPECT_EQ(peer.heard.last(), u"43 00 00");
        expectEnd(u"NO HAY CONTACTO, REPROGRAME EL MICROCONTROLADOR"_s);
    }
}

TEST_F(ScriptedTrace, APulledCableEndsIt) {
    trace(100ms);
    peer.line.reset();
    trace(20ms);
    expectEnd(u"PUERTO SERIAL NO DISPONIBLE"_s);
}

TEST_F(ScriptedTrace, SaysWhyItDoesNotStart) {
    status = bytesOf({0x53, 0, 0});
    trace({});
    expectEnd(u"PROGRAMADOR  NO  AJUSTA  FRECUENCIA, REINTENTE LA OPERACION"_s);
    done.clear();
    trace({});
    expectEnd(u"PROGRAMADOR  NO  RESPONDE, REINTENTE LA OPERACION"_s);
    t.showSheet(segment::slowTasks);
    trace({});
    expectEnd(u"NO HAY VARIABLES DISPONIBLES PARA TRAZAR EN ESTA PAGINA"_s);
    for (int more = 3; more <= 6; ++more)
        t.target.set({more, row::ramVariables}, u"8: LARGA%1"_s.arg(more));
    t.target.set(cell::lastTraced, u"LARGA6"_s);
    trace({});
    expectEnd(u"DISMINUYA LA CANTIDAD DE VARIABLES A TRAZAR ( MAXIMO 32)"_s);
    t.target.set({group::tracing, row::fastGroup}, {});
    trace({});
    expectEnd(u"ES NECESARIO CONFIGURAR EL TRAZADO PARA ACCEDER A ESTA FUNCION"_s);
}

TEST(TraceLink, PeriodsAreThoseThatBoardsCanTake) {
    EXPECT_THAT((QList{linkPeriod(3906), linkPeriod(1953), linkPeriod(1000)}),
                ElementsAre(255, 511, 1000));
    EXPECT_THAT((QList{taskPeriod(50), taskPeriod(7000), taskPeriod(20000)}),
                ElementsAre(401, 7, 7));
}

TEST(TracedOperands, AreFoundByNameOrLabelAlsoBeyondSlot99) {
    Sistema61 sistema;
    sistema.set(cell::firstTraced, u"B"_s);
    sistema.set(cell::lastTraced, u"[S]"_s);
    Prepared prepared;
    prepared.trace.text = u"||9709=A//DAT00_||9809=B//DAT01_||0009=C//DAT02_||0112=[S]//ESTD3_"
                          u"||0209=D//DAT03_||"_s;
    prepared.Estados = u"   ||00,05,I204OTRO||00,05,I304ARRA||"_s;
    prepared.aliases.add(u"ALIAS"_s, u"DAT02_"_s);
    prepared.aliases.add(u"BIT"_s, u"2,DAT02_"_s);
    prepared.aliases.Modificanombres(u"DAT02_"_s);
    const std::pair<QString, QString> cases[] = {
        {u"A1FE"_s, {}},
        {u"B1FE"_s, u"18"_s},
        {u"B1WE"_s, u"4660"_s},
        {u"B1fE"_s, u"4660"_s},
        {u"ALIAS1FE"_s, u"4"_s},
        {u"BIT1BE"_s, u"V"_s},
        {u"[S]1ME"_s, u".04ARRA"_s},
        {u"D1FE"_s, {}},
        {u"[S]1WE"_s, {}},
        {u"1FE"_s, {}},
    };
    TracedOperands operands(sistema, prepared);
    const QByteArray frame = bytesOf({0x12, 0x34, 0x04, 0x85});
    for (const auto &[operand, shown] : cases) {
        operands.match({.inputs = {{operand, 7}}, .outputs = {}});
        EXPECT_EQ(operands.values(frame).inputs.value(0).text, shown) << operand;
    }
    operands.match({.inputs = {}, .outputs = {{u"[S]1MS"_s, 7}}});
    EXPECT_EQ(operands.values(frame).outputs.value(0).text, u"85");
}

} // namespace
