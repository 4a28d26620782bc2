#include "target/programmer/burn_script.h"
#include "target/programmer/burn_texts.h"
#include "target/programmer/bytes.h"
#include "target/programmer/monitor_burner.h"
#include "target/programmer/sample_target.h"

namespace {

struct InMonitorMode : SampleTarget {
    explicit InMonitorMode(int crystal = 9'830'400, Road road = Road::Monitor)
        : SampleTarget(road) {
        target.wireForMonitor(crystal);
    }
    BurnResult burn(const Image &image) { return burnInMonitorMode(link, script, image); }

    BurnScript script = parseBurnScript(
        workbench.libraries.Recuperalibreria(Library::Chip, BurnScript::title.toString()));
};

const Image smallestProgram = imageOf({{0x8000, "\x20\xFE"}, {0xFFFE, bytesOf({0x80, 0})}});

} // namespace

TEST(MonitorBurner, BurnsABlankChipAtEveryClock) {
    for (const int crystal : {32768, 4'915'200, 31'948'800}) {
        InMonitorMode t(crystal);
        const Image image = t.target.build();
        EXPECT_EQ(t.burn(image).text, burnText::burned) << crystal;
        EXPECT_TRUE(t.target.holds(image));
        EXPECT_EQ(t.chip.byte(0xFF7E), 0xF7) << "the bootloader is protected";
        EXPECT_EQ(t.target.console.filter(u"SE REPITE"_s), QStringList());
        EXPECT_EQ(blinks(t.chip), 2) << crystal;
    }
}

TEST(MonitorBurner, ReplacesALockedProgram) {
    for (const Road road : {Road::Monitor, Road::OldBoard}) {
        InMonitorMode t(9'830'400, road);
        t.target.set(cell::irqVoltageOff, u"1"_s);
        if (t.target.board)
            t.target.board->echoes = true;
        t.target.installBootloader();
        t.chip.write(0x9000, {1});
        EXPECT_EQ(t.burn(t.target.build()).text, burnText::burned);
        EXPECT_EQ(t.chip.byte(0x9000), 0xFF);
        EXPECT_EQ(blinks(t.chip), 2);
    }
}

TEST(MonitorBurner, SurvivesACutAtEveryFlashWrite) {
    InMonitorMode t;
    t.chip.reportFaultsTo([](gp32::Fault, const QString &) {}); // a spoiled vector leads anywhere
    constexpr int writes = 1 + 4;                               // the erase, and the bytes
    for (int write = 1; write <= writes; ++write) {
        t.chip.flash().cutSupplyAt(write);
        const BurnResult cut = t.burn(smallestProgram);
        EXPECT_FALSE(cut.succeeded) << write;
        EXPECT_TRUE(cut.text.endsWith(burnText::leftEmpty)) << cut.text;
    }
    EXPECT_EQ(t.burn(smallestProgram).text, burnText::burned);
}

TEST(MonitorBurner, RefusesBeforeItErases) {
    InMonitorMode t;
    EXPECT_EQ(t.burn(imageOf({{0xFE10, "a"}, {0xFFFE, "ab"}})).text, burnText::outsideChip(0xFE10));
    EXPECT_EQ(t.burn(imageOf({{0x8000, "a"}})).text, burnText::noResetVector);
    for (const QString &crystal : {u"0"_s, u"3579545"_s, u"40000000"_s}) {
        t.target.set(cell::monitorFrequency, crystal);
        EXPECT_EQ(t.burn(smallestProgram).text, burnText::badCrystal);
    }
    t.target.set(cell::monitorFrequency, u"16000000"_s); // not the chip's
    EXPECT_EQ(t.burn(smallestProgram).text, burnText::monitorSilent);
    t.target.set(cell::burnBootloaderOnly, u"1"_s);
    EXPECT_EQ(t.burn(smallestProgram).text, burnText::noBootloader);
    EXPECT_EQ(t.chip.flash().operations(), 0);
}

TEST(MonitorBurner, ExplainsWhatTheUsualCrystalNeeds) {
    InMonitorMode t(32768);
    t.target.installBootloader(); // no longer blank
    const QString text = testMonitorMode(t.link, t.script).text;
    EXPECT_TRUE(text.startsWith(burnText::monitorSilent) && text.contains(u"EN BLANCO")) << text;
}

TEST(MonitorBurner, TestsWithTheUsersHandOnTheSupply) {
    InMonitorMode t;
    t.target.set(cell::powerOffTime, u"0"_s);
    t.target.set(cell::monitorToPorts, u"1"_s);
    t.target.set(cell::monitorTestBit, u"B2"_s);
    for (int question = 0; question < 4; ++question)
        t.bench.prompts.reply(Prompts::Answer::Ok);
    int flashes = 0;
    t.target.meanwhile = [&, lit = false]() mutable {
        flashes += t.chip.pin("B2").level() && !lit;
        lit = t.chip.pin("B2").level();
    };
    EXPECT_EQ(testMonitorMode(t.link, t.script).text, burnText::monitorAnswers);
    EXPECT_EQ(t.bench.prompts.asked.first(2),
              (QStringList{u"Apague la Tarjeta y Pulse Aceptar"_s,
                           u"Encienda la Tarjeta y Pulse Aceptar"_s}));
    EXPECT_EQ(flashes, 5);
    EXPECT_EQ(t.chip.flash().operations(), 0);
}

TEST(MonitorBurner, CanBurnTheBootloaderAlone) {
    InMonitorMode t;
    t.target.set(cell::burnBootloaderOnly, u"1"_s);
    const Image image = t.target.build();
    EXPECT_EQ(t.burn(image).text, burnText::bootloaderBurned);
    EXPECT_EQ(t.chip.bytes(0x8000, 0x7E00), image.from(0xFB80).bytes(0x8000, 0xFDFF));
    EXPECT_TRUE(t.link.Progr.isEmpty());
}
