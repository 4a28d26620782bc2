#include "platform/settings.h"
#include "target/programmer/board_language.h"
#include "target/programmer/bootloader_burner.h"
#include "target/programmer/burn_texts.h"
#include "target/programmer/programmer_search.h"
#include "target/programmer/sample_target.h"
#include "target/programmer/target_supply.h"

TEST(ProgrammerSearch, TellsWhoAnswers) {
    const struct {
        Road road;
        bool echoes, knowsStatus;
        QString baud, label, type;
    } cases[] = {{Road::OldBoard, false, true, u"9600"_s, u"Externo"_s, u"1 Firmware Externo"_s},
                 {Road::OldBoard, true, false, u"9600"_s, u"Externo"_s, u"1 Firmware Externo"_s},
                 {Road::NewBoard, true, true, u"9600"_s, u"ZvdUlt_1"_s, u"2 Firmware Integrado"_s},
                 {Road::Direct, false, true, u"9600"_s, u"Serial"_s, u"3 Firmware Serial"_s},
                 {Road::Direct, false, true, u"38400"_s, u"Directo"_s, u"4 Firmware Directo"_s}};
    for (const auto &[road, echoes, knowsStatus, baud, label, type] : cases) {
        SampleTarget t(road);
        t.target.set(cell::bootloaderRate, baud);
        t.target.installBootloader();
        if (t.target.board) {
            t.target.board->echoes = echoes;
            t.target.board->knowsStatus = knowsStatus;
        }
        const PseudoTerminal stranger;
        t.workbench.ports.setDevices(u"2=/nowhere,3=%1"_s.arg(stranger.device()));
        t.target.set(cell::portList, u"2, 3,x,1"_s);
        t.target.set(cell::bootloaderRate, u"9600"_s);
        t.target.set(cell::firmwareType, u"0 Ningún Firmware"_s);

        EXPECT_TRUE(Cardstate(t.link, CardState::Run)) << label;
        EXPECT_EQ(t.workbench.port.number(), 1);
        EXPECT_FALSE(t.workbench.port.isOpen()) << "it is not dedicated";
        EXPECT_EQ(t.workbench.board.label, label);
        Newfirmware(t.link);
        EXPECT_EQ(t.workbench.open.sistema[cell::programFirmwareType], type);
    }
}

TEST(ProgrammerSearch, SendsStrangersNothingButTheProbe) {
    SampleTarget t(Road::OldBoard);
    PseudoTerminal stranger;
    t.workbench.ports.setDevices(u"1=%1,2=/nowhere"_s.arg(stranger.device()));
    t.target.set(cell::portList, u"1,2"_s);
    EXPECT_EQ(Quemarflash(t.link, {}, BurnPages::All).text, burnText::noProgrammer);
    EXPECT_EQ(listedBytes(stranger.received()), u"01 22 FF 43 00 00");
    EXPECT_EQ(t.workbench.servicios.Mensaje(),
              u"NO HAY PROGRAMADOR EN LOS PUERTOS 1 (%1),2"_s.arg(stranger.device()));
    EXPECT_FALSE(t.link.Portstate);

    t.target.set(cell::portNumber, u"1"_s);
    searchProgrammer(t.link);
    EXPECT_TRUE(t.link.Portstate && !t.link.Programador()) << "a chosen port is kept";

    stranger.received();
    t.target.set(cell::portNumber, u"NO_COM"_s);
    Iniciapuerto(t.link);
    EXPECT_FALSE(t.link.Portstate);
    EXPECT_EQ(stranger.received(), QByteArray());
}

TEST(ProgrammerSearch, RestoresTheOptionsWhenThePortListIsEmpty) {
    SampleTarget t(Road::NewBoard);
    t.target.set(cell::portList, {});
    t.target.set(cell::linkTime, u"999"_s);
    searchProgrammer(t.link);
    EXPECT_TRUE(t.link.Programador());
    EXPECT_EQ(setting(t.bench.settings, u"Zelvatronic Tiempo_Enlace_"_s), u"200");
}

TEST(ProgrammerSearch, NoticesAnotherBoardOnThePort) {
    SampleTarget t(Road::OldBoard);
    t.target.board->echoes = true;
    t.target.installBootloader();
    ASSERT_TRUE(Cardstate(t.link, CardState::Run));
    t.target.connect(Road::NewBoard);
    EXPECT_EQ(Quemarflash(t.link, t.target.build(), BurnPages::All).text, burnText::burned);
}

TEST(TargetSupply, SwitchesAndRestartsTheProgram) {
    for (const Road road : bootloaderRoads) {
        SampleTarget t(road);
        t.target.installBootloader();
        ASSERT_TRUE(Quemarflash(t.link, t.target.build(), BurnPages::All).succeeded);
        t.chip.run(300ms);
        const int resets = t.chip.resets();
        Iniciapuerto(t.link);
        EXPECT_EQ(t.chip.resets(), resets) << "start-up leaves a running program alone";

        EXPECT_TRUE(Cardstate(t.link, CardState::Off));
        t.chip.run(11s);
        EXPECT_EQ(blinks(t.chip), 0);
        EXPECT_TRUE(Cardstate(t.link, CardState::On));
        EXPECT_EQ(blinks(t.chip), 2);
        const int before = t.chip.resets();
        EXPECT_TRUE(Cardstate(t.link, CardState::Reset));
        EXPECT_EQ(t.chip.resets(), before + 1);
        EXPECT_EQ(blinks(t.chip), 2);

        t.target.faults->silenceAfter(0);
        EXPECT_FALSE(Cardstate(t.link, CardState::Run));
        EXPECT_FALSE(t.link.Programador());
    }
}

TEST(ProgrammerLink, BringsTraceFramesOnEveryRoad) {
    for (const Road road : bootloaderRoads) {
        SampleTarget t(road);
        t.target.set({0, row::ramVariables}, u"2: UNA"_s);
        t.target.set({1, row::ramVariables}, u"1: OTRA"_s);
        t.target.set({group::tracing, row::fastGroup}, u"1"_s);
        t.target.set(cell::firstTraced, u"UNA"_s);
        t.target.set(cell::lastTraced, u"OTRA"_s);
        t.target.set(cell::tracePin, road == Road::Direct ? QString() : u"D3"_s);
        t.target.installBootloader();
        ASSERT_TRUE(Quemarflash(t.link, t.target.build(), BurnPages::All).succeeded);
        t.chip.run(300ms);
        t.chip.write(addressInListing(t.workbench, u"DAT00_"_s), {0x00, 0xFF, 0xA6});

        ASSERT_TRUE(t.link.Controlpuerto(true) && t.link.accepts(boardCommand::traceOn));
        ASSERT_TRUE(Ajustafrecuencia(t.link, 1000));
        const auto frame = [&] {
            const bool old = road == Road::OldBoard;
            return listedBytes(t.link
                                   .Comando(old ? bytesOf({0x50, 0xFE}) : bytesOf({0x80, 0, 41}),
                                            old ? 3 : 4, 1600ms)
                                   .value_or(QByteArray()));
        };
        EXPECT_EQ(frame(), road == Road::OldBoard ? u"00 FF A6"_s : u"00 00 FF A6"_s);
        if (t.target.board) {
            t.target.board->overruns = 1;
            EXPECT_EQ(frame(), road == Road::OldBoard ? u"FF FF FF"_s : u"04 00 FF A6"_s);
        }
        EXPECT_TRUE(frame().endsWith(u"00 FF A6"));
        EXPECT_TRUE(Quemarflash(t.link, t.target.build(), BurnPages::All).succeeded)
            << "although the trace was not ended";
    }
}
