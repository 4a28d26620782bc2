#include "target/programmer/burn_texts.h"
#include "target/programmer/bytes.h"
#include "target/programmer/monitor_burner.h"
#include "target/programmer/programmer_search.h"
#include "target/programmer/sample_target.h"
#include "workbench/burn_commands.h"

namespace {

struct InMonitorMode : SampleTarget {
    explicit InMonitorMode(int crystal = 9'830'400, Road road = Road::Monitor)
        : SampleTarget(road) {
        target.wireForMonitor(crystal);
    }
    BurnResult burn(const Image &image) { return burnInMonitorMode(link, script(), image); }

    bool holdsOnly(const Image &image) {
        return chip.bytes(0x8000, 0x7E00) == image.bytes(0x8000, 0xFDFF)
               && chip.bytes(0xFFDC, 0x24) == image.bytes(0xFFDC, 0xFFFF);
    }
    /// For a chip that may be led astray by what a faulty line makes of a command.
    void tolerateFaults() {
        chip.reportFaultsTo([](gp32::Fault, const QString &) {});
    }
    /// Of a sound burn, both ways together. The search is over by then.
    int bytesOnTheLine(const Image &image) {
        searchProgrammer(link);
        const int before = target.faults->count();
        EXPECT_EQ(burn(image).text, burnText::burned);
        return target.faults->count() - before;
    }
};

class EachCable : public testing::TestWithParam<Road> {};

const Image smallestProgram = imageOf({{0x8000, "\x20\xFE"}, {0xFFFE, bytesOf({0x80, 0})}});

} // namespace

INSTANTIATE_TEST_SUITE_P(MonitorBurner, EachCable, testing::Values(Road::Monitor, Road::OldBoard));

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
    for (const auto &[road, crystal] : {std::pair{Road::Monitor, 9'830'400},
                                        {Road::OldBoard, 4'915'200},
                                        {Road::OldBoard, 31'948'800}}) {
        InMonitorMode t(crystal, road);
        t.target.set(cell::irqVoltageOff, u"1"_s);
        if (t.target.board)
            t.target.board->echoes = true;
        t.target.installBootloader();
        t.chip.write(0x9000, {1});
        EXPECT_EQ(t.burn(t.target.build()).text, burnText::burned);
        EXPECT_EQ(t.chip.byte(0x9000), 0xFF);
        EXPECT_EQ(t.target.console.filter(u"SE REPITE"_s), QStringList()) << crystal;
        EXPECT_EQ(blinks(t.chip), 2);
    }
}

TEST(MonitorBurner, SurvivesACutAtEveryFlashWrite) {
    InMonitorMode t;
    t.tolerateFaults();                            // a spoiled vector leads anywhere
    constexpr int writes = 1 + 4, program = 1 + 2; // the erase, and the bytes; without the vector
    for (int write = 1; write <= writes; ++write) {
        t.chip.flash().cutSupplyAt(write);
        t.target.meanwhile = [&, last = t.chip.flash().operations() + write] {
            if (t.chip.flash().operations() >= last)
                t.chip.powerOff(); // whatever the adapter switches
        };
        const BurnResult cut = t.burn(smallestProgram);
        EXPECT_FALSE(cut.succeeded) << write;
        EXPECT_TRUE(
            cut.text.endsWith(write > program ? burnText::mayBeComplete : burnText::leftEmpty))
            << cut.text;
    }
    t.target.meanwhile = {};
    EXPECT_EQ(t.burn(smallestProgram).text, burnText::burned);
}

TEST_P(EachCable, GetsOverAnyByteThatIsLostOrFlipped) {
    InMonitorMode t(9'830'400, GetParam());
    t.tolerateFaults();
    const int bytes = t.bytesOnTheLine(smallestProgram);
    for (int byte = 1; byte <= bytes; byte += 23) {
        byte % 2 ? t.target.faults->lose(byte) : t.target.faults->flip(byte);
        t.chip.write(0x9000, {1});
        EXPECT_EQ(t.burn(smallestProgram).text, burnText::burned) << byte;
        EXPECT_TRUE(t.holdsOnly(smallestProgram)) << byte;
    }
    EXPECT_THAT(t.target.console, testing::Contains(u"SE REPITE DESDE EL COMIENZO"_s));
}

TEST_P(EachCable, TellsTheTruthWhereverTheLineFails) {
    InMonitorMode t(9'830'400, GetParam());
    t.tolerateFaults();
    const int bytes = t.bytesOnTheLine(smallestProgram);
    const std::function<void()> faults[] = {[&] { t.target.faults->silenceAfter(0); },
                                            [&] { t.target.faults->cutRepliesShort(); },
                                            [&] { t.target.cable->pullOut(); }};
    // Entering, loading the eraser, entering again, loading the receiver, the loader, and frames.
    for (const int byte : {8, bytes / 10, bytes / 4, bytes / 2, bytes * 3 / 4, bytes - 40}) {
        for (const auto &fault : faults) {
            double failedAt = 0;
            t.target.meanwhile = [&, at = t.target.faults->count() + byte] {
                if (failedAt == 0 && t.target.faults->count() >= at) {
                    failedAt = t.seconds();
                    fault();
                }
            };
            const BurnResult result = t.burn(smallestProgram);
            SCOPED_TRACE(testing::Message()
                         << byte << " " << &fault - faults << " " << result.text.toStdString());
            EXPECT_FALSE(result.succeeded);
            EXPECT_LT(t.seconds() - failedAt, 9);
            EXPECT_TRUE(result.text.endsWith(burnText::mayBeComplete)
                        || result.text.endsWith(burnText::leftEmpty)
                               != t.holdsOnly(smallestProgram));
            const bool portGone = &fault == &faults[2];
            EXPECT_TRUE(portGone ? result.text.startsWith(burnText::programmerSilent)
                                 : result.text.startsWith(burnText::chipSilent)
                                       || result.text.startsWith(burnText::monitorSilent));

            t.target.meanwhile = {};
            t.target.mendCable();
            t.chip.run(3s); // the user's hand is slower than a bridge ends
            EXPECT_EQ(t.burn(smallestProgram).text, burnText::burned);
        }
    }
}

TEST_P(EachCable, IsNotSpoiledByABusyComputer) {
    InMonitorMode t(9'830'400, GetParam());
    const Image image = t.target.build();
    t.target.stallOften();
    EXPECT_EQ(t.burn(image).text, burnText::burned);
    EXPECT_EQ(t.target.console.filter(u"SE REPITE"_s), QStringList());
}

TEST_P(EachCable, GoesOnWhenTheUserThinksBetterOfStopping) {
    InMonitorMode t(9'830'400, GetParam());
    t.chip.allow(gp32::Fault::Watchdog); // which the smallest program does not serve
    t.bench.prompts.reply(Prompts::Answer::No);
    t.target.meanwhile = [&, asked = false]() mutable {
        if (t.chip.byte(0x8000) != 0xFF && !std::exchange(asked, true)) {
            t.link.stopRequested = true;
            t.chip.run(5s); // as long as the question takes
        }
    };
    EXPECT_EQ(t.burn(smallestProgram).text, burnText::burned);
    EXPECT_TRUE(t.holdsOnly(smallestProgram));
    const QStringList bridgeEnded{u"SE REPITE DESDE EL COMIENZO"_s};
    EXPECT_EQ(t.target.console.filter(u"SE REPITE"_s),
              t.target.board ? bridgeEnded : QStringList());
}

TEST(MonitorBurner, CanBeStoppedWhileTheSupplyFalls) {
    InMonitorMode t;
    t.target.set(cell::powerOffTime, u"600000"_s);
    t.target.meanwhile = [&] { t.link.stopRequested = t.seconds() > 2; };
    EXPECT_THAT(t.burn(smallestProgram).text.toStdString(),
                testing::StartsWith(burnText::cancelled.toStdString()));
    EXPECT_LT(t.seconds(), 10);
}

TEST(MonitorBurner, CanBeStoppedWhileItRepeatsWhatFailedAtItsEnd) {
    InMonitorMode t;
    t.tolerateFaults(); // the program may start
    const int bytes = t.bytesOnTheLine(smallestProgram);
    t.target.faults->silenceAfter(bytes - 60); // with the vectors
    t.target.meanwhile = [&] {
        t.link.stopRequested = !t.target.console.filter(u"SE REPITE"_s).isEmpty();
    };
    EXPECT_EQ(t.burn(smallestProgram).text,
              burnText::followedBy(burnText::cancelled, burnText::mayBeComplete));
}

TEST(MonitorBurner, WaitsLongerOnceTheUserSaysThatTheAdapterIsSlow) {
    InMonitorMode t;
    t.target.faults->silenceAfter(0);
    const auto patience = [&] {
        const double start = t.seconds();
        EXPECT_EQ(testMonitorMode(t.link, t.script()).text, burnText::monitorSilent);
        return t.seconds() - start;
    };
    searchProgrammer(t.link);
    t.target.set(cell::dedicatedPort, u"1"_s);
    t.target.set(cell::usbDelay, u"500"_s);
    const double usual = patience();
    t.target.set(cell::forcedDelay, u"1"_s);
    EXPECT_NEAR(patience() - usual, 2 * 0.5, 0.01) << "in each of two tries";
}

TEST(MonitorBurner, FindsAByteThatShouldBeBlank) {
    InMonitorMode t;
    for (const int address : {0x8080, 0xFDFF}) {
        t.target.meanwhile = [&] {
            if (t.chip.byte(0x8000) != 0xFF)
                t.chip.write(address, {0xFE});
        };
        const int first = address == 0x8080 ? 0x8080 : 0xF880;
        EXPECT_EQ(
            t.burn(smallestProgram).text,
            burnText::followedBy(burnText::memoryDiffers(first, std::min(first + 0x7FF, 0xFDFF)),
                                 burnText::leftEmpty));
    }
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
    const QString text = testMonitorMode(t.link, t.script()).text;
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
    t.target.meanwhile = [&, lit = false, obeyed = qsizetype()]() mutable {
        if (std::exchange(obeyed, t.bench.prompts.asked.size()) != t.bench.prompts.asked.size()) {
            t.chip.powerOff();
            t.chip.powerOn();
        }
        flashes += t.chip.pin("B2").level() && !lit;
        lit = t.chip.pin("B2").level();
    };
    EXPECT_EQ(testMonitorMode(t.link, t.script()).text, burnText::monitorAnswers);
    EXPECT_EQ(t.bench.prompts.asked.first(2),
              (QStringList{u"Apague la Tarjeta y Pulse Aceptar"_s,
                           u"Encienda la Tarjeta y Pulse Aceptar"_s}));
    EXPECT_EQ(flashes, 5);
    EXPECT_EQ(t.chip.flash().operations(), 0);
}

TEST(MonitorBurner, KnowsWhatTheChipRunsBehindATestToo) {
    InMonitorMode t;
    t.link.running = smallestProgram;
    testMonitor(t.workbench);
    EXPECT_EQ(t.workbench.servicios.Mensaje(), burnText::monitorAnswers);
    EXPECT_FALSE(t.link.running.isEmpty());
}

TEST(MonitorBurner, CanBurnTheBootloaderAlone) {
    InMonitorMode t;
    t.target.set(cell::burnBootloaderOnly, u"1"_s);
    const Image image = t.target.build();
    EXPECT_EQ(t.burn(image).text, burnText::bootloaderBurned);
    EXPECT_EQ(t.chip.bytes(0x8000, 0x7E00), image.from(0xFB80).bytes(0x8000, 0xFDFF));
    EXPECT_TRUE(t.link.Progr.isEmpty());
}
