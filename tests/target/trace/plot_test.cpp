#include "target/trace/scripted_peer.h"
#include "target/trace/serial_grapher.h"
#include "target/trace/trace_plotter.h"
#include "target/trace/traced_light.h"
#include "workbench/watch_commands.h"

namespace {

using testing::ElementsAre;

QStringList labelsOf(const QList<PlotScale::GridLine> &lines) {
    QStringList labels;
    for (const PlotScale::GridLine &line : lines)
        labels += line.label;
    return labels;
}

TEST(FrameValues, HaveTheFormatOfTheirChannel) {
    QStringList values;
    for (const ChannelFormat &channel : channelFormats())
        values += valueText(bytesOf({0, 0xFE, 0xFF, 0x80}), 1, channel.format);
    EXPECT_EQ(values.join(u' '), u"254 65279 16711552 -2 -257 -65664 F V V V V V V V");
}

TEST(Recording, FillsMissedTicks) {
    Recording recording;
    for (const int value : {-1, -1, 10, -1, -1, 40, -1, -1, -1, 30, -1})
        recording.Registramuestra(value < 0 ? std::nullopt
                                            : std::optional(Recording::Sample{value}));
    QList<int> values;
    for (int i = 0; i < recording.filled(); ++i)
        values += recording[i][0];
    EXPECT_THAT(values, ElementsAre(0, 5, 10, 20, 30, 40, 38, 35, 33, 30));
}

TEST(PlotScale, LaysOutGridBitsAndScrolling) {
    PlotScale scale{
        .valueRange = 512, .valueStep = 40, .timeRange = 100, .timeStep = 5, .scanTime = .2};
    EXPECT_EQ(labelsOf(scale.valueLines()).join(u' '),
              u"-256 -216 -176 -136 -96 -56 -16 24 64 104 144 184 224");
    EXPECT_NEAR(scale.y(224), scale.valueLines().last().place, 3);
    EXPECT_EQ(labelsOf(scale.timeLines()).last(), u"95");
    EXPECT_EQ(scale.following(451), 1);
    EXPECT_EQ(scale.following(452), 126);
    scale.valueRange = 4000;
    scale.valueStep = 500;
    EXPECT_EQ(labelsOf(scale.valueLines()).last(), u"2000");
    scale.first = 100;
    EXPECT_EQ(labelsOf(scale.timeLines()).first(), u"20");

    scale = {.valueRange = 255, .valueStep = 1, .timeRange = 2, .timeStep = .5, .scanTime = .02};
    EXPECT_TRUE(scale.valueLines().isEmpty());
    EXPECT_THAT(labelsOf(scale.timeLines()), ElementsAre(u"0", u"0.5", u"1", u"1.5"));
    EXPECT_THAT((QList{scale.bitLevel(0, true), scale.bitLevel(3, true), scale.bitLevel(1, false)}),
                ElementsAre(112, -68, 7));
}

TEST(PlotScale, ACurveMeetsTheLineOfItsValueAndTimeHoweverItIsScrolled) {
    PlotScale scale{
        .valueRange = 10, .valueStep = 1, .timeRange = 4, .timeStep = 1, .scanTime = .2};
    for (; scale.first < 10; ++scale.first, scale.zero += 130) {
        ASSERT_GE(scale.valueLines().size(), 10);
        for (const auto &[place, label] : scale.valueLines())
            EXPECT_NEAR(place, scale.y(label.toInt()), 1);
        ASSERT_GE(scale.timeLines().size(), 3);
        for (const auto &[place, label] : scale.timeLines())
            EXPECT_NEAR(place, scale.x(PlotScale::firstSample + 5 * label.toInt()), 1);
    }
}

TEST(TracePlotter, PlotsAVariableBehindAStateAndSavesIt) {
    TracedLight t(Road::NewBoard);
    t.burn();
    ASSERT_TRUE(Activatrazadores(t.workbench, PortOwner::Plotter));
    TracePlotter plot(t.target.link, t.workbench.prepared.trace);
    const auto runFor = [&](Timer1::Time time) { t.runFor(time, [&] { plot.step(); }); };
    plot.restart();
    EXPECT_EQ(plot.message(), u"No hay Variables Seleccionadas para Trazar");
    t.bench.prompts.reply(Prompts::Answer::Ok);
    Salvatrazado(t.workbench, plot);
    EXPECT_EQ(t.bench.prompts.asked.last(), u"No Hay Datos Para Guardar");

    t.target.chip.write(addressInListing(t.workbench, u"DAT01_"_s), {0xFE});
    plot.chooseVariable(0, u"NADA"_s);
    EXPECT_FALSE(plot.isOn(0));
    for (const int channel : {1, 2})
        plot.chooseVariable(channel, u"APAGADAS"_s);
    plot.chooseFormat(2, 3);
    plot.settings.scanTime = u".5"_s;
    plot.restart();
    runFor(1100ms);
    plot.resume();
    runFor(600ms);

    const QString path = t.bench.folder.filePath(u"curva.Trz"_s);
    t.workbench.servicios.Dirzvd = t.bench.folder.path();
    t.bench.prompts.reply(path);
    Salvatrazado(t.workbench, plot);
    EXPECT_FALSE(plot.Adquiriendo());
    EXPECT_EQ(readFile(path), QByteArray("0\t254\t-2\t0\t\r\n").repeated(3) + "\r\n");
}

TEST(PlotWindow, ARefusedActivationLeavesThePortFree) {
    TestWorkbench bench;
    bench.workbench.ports.setDevice(1, u"/none"_s);
    bench.prompts.cancel().reply(u"17"_s).reply(Prompts::Answer::Ok).reply(Prompts::Answer::Ok);
    EXPECT_FALSE(Activatrazadores(bench.workbench, PortOwner::Terminal));
    EXPECT_FALSE(Activatrazadores(bench.workbench, PortOwner::Grapher));
    EXPECT_EQ(bench.prompts.asked.last(), u"No Hay Comunicación con el Módulo de HardWare");

    bench.workbench.board.found = true;
    bench.prompts.reply(Prompts::Answer::Ok);
    EXPECT_FALSE(Activatrazadores(bench.workbench, PortOwner::Plotter));
    EXPECT_EQ(bench.prompts.asked.last(), u"Debe Activar el Trazado y Asignar Variables a Trazar");
    EXPECT_EQ(bench.workbench.servicios.portOwner(), PortOwner::Nobody);
}

struct Grapher : testing::Test {
    void open(const QStringList &variables, const QList<int> &formats) {
        plot.emplace(*bench.workbench.programmer);
        for (int channel = 0; channel < variables.size(); ++channel) {
            plot->chooseVariable(channel, variables[channel]);
            plot->chooseFormat(channel, formats[channel]);
        }
    }
    void runFor(Timer1::Time time) {
        peer.runFor(time, [this] { plot->step(); });
    }

    TestWorkbench bench;
    ScriptedPeer peer{bench.workbench};
    std::optional<SerialGrapher> plot;
    const QString next = u"Trazar"_s;
};

TEST_F(Grapher, AsksForItsChannelsAndSendsCommandsBetweenFrames) {
    peer.answer = [](const QString &heard) {
        return heard == u"04" ? bytesOf({0x12, 0x34, 0x08, 0xFF}) : QByteArray();
    };
    open({next, next, next}, {1, 9, 0});
    plot->restart();
    runFor(50ms);
    EXPECT_EQ(peer.line->settings(), u"19200,n,8,2");
    EXPECT_THAT((QList{plot->value(0), plot->value(1), plot->value(2), plot->message()}),
                ElementsAre(u"4660", u"V", u"255", u"   12,34,08,FF"));

    const CommandField fields[] = {{u"10"_s}, {u" "_s}, {u"300"_s, true}, {u"-1"_s}};
    peer.heard.clear();
    plot->Enviacomponentes(commandFrame(CommandMark::Group, fields));
    runFor(115ms);
    EXPECT_THAT(peer.heard.first(3), ElementsAre(u"04", u"80 0A 01 2C FF", u"04"));

    plot->stop();
    runFor(5ms);
    plot->Enviacomponentes(keyFrame(u'\r'));
    plot->Enviacomponentes(keyFrame(u'A'));
    runFor(5ms);
    EXPECT_EQ(peer.heard.last(), u"41");
}

TEST_F(Grapher, FindsNamedValuesByTheirBytes) {
    Sistema61 &sistema = bench.workbench.open.sistema;
    sistema.set(cell::grapherVariables, u"eUNO,BDOS,,bSUELTA,"_s);
    open({u"DOS"_s}, {0});
    bench.prompts.reply(u" Temp, aire "_s);
    retitleVariable(bench.workbench, *plot, 2);
    stepVariableType(bench.workbench, *plot, 2);
    EXPECT_EQ(sistema[cell::grapherVariables], u"eUNO,BDOS,bTemp aire,bSUELTA,");
    EXPECT_TRUE(bench.workbench.open.programa.marks.Modificado);

    peer.answer = [](const QString &heard) {
        return bytesOf({0x80, 0, 7, 0xFF, 1}).first(heard.toInt());
    };
    plot->restart();
    runFor(20ms);
    EXPECT_EQ(peer.heard.last(), u"03");
    EXPECT_EQ(plot->value(0), u"7");
    plot->stop();
    runFor(5ms);
    plot->showVariables(true);
    plot->restart();
    runFor(20ms);
    EXPECT_EQ(peer.heard.last(), u"05");
    EXPECT_THAT((QList{plot->valueOfVariable(0), plot->valueOfVariable(2)}),
                ElementsAre(u"-32768", u"-1"));
}

TEST_F(Grapher, OutlastsSilenceButNotAPulledCableOrAFullRecording) {
    open({next}, {0});
    plot->isAsynchronous = true;
    plot->restart();
    runFor(9100ms);
    EXPECT_THAT(peer.heard, ElementsAre(u"01"));
    EXPECT_EQ(plot->message(), u"No Hay Contacto, Reprograma MCU");
    EXPECT_TRUE(plot->Adquiriendo());

    plot->settings.scanTime = u".002"_s;
    plot->resume();
    runFor(9s);
    EXPECT_FALSE(plot->Adquiriendo());
    EXPECT_EQ(plot->recording().Cantidadmuestras(), Recording::capacity);

    plot->restart();
    peer.line.reset();
    runFor(10ms);
    EXPECT_FALSE(plot->Adquiriendo());
    EXPECT_EQ(plot->message(), u"No Se Puede Abrir el Puerto Serial");
}

TEST_F(Grapher, AsksAnewWhenAChannelComesDuringARun) {
    peer.answer = [](const QString &heard) { return bytesOf({7, 8, 9}).first(heard.toInt()); };
    for (const bool isAsynchronous : {false, true}) {
        open({next, {}}, {0, 0});
        runFor(10ms);
        plot->isAsynchronous = isAsynchronous;
        plot->restart();
        runFor(20ms);
        plot->chooseVariable(1, next);
        plot->chooseFormat(1, 1);
        runFor(1200ms); // a chip that sends freely may have nothing to say for long
        EXPECT_EQ(peer.heard.last(), u"03");
        EXPECT_EQ(plot->value(1), u"2057");
    }
}

TEST_F(Grapher, FindsWhereTheFramesOfAFreeStreamBegin) {
    open({next, next, next}, {0, 0, 0});
    plot->isAsynchronous = true;
    plot->restart();
    const auto hear = [this](const QByteArray &bytes) {
        peer.line->send(bytes);
        while (bench.workbench.port.bytesWaiting() < bytes.size())
            QThread::usleep(100);
        runFor(5ms);
    };
    const QByteArray frame = bytesOf({1, 2, 3}), pause;
    const QList<QByteArray> heard = {
        frame.last(2),
        pause,
        frame,
        frame.first(1),
        frame.last(2),
        pause, // begun too late
        frame + frame + frame.first(1),
        frame.last(2),
        frame,
        pause, // read too late
        frame.first(2),
        pause,
        frame.last(1),
        pause, // in two pieces
        frame + bytesOf({4}),
        pause,
        frame,
        bytesOf({4, 5}),
        pause,
        frame, // longer than asked for
    };
    for (qsizetype i = 0; i < heard.size(); ++i) {
        hear(heard[i]);
        const QString shown = plot->value(0) + plot->value(1) + plot->value(2);
        EXPECT_EQ(shown, i < 2 ? u""_s : u"123"_s) << "after piece " << i;
    }

    plot->Enviacomponentes(keyFrame(u'A'));
    hear(frame);
    runFor(95ms); // it waits for an answer until the next frame has begun
    for (const QByteArray &piece : {frame.first(1), frame.last(2), frame})
        hear(piece);
    EXPECT_EQ(plot->value(0), u"1");

    open({next, {}, {}}, {0, 0, 0}); // fewer than the chip sends
    plot->isAsynchronous = true;
    plot->restart();
    for (const QByteArray &piece : {frame, pause, frame, pause})
        hear(piece);
    for (const QByteArray &piece :
         {frame.first(1), frame.last(2), frame + frame.first(2), frame.last(1), frame, pause}) {
        hear(piece);
        EXPECT_EQ(plot->value(0), u"1");
    }

    open({next, next, next}, {0, 0, 0}); // over an adapter that makes shorter pauses of its own
    plot->isAsynchronous = true;
    plot->restart();
    for (const auto &[piece, rest] : {std::pair(frame.sliced(1, 1), frame.last(1)),
                                      {frame.first(2), frame.last(1)},
                                      {frame.first(1), frame.last(2)}}) {
        hear(piece);
        hear(pause);
        hear(rest);
        EXPECT_EQ(plot->value(0), piece.startsWith(frame.first(1)) ? u"1"_s : u""_s);
        runFor(40ms);
    }

    for (int value = 10; value < 20; ++value) { // whose pauses vary
        hear(bytesOf({value, 2, 3}));
        EXPECT_EQ(plot->value(0), QString::number(value));
        runFor(value % 2 ? 1000ms : value % 4 ? 8ms : 50ms);
    }
}

TEST_F(Grapher, KeepsItsSettings) {
    open({{}, next}, {0, 4});
    plot->settings.zero = 100;
    plot->settings.fields[4] = {u"&H1234"_s, true};
    bench.prompts.reply(u"9600 "_s).reply(u"1199"_s);
    plot->askBaud();
    plot->askBaud();
    open({}, {});
    EXPECT_EQ(plot->settings.Baudiosgraficador, u"9600");
    EXPECT_EQ(plot->settings.zero, 63);
    EXPECT_EQ(plot->channelAt(1).format, 4);
    EXPECT_EQ(commandFrame(CommandMark::Single, plot->settings.fields), "\x81\x12\x34");
}

} // namespace
