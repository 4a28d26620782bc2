#include "chip/parts/probe.h"
#include "model/configuration/symbol_areas.h"
#include "model/program/segments.h"
#include "support/blocks.h"
#include "support/settings.h"
#include "target/programmer/board_language.h"
#include "target/programmer/bootloader_burner.h"
#include "target/programmer/burn_texts.h"
#include "target/programmer/sample_target.h"
#include "target/programmer/target_supply.h"

namespace {

/// The least that a bootloader starts: a loop, and the jump to it.
Image tinyProgram(char variant = 'a') {
    return imageOf({{0x8000, "\x20\xFE"},
                    {0x80BF, QByteArray(2, variant)},
                    {0xFA80, bytesOf({0xCC, 0x80, 0})}});
}

struct WithBootloader : SampleTarget {
    explicit WithBootloader(Road road, const Settings &settings = {}) : SampleTarget(road) {
        // Drawn by lot. With one in fifty, a page that is half erased looks like another's note.
        target.set(cell::securityCode, u"00000000000000001000"_s);
        for (const auto &[place, text] : settings)
            target.set(place, text);
        chip.setCrystal(number(workbench.open.sistema[cell::crystal]));
        target.installBootloader();
    }
    BurnResult burn(const Image &image, BurnPages pages = BurnPages::All) {
        return Quemarflash(link, image, pages);
    }
    /// A tiny program does not listen, so on the direct road the user has to help.
    void switchOffAndOn() {
        chip.powerOff();
        chip.run(10ms);
        chip.write(TestTarget::statePage, {0xFF});
        chip.powerOn();
        chip.run(200ms);
    }
};

/// What the supply leaves of a page when it goes while that is erased.
void halfErase(TestChip &chip, int page) {
    for (int address = page; address < page + 8; ++address)
        chip.write(address, {chip.byte(address) | 0x25 << address % 3});
}

class EachRoad : public testing::TestWithParam<Road> {};

} // namespace

INSTANTIATE_TEST_SUITE_P(BootloaderBurner, EachRoad, testing::ValuesIn(bootloaderRoads));

TEST_P(EachRoad, BurnsAndUpdatesOnlyWhatDiffers) {
    WithBootloader t(GetParam());
    EXPECT_EQ(t.burn(t.target.build()).text, burnText::burned);
    EXPECT_EQ(blinks(t.chip), 2);

    changeABlock(t.workbench);
    const Image changed = t.target.build();
    const int erases = t.chip.flash().erases();
    EXPECT_EQ(t.burn(changed, BurnPages::Changed).text, burnText::burned);
    EXPECT_EQ(t.chip.flash().erases() - erases, 3) << "one page, and the state page twice";
    EXPECT_TRUE(t.target.holds(changed));
    EXPECT_EQ(blinks(t.chip), 8);

    EXPECT_EQ(t.target.console.filter(u"SE REPITE"_s), QStringList());
    EXPECT_EQ(t.burn(changed, BurnPages::Changed).text, burnText::alreadyThere);
    EXPECT_EQ(t.chip.flash().erases() - erases, 3);
    EXPECT_EQ(blinks(t.chip), 8);
}

TEST(BootloaderBurner, BurnsAProgramThatWritesItsOwnFlash) {
    TestWorkbench bench;
    openSample(bench, u"06_Regulador_de_luz"_s);
    TestTarget target(bench.workbench, Road::Direct);
    TestChip &chip = target.chip;
    const auto press = [&chip](const char *button) {
        for (const gp32::Drive drive : {gp32::Drive::Low, gp32::Drive::Open}) {
            chip.pin(button).set(drive);
            chip.run(300ms);
        }
    };
    const auto brightness = [&chip] {
        chip.run(500ms);
        const gp32::Probe lamp(chip.pin("D6"));
        chip.run(20ms);
        return lamp.duty();
    };
    chip.pin("B0").setVolts(4);
    target.installBootloader();
    ASSERT_EQ(Quemarflash(target.link, target.build(), BurnPages::All).text, burnText::burned);
    EXPECT_NEAR(brightness(), 0.5, 0.001);
    press("D1");
    press("D0");
    chip.powerOff();
    chip.powerOn();
    EXPECT_NEAR(brightness(), 0.8, 0.001) << "the stored level, in a program that is still valid";

    target.set(cell::flashEraseCycles, u"3"_s);
    EXPECT_EQ(Quemarflash(target.link, target.build(), BurnPages::Changed).text, burnText::burned);
    EXPECT_NEAR(brightness(), 0.8, 0.001) << "an update leaves the data";
}

TEST_P(EachRoad, StopsWithTheTruthAboutTheChip) {
    WithBootloader t(GetParam());
    const Image image = t.target.build();
    ASSERT_TRUE(t.burn(image).succeeded);
    t.chip.run(300ms);

    t.target.meanwhile = [&] { t.link.stopRequested = true; };
    EXPECT_EQ(t.burn(image).text, burnText::followedBy(burnText::cancelled, burnText::untouched));
    EXPECT_EQ(blinks(t.chip), 2);

    t.target.meanwhile = [&] { t.link.stopRequested = t.chip.byte(TestTarget::statePage) == 0xFF; };
    t.bench.prompts.reply(Prompts::Answer::No).reply(Prompts::Answer::Yes);
    EXPECT_EQ(t.burn(image).text, burnText::followedBy(burnText::cancelled, burnText::leftEmpty));
    EXPECT_TRUE(t.link.Progr.isEmpty());
    t.chip.reset();
    EXPECT_EQ(blinks(t.chip), 0);

    t.target.meanwhile = {};
    EXPECT_TRUE(t.burn(image, BurnPages::Changed).succeeded);
    EXPECT_EQ(blinks(t.chip), 2);
}

TEST_P(EachRoad, SurvivesACutAtEveryFlashWrite) {
    // Of another key the last byte can be whole in spite of its cut.
    WithBootloader t(GetParam(), {{cell::securityCode, u"00000000000000000000"_s}});
    constexpr int program = 4 + 2 + 7;      // erases, bytes of a note and of the program
    constexpr int writes = program + 1 + 4; // the state page, until it may be whole
    for (int write = 1; write <= writes; ++write) {
        const Image image = tinyProgram(char(write));
        t.switchOffAndOn();
        t.chip.flash().cutSupplyAt(write);
        const double start = t.seconds();
        const BurnResult cut = t.burn(image);
        EXPECT_FALSE(cut.succeeded) << write;
        EXPECT_EQ(cut.text, burnText::followedBy(burnText::chipSilent, write > program
                                                                           ? burnText::mayBeComplete
                                                                           : burnText::leftEmpty));
        EXPECT_LT(t.seconds() - start, 6);

        // On the direct road a program that is complete by now is caught as the chip wakes.
        t.target.meanwhile = [&, on = t.chip.now() + 2s] {
            if (t.chip.now() >= on && t.chip.now() < on + 1ms)
                t.chip.powerOn();
        };
        if (t.chip.word(TestTarget::statePage) == 0x5AC3
            && t.chip.word(TestTarget::statePage + 2) != 0xFFFF
            && t.chip.word(TestTarget::statePage + 4) != projectKey(t.workbench.open.sistema))
            t.bench.prompts.reply(Prompts::Answer::Yes); // the cut has spoiled the key
        EXPECT_EQ(t.burn(image, BurnPages::Changed).text, burnText::burned) << write;
        EXPECT_TRUE(t.target.holds(image));
        t.target.meanwhile = {};
    }
}

TEST_P(EachRoad, GetsOverAnyByteThatIsLostOrFlipped) {
    WithBootloader t(GetParam());
    ASSERT_TRUE(Cardstate(t.link, CardState::Run));
    const int before = t.target.faults->count();
    ASSERT_TRUE(t.burn(tinyProgram()).succeeded);
    const int bytes = t.target.faults->count() - before;
    for (int byte = 1; byte <= bytes; byte += GetParam() == Road::Direct ? 3 : 7) {
        t.switchOffAndOn();
        byte % 2 ? t.target.faults->lose(byte) : t.target.faults->flip(byte);
        const Image image = tinyProgram(char(byte % 200));
        EXPECT_EQ(t.burn(image).text, burnText::burned) << byte;
        EXPECT_TRUE(t.target.holds(image)) << byte;
    }
    // Which page it meets depends on how long the computer takes to find the chip.
    EXPECT_THAT(t.target.console, testing::Contains(testing::Truly([](const QString &line) {
                    return line.startsWith(u"SE REPITE LA PAGINA $"_s);
                })));
}

TEST_P(EachRoad, SaysWhoFellSilent) {
    WithBootloader t(GetParam());
    const Image image = t.target.build();
    const QString silent =
        GetParam() == Road::Direct ? burnText::chipSilent : burnText::programmerSilent;
    const std::pair<std::function<void()>, QString> cases[] = {
        {[&] { t.target.faults->silenceAfter(0); }, silent},
        {[&] { t.target.faults->cutRepliesShort(); }, silent},
        {[&] { t.target.cable->pullOut(); }, burnText::programmerSilent}};
    for (const auto &[fault, text] : cases) {
        double failedAt = 0;
        t.target.meanwhile = [&, erases = t.chip.flash().erases(0x8000)] {
            if (failedAt == 0 && t.chip.flash().erases(0x8000) > erases) {
                failedAt = t.seconds();
                fault();
            }
        };
        EXPECT_EQ(t.burn(image).text, burnText::followedBy(text, burnText::leftEmpty));
        EXPECT_LT(t.seconds() - failedAt, 5);

        t.target.meanwhile = {};
        t.target.mendCable();
        EXPECT_EQ(t.burn(image, BurnPages::Changed).text, burnText::burned);
        EXPECT_EQ(blinks(t.chip), 2);
    }
}

TEST(BootloaderBurner, WorksAtEveryClock) {
    const struct {
        Road road;
        QString crystal, oscillator, baud;
    } cases[] = {{Road::OldBoard, u"4000000"_s, u"4000000"_s, u"9600"_s},
                 {Road::NewBoard, u"32768"_s, u"32014336"_s, u"9600"_s},
                 {Road::Direct, u"4915200"_s, u"4915200"_s, u"19200"_s},
                 {Road::Direct, u"32768"_s, u"29491200"_s, u"115200"_s}};
    for (const auto &[road, crystal, oscillator, baud] : cases) {
        WithBootloader t(road, {{cell::crystal, crystal},
                                {cell::oscillator, oscillator},
                                {cell::bootloaderRate, baud},
                                {cell::configRegister1, u"00000000"_s}}); // with the watchdog
        if (t.target.board)
            t.target.board->echoes = true;
        for (int time = 0; time < 2; ++time) {
            EXPECT_EQ(t.burn(t.target.build()).text, burnText::burned) << oscillator;
            EXPECT_EQ(blinks(t.chip), 2) << oscillator;
        }
    }
}

TEST(BootloaderBurner, AsksBeforeItReplacesAnotherProject) {
    WithBootloader t(Road::NewBoard);
    ASSERT_TRUE(t.burn(t.target.build()).succeeded);
    t.target.set(cell::securityCode, u"0123456789ABCDEF0123"_s);
    changeABlock(t.workbench);
    const Image other = t.target.build();
    t.bench.prompts.reply(Prompts::Answer::No).reply(Prompts::Answer::Yes);
    EXPECT_FALSE(t.burn(other).erased);
    EXPECT_EQ(blinks(t.chip), 2);
    EXPECT_EQ(t.burn(other, BurnPages::Changed).text, burnText::burned);
    EXPECT_EQ(blinks(t.chip), 8);
}

/// Who reads the question may see that he has connected the wrong one.
TEST(BootloaderBurner, AsksAnewAboutAChipThatIsConnectedDuringAQuestion) {
    struct Chip {
        QString key;
        bool stopped = false; ///< an update of it, which has left its data
    };
    const Chip own{u"$1111"_s}, other{u"$2222"_s}, third{u"$3333"_s}, cutOff{u"$2222"_s, true};
    const QString program = u"La Tarjeta Tiene el Programa de Otro Proyecto"_s,
                  data = u"La Tarjeta Tiene Datos de Otro Proyecto"_s,
                  stored = u"Los Datos de la Flash no son los Iniciales del Programa"_s,
                  stop = u"El Microcontrolador Quedará Sin Programa"_s;
    const struct {
        Chip first, second;
        QStringList asked;
    } cases[] = {{cutOff, own, {data, stored}},
                 {own, cutOff, {stored, data}},
                 {other, third, {program, program}},
                 {other, other, {program}},
                 {third, cutOff, {program, stop, data}}};
    const auto version = [](char first) {
        return imageOf({{0x8000, QByteArray(1, first)}, {0xFA80, "\x20\xFE"}});
    };
    for (const auto &[first, second, asked] : cases) {
        WithBootloader t(Road::NewBoard, {{cell::initialDataLength, u"128"_s}});
        const auto connect = [&t](const QByteArray &flash) {
            t.chip.flash().setContents(flash);
            t.chip.reset();
        };
        const auto flashOf = [&, blank = t.chip.flash().contents()](const Chip &chip) {
            connect(blank);
            t.target.set(cell::encryptedCode, chip.key);
            EXPECT_TRUE(t.burn(version(2)).succeeded);
            t.chip.write(0x8000, {77}); // what the program has stored
            if (chip.stopped) {
                t.target.meanwhile = [&] { t.link.stopRequested = t.chip.byte(0x8000) == 4; };
                t.bench.prompts.reply(Prompts::Answer::Yes);
                EXPECT_TRUE(t.burn(version(4), BurnPages::Changed).erased);
                t.target.meanwhile = {};
            }
            return t.chip.flash().contents();
        };
        QByteArray next = flashOf(second);
        connect(flashOf(first));

        t.target.set(cell::encryptedCode, own.key);
        t.link.Progr = {};
        t.bench.prompts.asked.clear();
        for (const QString &question : asked)
            t.bench.prompts.reply(question == stop ? Prompts::Answer::No : Prompts::Answer::Yes);
        const qsizetype swapAt = asked.contains(stop) ? 2 : 1;
        t.target.meanwhile = [&] {
            const qsizetype questions = t.bench.prompts.asked.size();
            t.link.stopRequested = questions < swapAt && t.chip.byte(TestTarget::statePage) == 0xFF
                                   && asked.contains(stop);
            if (questions == swapAt && !next.isEmpty())
                connect(std::exchange(next, {}));
        };
        EXPECT_EQ(t.burn(version(1), BurnPages::Changed).text, burnText::burned);
        QStringList questions;
        for (const QString &question : t.bench.prompts.asked)
            questions += question.split(u'.').first();
        EXPECT_EQ(questions, asked);
    }
}

TEST(BootloaderBurner, RefusesAnImageThatIsNotForTheChip) {
    WithBootloader t(Road::Direct);
    const std::pair<Image, QString> cases[] = {
        {imageOf({{0x7FFF, "a"}, {0xFA80, "a"}}), burnText::outsideChip(0x7FFF)},
        {imageOf({{0xFA80, "a"}, {0xFB10, "a"}}), burnText::outsideChip(0xFB10)},
        {imageOf({{0x8000, "a"}, {0xFFFE, "ab"}}), burnText::noJumpTable}};
    for (const auto &[image, text] : cases)
        EXPECT_EQ(t.burn(image).text, text);
    EXPECT_EQ(t.chip.flash().operations(), 0);
}

TEST(BootloaderBurner, TrustsNothingButTheChip) {
    WithBootloader t(Road::Direct);
    const Image image = t.target.build();
    ASSERT_TRUE(t.burn(image).succeeded);
    t.chip.run(300ms);
    t.chip.write(0xFAFF, {0}); // behind the burner's back
    EXPECT_EQ(t.burn(image, BurnPages::Changed).text, burnText::burned);
    EXPECT_TRUE(t.target.holds(image));

    t.chip.run(300ms);
    t.target.meanwhile = [&] { // a cell that does not keep its charge
        if (t.chip.byte(0xFA80) != 0xFF)
            t.chip.write(0xFAFF, {0});
    };
    EXPECT_EQ(t.burn(image).text,
              burnText::followedBy(burnText::memoryDiffers(0xFA80, 0xFAFF), burnText::leftEmpty));

    t.target.meanwhile = {};
    t.target.set(cell::configRegister1, u"00001001"_s);
    EXPECT_EQ(t.burn(t.target.build()).text,
              burnText::followedBy(burnText::burned, burnText::otherBootloader));
}

TEST(BootloaderBurner, LeavesStoredDataAlone) {
    WithBootloader t(Road::NewBoard, {{cell::initialDataLength, u"128"_s}});
    const auto program = [](char data, char code) {
        return imageOf({{0x8000, QByteArray(1, data)}, {0xFA80, QByteArray("\x20\xFE") + code}});
    };
    const struct {
        char data, code;
        BurnPages pages;
        bool programOnly, kept;
    } steps[] = {{1, 1, BurnPages::All, false, false},     {1, 2, BurnPages::Changed, false, true},
                 {2, 2, BurnPages::Changed, false, false}, {3, 3, BurnPages::All, true, true},
                 {3, 4, BurnPages::Changed, true, true},   {3, 4, BurnPages::Changed, false, false},
                 {3, 5, BurnPages::Changed, true, true},   {3, 6, BurnPages::Changed, false, true}};
    for (const auto &[data, code, pages, programOnly, kept] : steps) {
        t.chip.write(0x8000, {77}); // what the program has stored
        t.target.set(cell::burnProgramOnly, programOnly ? u"1"_s : u"0"_s);
        EXPECT_TRUE(t.burn(program(data, code), pages).succeeded);
        EXPECT_EQ(t.chip.byte(0x8000), kept ? 77 : data);
        EXPECT_EQ(t.chip.byte(0xFA82), code);
    }
}

TEST(BootloaderBurner, GivesAnArrayOfSeveralPagesItsNewDataWhole) {
    for (const int changed : {0x8080, 0x8100}) {
        WithBootloader t(Road::NewBoard, {{cell::initialDataLength, u"512"_s}});
        Sistema61 &sistema = t.workbench.open.sistema;
        for (int entry = 0; entry < 3; ++entry)
            setSymbol(sistema, SymbolArea::Flash, entry,
                      {u"ABC"_s.sliced(entry, 1), entry == 1 ? u"150:"_s : u"1:"_s});
        const auto version = [](int twos) {
            Image image = imageOf({{0x8400, "code"}, {0xFA80, "\x20\xFE"}});
            for (const int page : {0x8000, 0x8080, 0x8100, 0x8180})
                image.put(page, page == twos ? '\2' : '\1');
            return image;
        };
        ASSERT_TRUE(t.burn(version(0)).succeeded);
        for (const int page : {0x8000, 0x8080, 0x8100, 0x8180})
            t.chip.write(page, {77}); // what the program has stored
        EXPECT_EQ(t.burn(version(changed), BurnPages::Changed).text, burnText::burned);
        EXPECT_EQ(t.chip.byte(0x8000), 77);
        EXPECT_EQ(t.chip.byte(0x8080), changed == 0x8080 ? 2 : 1);
        EXPECT_EQ(t.chip.byte(0x8100), changed == 0x8100 ? 2 : 1);
        EXPECT_EQ(t.chip.byte(0x8180), 77);
    }
}

/// What a device has stored since may have cost somebody a day.
TEST(BootloaderBurner, AsksBeforeItReplacesDataOfAnotherRun) {
    WithBootloader t(Road::NewBoard, {{cell::initialDataLength, u"128"_s}});
    const auto program = [](char code) {
        return imageOf({{0x8000, "\1"}, {0xFA80, QByteArray("\x20\xFE") + code}});
    };
    ASSERT_TRUE(t.burn(program(1)).succeeded);
    const struct {
        char code;
        bool anotherRun;
        std::optional<Prompts::Answer> answer;
        QString text;
        bool kept;
    } steps[] = {{1, true, {}, burnText::alreadyThere, true},
                 {2, true, Prompts::Answer::No, burnText::burned, true},
                 {3, false, {}, burnText::burned, true},
                 {3, true, {}, burnText::alreadyThere, true},
                 {4, true, Prompts::Answer::Yes, burnText::burned, false}};
    for (const auto &[code, anotherRun, answer, text, kept] : steps) {
        t.chip.write(0x8000, {77}); // what the program has stored
        if (anotherRun)
            t.link.Progr = {};
        if (answer)
            t.bench.prompts.reply(*answer);
        EXPECT_EQ(t.burn(program(code), BurnPages::Changed).text, text) << int(code);
        EXPECT_EQ(t.chip.byte(0x8000), kept ? 77 : 1) << int(code);
        EXPECT_EQ(t.chip.byte(0xFA82), code);
    }

    t.chip.write(0x8000, {77});
    t.target.meanwhile = [&] {
        if (t.chip.byte(TestTarget::statePage) == 0xFF)
            t.target.cable->pullOut();
    };
    EXPECT_TRUE(t.burn(program(5), BurnPages::Changed).erased);
    t.target.meanwhile = {};
    t.target.mendCable();
    t.bench.prompts.reply(Prompts::Answer::No);
    EXPECT_EQ(t.burn(program(5), BurnPages::Changed).text, burnText::burned);
    EXPECT_EQ(t.chip.byte(0x8000), 77);
}

TEST(BootloaderBurner, UpdatesBehindABurnOfTheProgramOnlyAsIfItHadNotBeen) {
    const auto program = [](int code) {
        return imageOf({{0x8000, "\1"}, {0xFA80, QByteArray("\x20\xFE") + char(code)}});
    };
    for (const BurnPages pages : {BurnPages::All, BurnPages::Changed})
        for (const bool anotherRun : {false, true}) {
            WithBootloader t(Road::NewBoard, {{cell::initialDataLength, u"128"_s}});
            ASSERT_TRUE(t.burn(program(1)).succeeded);
            t.chip.write(0x8000, {77}); // what the program has stored
            if (anotherRun)
                t.link.Progr = {};
            t.target.set(cell::burnProgramOnly, u"1"_s);
            EXPECT_TRUE(t.burn(program(2), pages).succeeded);

            t.target.set(cell::burnProgramOnly, u"0"_s);
            if (anotherRun)
                t.bench.prompts.reply(Prompts::Answer::No);
            for (const int code : {3, 4}) {
                EXPECT_EQ(t.burn(program(code), BurnPages::Changed).text, burnText::burned);
                EXPECT_EQ(t.chip.byte(0x8000), 77) << anotherRun;
            }
        }
}

/// One of them where the last program had code, one where nothing stood.
TEST(BootloaderBurner, GivesNewArraysTheirDataBesideThoseThatStay) {
    WithBootloader t(Road::NewBoard, {{cell::initialDataLength, u"128"_s}});
    const QByteArray jump = "\x20\xFE";
    ASSERT_TRUE(t.burn(imageOf({{0x8000, "\1"}, {0x8080, "code"}, {0xFA80, jump}})).succeeded);
    t.chip.write(0x8000, {77}); // what the program has stored
    t.link.Progr = {};
    t.target.set(cell::initialDataLength, u"384"_s);
    t.bench.prompts.reply(Prompts::Answer::No);
    const Image image =
        imageOf({{0x8000, "\1"}, {0x8080, "\2"}, {0x8100, "\3"}, {0x8180, "code"}, {0xFA80, jump}});
    EXPECT_EQ(t.burn(image, BurnPages::Changed).text, burnText::burned);
    EXPECT_EQ(t.chip.byte(0x8000), 77);
    EXPECT_EQ(t.chip.byte(0x8080), 2);
    EXPECT_EQ(t.chip.byte(0x8100), 3);
}

/// Behind a burn that lost its supply as it began nobody knows which blank arrays are new. One that
/// never gets its data does more harm than one that gets them again.
TEST(BootloaderBurner, GivesBlankArraysTheirDataWhereTheLastNoteIsLost) {
    WithBootloader t(Road::NewBoard, {{cell::initialDataLength, u"256"_s}});
    const QByteArray jump = "\x20\xFE";
    ASSERT_TRUE(t.burn(imageOf({{0x8000, "\1"}, {0xFA80, jump}})).succeeded);
    t.chip.write(0x8000, {77}); // what the program has stored
    halfErase(t.chip, TestTarget::statePage);
    t.link.Progr = {};
    t.bench.prompts.reply(Prompts::Answer::No);
    const Image image = imageOf({{0x8000, "\1"}, {0x8080, "\2"}, {0xFA80, jump}});
    EXPECT_EQ(t.burn(image, BurnPages::Changed).text, burnText::burned);
    EXPECT_EQ(t.chip.byte(0x8000), 77);
    EXPECT_EQ(t.chip.byte(0x8080), 2);
}

/// Both are blank. Only the erased one is as the machine wants it.
TEST(BootloaderBurner, TellsAnErasedArrayFromOneThatNeverGotItsData) {
    const auto program = [](int code) {
        return imageOf(
            {{0x8000, "\1"}, {0x8080, "\2"}, {0xFA80, QByteArray("\x20\xFE") + char(code)}});
    };
    for (const bool erased : {true, false}) {
        WithBootloader t(Road::NewBoard, {{cell::initialDataLength, u"256"_s},
                                          {cell::burnProgramOnly, erased ? u"0"_s : u"1"_s}});
        ASSERT_TRUE(t.burn(program(1)).succeeded);
        if (erased)
            t.chip.write(0x8080, {0xFF});
        else
            t.chip.write(0x8000, {77});

        t.link.Progr = {};
        t.target.set(cell::burnProgramOnly, u"0"_s);
        t.bench.prompts.reply(Prompts::Answer::No);
        EXPECT_EQ(t.burn(program(2), BurnPages::Changed).text, burnText::burned);
        EXPECT_EQ(t.chip.byte(0x8000), erased ? 1 : 77);
        EXPECT_EQ(t.chip.byte(0x8080), erased ? 0xFF : 2);
    }
}

/// Room that was reserved ahead still holds the code of an earlier version. So does a chip that was
/// cut off while it got the first version with the new array.
TEST(BootloaderBurner, TakesNoOldCodeForStoredData) {
    const auto version = [](const char *newArray) {
        return imageOf(
            {{0x8000, "\1"}, {0x8080, newArray}, {0x8180, "code"}, {0xFA80, "\x20\xFE"}});
    };
    const struct {
        bool cut, programOnly;
    } cases[] = {{false, false}, {true, false}, {false, true}};
    for (const auto &[cut, programOnly] : cases) {
        WithBootloader t(Road::NewBoard, {{cell::initialDataLength, u"128"_s}});
        ASSERT_TRUE(t.burn(version("code")).succeeded);
        t.chip.write(0x8000, {77}); // what the program has stored
        t.target.set(cell::initialDataLength, u"384"_s);
        if (cut)
            t.target.meanwhile = [&] {
                if (t.chip.byte(TestTarget::statePage) == 0xFF)
                    t.target.cable->pullOut();
            };
        EXPECT_NE(t.burn(version(cut ? "\2" : ""), BurnPages::Changed).succeeded, cut);
        t.target.meanwhile = {};
        t.target.mendCable();

        t.link.Progr = {};
        t.target.set(cell::burnProgramOnly, programOnly ? u"1"_s : u"0"_s);
        if (!programOnly)
            t.bench.prompts.reply(Prompts::Answer::No);
        EXPECT_TRUE(t.burn(version("\2"), BurnPages::Changed).succeeded);
        EXPECT_EQ(t.chip.byte(0x8000), 77) << cut << programOnly;
        EXPECT_EQ(t.chip.byte(0x8080), 2) << cut << programOnly;
    }
}

/// Whose data a burn has left that was stopped, and whether there are any, decides what the next
/// one asks, and what it leaves.
TEST(BootloaderBurner, TakesOnlyItsOwnDataFromABurnThatWasStopped) {
    const auto program = [](char first) {
        return imageOf({{0x8000, QByteArray(1, first)}, {0xFA80, "\x20\xFE"}});
    };
    const QString others = u"La Tarjeta Tiene Datos de Otro Proyecto. ¿Desea Reemplazarlos?"_s;
    const struct {
        bool hadArrays, sameProject, programOnly;
        QStringList asked;
    } cases[] = {{false, true, false, {}},       {false, true, true, {}},
                 {false, false, false, {}},      {false, false, true, {}},
                 {true, false, false, {others}}, {true, false, true, {others}}};
    for (const auto &[hadArrays, sameProject, programOnly, asked] : cases) {
        WithBootloader t(Road::NewBoard,
                         {{cell::initialDataLength, hadArrays ? u"128"_s : QString()}});
        if (hadArrays) {
            ASSERT_TRUE(t.burn(program(3)).succeeded);
            t.chip.write(0x8000, {77}); // what the program has stored
        }
        t.target.meanwhile = [&] { t.link.stopRequested = t.chip.byte(0x8000) == 4; };
        t.bench.prompts.reply(Prompts::Answer::Yes);
        EXPECT_TRUE(t.burn(program(4), BurnPages::Changed).erased);
        t.target.meanwhile = {};

        if (!sameProject)
            t.target.set(cell::encryptedCode, u"$4321"_s);
        t.target.set(cell::initialDataLength, u"128"_s);
        t.target.set(cell::burnProgramOnly, programOnly ? u"1"_s : u"0"_s);
        t.bench.prompts.asked.clear();
        if (!asked.isEmpty())
            t.bench.prompts.reply(Prompts::Answer::Yes);
        EXPECT_EQ(t.burn(program(1), BurnPages::Changed).text, burnText::burned);
        EXPECT_EQ(t.bench.prompts.asked, asked);
        EXPECT_EQ(t.chip.byte(0x8000), 1);
    }
}

/// So it is when the supply goes while a burn begins, or changes its notes. Once begun, the place
/// of the jump table tells whose data these are; earlier versions did not tell of which backup.
TEST(BootloaderBurner, KeepsStoredDataBehindAStatePageThatIsHalfErased) {
    const auto program = [](const char *code) {
        return imageOf({{0x8000, "\1"}, {0x8080, code}, {0xFA80, "\x20\xFE"}});
    };
    for (const auto &[begun, earlier] : {std::pair(false, false), {true, false}, {true, true}}) {
        WithBootloader t(Road::NewBoard, {{cell::initialDataLength, u"128"_s}});
        ASSERT_TRUE(t.burn(program("a")).succeeded);
        t.chip.write(0x8000, {77}); // what the program has stored
        if (begun) {
            t.target.meanwhile = [&] { t.link.stopRequested = t.chip.byte(0x8080) == 'b'; };
            t.bench.prompts.reply(Prompts::Answer::Yes);
            EXPECT_TRUE(t.burn(program("b"), BurnPages::Changed).erased);
            t.target.meanwhile = {};
        }
        if (earlier)
            t.chip.write(0xFA80, statePageOf(Image::noFingerprint,
                                             projectKey(t.workbench.open.sistema), {}));
        halfErase(t.chip, TestTarget::statePage);

        t.link.Progr = {};
        t.bench.prompts.asked.clear();
        t.bench.prompts.reply(Prompts::Answer::No);
        EXPECT_EQ(t.burn(program("c"), BurnPages::Changed).text, burnText::burned);
        const QString whose = begun ? QString() : u", y Pueden Ser de Otro Proyecto"_s;
        EXPECT_EQ(
            t.bench.prompts.asked.filter(u"los Iniciales del Programa"_s + whose + u'.').size(), 1);
        EXPECT_EQ(t.chip.byte(0x8000), 77) << begun;
    }
}

/// Its last moment, like its first, leaves stored data whose project nobody knows. A burn of the
/// program only is meant to keep one's own.
TEST(BootloaderBurner, AsksBeforeItKeepsDataThatMayBeAnothers) {
    const auto program = [](char data, char code) {
        return imageOf({{0x8000, QByteArray(1, data)}, {0xFA80, QByteArray("\x20\xFE") + code}});
    };
    const struct {
        char stored;
        std::optional<Prompts::Answer> answer;
        BurnPages pages;
        int kept;
    } cases[] = {{77, Prompts::Answer::Yes, BurnPages::All, 1},
                 {77, Prompts::Answer::Yes, BurnPages::Changed, 1},
                 {77, Prompts::Answer::No, BurnPages::All, 77},
                 {77, Prompts::Answer::No, BurnPages::Changed, 77},
                 {1, {}, BurnPages::Changed, 1}};
    for (const auto &[stored, answer, pages, kept] : cases) {
        WithBootloader t(Road::NewBoard, {{cell::initialDataLength, u"128"_s}});
        ASSERT_TRUE(t.burn(program(2, 'a')).succeeded);
        t.chip.write(0x8000, {stored});
        t.target.meanwhile = [&] {
            if (t.chip.byte(0xFA82) == 'b')
                t.target.cable->pullOut();
        };
        EXPECT_TRUE(t.burn(program(2, 'b'), BurnPages::Changed).erased);
        t.target.meanwhile = {};
        t.target.mendCable();

        t.link.Progr = {};
        t.target.set(cell::encryptedCode, u"$4321"_s);
        t.target.set(cell::burnProgramOnly, u"1"_s);
        t.bench.prompts.asked.clear();
        if (answer)
            t.bench.prompts.reply(*answer);
        EXPECT_TRUE(t.burn(program(1, 'c'), pages).succeeded);
        EXPECT_EQ(t.bench.prompts.asked.filter(u"Pueden Ser de Otro Proyecto"_s).size(),
                  answer.has_value());
        EXPECT_EQ(t.chip.byte(0x8000), kept);
    }
}

/// As they do when the flash service is switched off.
TEST(BootloaderBurner, AsksBeforeTheProgramTakesThePlaceOfStoredData) {
    const auto program = [](const char *first) {
        return imageOf({{0x8000, first}, {0xFA80, "\x20\xFE"}});
    };
    for (const bool anotherRun : {false, true}) {
        WithBootloader t(Road::NewBoard, {{cell::initialDataLength, u"128"_s}});
        ASSERT_TRUE(t.burn(program("\1")).succeeded);
        t.chip.write(0x8000, {77}); // what the program has stored
        if (anotherRun)
            t.link.Progr = {};
        t.target.set(cell::initialDataLength, {});
        std::ignore = t.target.build(); // which plans the flash anew
        t.bench.prompts.reply(Prompts::Answer::No).reply(Prompts::Answer::Yes);
        EXPECT_EQ(t.burn(program("code"), BurnPages::Changed).text,
                  burnText::followedBy(burnText::cancelled, burnText::untouched));
        EXPECT_EQ(t.chip.byte(0x8000), 77);
        EXPECT_EQ(t.burn(program("code"), BurnPages::Changed).text, burnText::burned);
        EXPECT_TRUE(t.target.holds(program("code")));
    }
}

/// Also when a burn was stopped, and the next version has no arrays.
TEST(BootloaderBurner, AsksBeforeCodeReplacesTheDataThatAStoppedBurnHasLeft) {
    const auto program = [](const char *first, const char *code) {
        return imageOf({{0x8000, first}, {0x8080, code}, {0xFA80, "\x20\xFE"}});
    };
    WithBootloader t(Road::NewBoard, {{cell::initialDataLength, u"128"_s}});
    ASSERT_TRUE(t.burn(program("\1", "a")).succeeded);
    t.chip.write(0x8000, {77}); // what the program has stored
    t.target.meanwhile = [&] { t.link.stopRequested = t.chip.byte(0x8080) == 'b'; };
    t.bench.prompts.reply(Prompts::Answer::Yes);
    EXPECT_TRUE(t.burn(program("\1", "b"), BurnPages::Changed).erased);
    t.target.meanwhile = {};

    t.target.set(cell::initialDataLength, {});
    std::ignore = t.target.build(); // which plans the flash anew
    t.bench.prompts.asked.clear();
    t.bench.prompts.reply(Prompts::Answer::No);
    EXPECT_FALSE(t.burn(program("code", "c"), BurnPages::Changed).succeeded);
    EXPECT_EQ(t.bench.prompts.asked.filter(u"El Programa Ocupa Ahora el Lugar"_s).size(), 1);
    EXPECT_EQ(t.chip.byte(0x8000), 77);
}

/// As the help advises to whoever has lost stored data by an update. The build had given them a
/// page.
TEST(BootloaderBurner, KnowsTheArraysOfAProgramThatReservedNothing) {
    const struct {
        QString reserved;
        bool programOnly, notNoted;
    } cases[] = {{u"512"_s, false, false},
                 {u"512"_s, true, false},
                 {u"512"_s, false, true},
                 {{}, false, false},
                 {{}, true, false}};
    for (const auto &[reserved, programOnly, notNoted] : cases) {
        TestWorkbench bench;
        openSample(bench, u"06_Regulador_de_luz"_s);
        TestTarget target(bench.workbench, Road::Direct);
        TestChip &chip = target.chip;
        target.set(cell::initialDataLength, {});
        target.installBootloader();
        ASSERT_TRUE(Quemarflash(target.link, target.build(), BurnPages::All).succeeded);
        chip.run(300ms);
        const int array = TestTarget::firstFlash;
        ASSERT_EQ(chip.word(array), 0x04CC);
        chip.write(array, {1, 77}); // what the program has stored
        if (notNoted)               // by an earlier burner, which took that for no arrays
            chip.write(TestTarget::statePage + 6, {0x80, 0});

        target.link.Progr = {};
        target.set(cell::initialDataLength, reserved);
        target.set(cell::flashEraseCycles, u"3"_s);
        target.set(cell::burnProgramOnly, programOnly ? u"1"_s : u"0"_s);
        if (!programOnly)
            bench.prompts.reply(Prompts::Answer::No);
        const Image image = target.build();
        EXPECT_TRUE(Quemarflash(target.link, image, BurnPages::Changed).succeeded);
        EXPECT_EQ(chip.word(array), 0x014D) << programOnly << notNoted;
    }
}

/// A display makes them begin later.
TEST(BootloaderBurner, AsksBeforeArraysLeaveTheirDataBehind) {
    constexpr int first = 0x8000, later = 0x8280;
    const auto version = [](int arrays, bool more = false) {
        return imageOf({{arrays, "\1"},
                        {arrays + Image::pageLength, more ? "\2" : ""},
                        {0x8400, "code"},
                        {0xFA80, "\x20\xFE"}});
    };
    const struct {
        int from, to;
        bool anotherRun, notNoted, programOnly;
    } cases[] = {{first, later, false, false, false}, {later, first, false, false, false},
                 {later, first, true, false, false},  {first, later, true, true, false},
                 {first, later, true, false, true},   {later, first, true, false, true}};
    for (const auto &[from, to, anotherRun, notNoted, programOnly] : cases) {
        WithBootloader t(Road::NewBoard, {{cell::initialDataLength, u"1024"_s}});
        ASSERT_TRUE(t.burn(version(to)).succeeded);
        if (anotherRun)
            t.link.Progr = {};
        EXPECT_EQ(t.burn(version(from), BurnPages::Changed).text, burnText::burned)
            << "nothing was stored, so nobody is asked";
        t.chip.write(from, {77});
        if (anotherRun)
            t.link.Progr = {};
        if (notNoted) // by an earlier burner, which told only what was reserved
            t.chip.write(TestTarget::statePage + 6, {0x80, 0x80});
        if (programOnly) { // so this run doesn't know what the arrays held at first
            t.target.set(cell::burnProgramOnly, u"1"_s);
            EXPECT_TRUE(t.burn(version(from, true)).succeeded);
        }

        t.bench.prompts.reply(Prompts::Answer::No).reply(Prompts::Answer::Yes);
        EXPECT_EQ(t.burn(version(to), BurnPages::Changed).text,
                  burnText::followedBy(burnText::cancelled, burnText::untouched));
        EXPECT_EQ(t.chip.byte(from), 77);
        EXPECT_EQ(t.burn(version(to), BurnPages::Changed).text, burnText::burned);
        EXPECT_EQ(t.chip.byte(to), 1);
    }
}

/// As they do behind one that becomes longer.
TEST(BootloaderBurner, AsksBeforeOneArrayTakesThePlaceOfAnother) {
    using Arrays = QList<std::pair<QString, int>>; // each with its pages
    const Arrays before{{u"TEXTO"_s, 1}, {u"RECETAS"_s, 2}, {u"TOTAL"_s, 1}};
    const struct {
        Arrays after;
        int stored; ///< the page in which the program has stored something
        bool programOnly, asks;
    } cases[] = {
        {{{u"TEXTO"_s, 2}, {u"RECETAS"_s, 2}, {u"TOTAL"_s, 1}}, 1, false, true},
        {{{u"TEXTO"_s, 2}, {u"RECETAS"_s, 2}, {u"TOTAL"_s, 1}}, 1, true, true},
        {{{u"TEXTO"_s, 2}, {u"RECETAS"_s, 2}, {u"TOTAL"_s, 1}}, 0, false, false},
        {{{u"RECETAS"_s, 2}, {u"TOTAL"_s, 1}}, 2, false, true},
        {{{u"TEXTO"_s, 3}, {u"TOTAL"_s, 1}}, 1, false, true},
        {{{u"TEXTO"_s, 1}, {u"RECETAS"_s, 1}, {u"NUEVO"_s, 1}, {u"TOTAL"_s, 1}}, 2, true, true},
        {{{u"TEXTO"_s, 1}, {u"RECETAS"_s, 1}, {u"NUEVO"_s, 1}, {u"TOTAL"_s, 1}}, 1, false, false},
        {{{u"TEXTO"_s, 1}, {u"RECETAS"_s, 2}, {u"TOTAL"_s, 2}}, 3, false, false},
        {{{u"TEXTO"_s, 1}, {u"RECETAS"_s, 2}}, 3, false, false},
        {{{u"TEXTO"_s, 1}, {u"NUEVO"_s, 2}, {u"TOTAL"_s, 1}}, 1, false, false}};
    for (const auto &[after, stored, programOnly, asks] : cases) {
        WithBootloader t(Road::NewBoard, {{cell::initialDataLength, u"1024"_s}});
        const auto version = [&t](const Arrays &arrays, const char *code) {
            Image image = imageOf({{0x8400, code}, {0xFA80, "\x20\xFE"}});
            int page = TestTarget::firstFlash;
            for (int entry = 0; entry < 4; ++entry) {
                const auto [name, pages] = arrays.value(entry);
                setSymbol(t.workbench.open.sistema, SymbolArea::Flash, entry,
                          {name, u"%1:"_s.arg(pages * Image::pageLength)});
                for (int i = 0; i < pages * Image::pageLength; ++i)
                    image.put(page++, '\0'); // alike, so only their places tell them apart
            }
            return image;
        };
        ASSERT_TRUE(t.burn(version(before, "a")).succeeded);
        const int place = TestTarget::firstFlash + stored * Image::pageLength;
        t.chip.write(place, {77});
        t.target.set(cell::burnProgramOnly, programOnly ? u"1"_s : u"0"_s);
        if (asks)
            t.bench.prompts.reply(Prompts::Answer::No).reply(Prompts::Answer::Yes);
        const Image image = version(after, "b");
        EXPECT_EQ(t.burn(image, BurnPages::Changed).succeeded, !asks);
        EXPECT_EQ(t.bench.prompts.asked.size(), int(asks));
        EXPECT_EQ(t.chip.byte(place), 77);
        if (asks) {
            EXPECT_TRUE(t.burn(image, BurnPages::Changed).succeeded);
            EXPECT_TRUE(t.target.holds(image));
        }
    }
}

/// The machine may have stored just what the array that takes the place begins with.
TEST(BootloaderBurner, AsksAlsoBeforeStoredDataThatLookLikeThoseOfAnotherArray) {
    using Arrays = std::map<QString, char>; // in this order, each with the data that it begins with
    constexpr int first = TestTarget::firstFlash, later = first + 0x280; // behind the RAM's numbers
    constexpr int place = first + Image::pageLength, erased = 0xFF;
    const Arrays before{{u"HORAS"_s, 0}, {u"NIVEL"_s, 1}, {u"TOTAL"_s, 0}};
    const struct {
        Arrays after;
        int to;
        int stored; ///< in NIVEL
        bool asks;
    } cases[] = {{{{u"NIVEL"_s, 1}, {u"TOTAL"_s, 0}}, first, 0, true},
                 {{{u"NIVEL"_s, 1}, {u"TOTAL"_s, 0}}, first, 1, false},
                 {{{u"NIVEL"_s, 1}}, first, erased, true},
                 {{{u"NIVEL"_s, 1}, {u"TOTAL"_s, 0}}, later, 0, true},
                 {{{u"HORAS"_s, 0}, {u"NIVEL"_s, 5}, {u"TOTAL"_s, 0}}, later, 5, false}};
    for (const auto &[after, to, stored, asks] : cases) {
        WithBootloader t(Road::NewBoard, {{cell::initialDataLength, u"1280"_s}});
        const auto version = [&t](const Arrays &arrays, int page, const char *code) {
            Image image = imageOf({{0x8500, code}, {0xFA80, "\x20\xFE"}});
            for (int entry = 0; entry < 3; ++entry)
                setSymbol(t.workbench.open.sistema, SymbolArea::Flash, entry, {});
            for (int entry = 0; const auto &[name, data] : arrays) {
                setSymbol(t.workbench.open.sistema, SymbolArea::Flash, entry++, {name, u"1:"_s});
                image.put(page, data);
                page += Image::pageLength;
            }
            return image;
        };
        ASSERT_TRUE(t.burn(version(before, first, "a")).succeeded);
        t.chip.write(place, {stored});
        if (asks)
            t.bench.prompts.reply(Prompts::Answer::No);
        EXPECT_EQ(t.burn(version(after, to, "b"), BurnPages::Changed).succeeded, !asks) << stored;
        EXPECT_EQ(t.bench.prompts.asked.size(), int(asks)) << stored;
    }
}

/// An empty array was taken out yesterday: nobody knows which one had the data behind it.
TEST(BootloaderBurner, AsksWhoseDataLieBehindTheArrays) {
    const auto version = [](const char *code, bool hasSecond) {
        Image image = imageOf({{0x8000, "\xFF"}, {0x8400, code}, {0xFA80, "\x20\xFE"}});
        if (hasSecond)
            image.put(0x8080, '\xFF');
        return image;
    };
    for (const bool isStored : {false, true}) {
        WithBootloader t(Road::NewBoard, {{cell::initialDataLength, u"512"_s}});
        ASSERT_TRUE(t.burn(version("a", true)).succeeded);
        if (isStored)
            t.chip.write(0x8080, {77});
        t.link.Progr = {};
        if (isStored)
            t.bench.prompts.reply(Prompts::Answer::No);
        EXPECT_TRUE(t.burn(version("b", false), BurnPages::Changed).succeeded);
        EXPECT_EQ(t.bench.prompts.asked.size(), int(isStored));
        t.link.Progr = {};
        EXPECT_TRUE(t.burn(version("c", false), BurnPages::Changed).succeeded);
        EXPECT_EQ(t.bench.prompts.asked.size(), int(isStored)) << "once is enough";
    }
}

/// Which gives new arrays their data, and notes where they begin.
TEST(BootloaderBurner, KnowsTheArraysThatAFirstBurnOfTheProgramOnlyBrings) {
    constexpr int first = 0x8000, later = 0x8280;
    const auto version = [](int arrays) {
        return imageOf({{arrays, "\1"}, {0x8400, "code"}, {0xFA80, "\x20\xFE"}});
    };
    WithBootloader t(Road::NewBoard,
                     {{cell::initialDataLength, u"1024"_s}, {cell::burnProgramOnly, u"1"_s}});
    EXPECT_EQ(t.burn(version(later)).text, burnText::burned);
    EXPECT_EQ(t.chip.byte(later), 1);
    t.chip.write(later, {77}); // what the program has stored
    t.target.set(cell::burnProgramOnly, u"0"_s);
    t.bench.prompts.reply(Prompts::Answer::No);
    EXPECT_FALSE(t.burn(version(first), BurnPages::Changed).succeeded);
    EXPECT_EQ(t.chip.byte(later), 77);
}

/// It would start motors: more arrays have moved it away for a while, or it is another project's,
/// which a burn that was stopped no longer tells.
TEST(BootloaderBurner, LeavesNoBackupFromLongAgo) {
    const struct {
        QString room, code;
        int stops; ///< the first by the program before, the second by the next one
        int pieces;
    } cases[] = {{u"128"_s, {}, 0, 2},
                 {u"1024"_s, {}, 0, 0},
                 {u"128"_s, u"0123456789ABCDEF0123"_s, 0, 0},
                 {u"128"_s, {}, 1, 2},
                 {u"128"_s, u"0123456789ABCDEF0123"_s, 1, 0},
                 {u"128"_s, u"0123456789ABCDEF0123"_s, 2, 0}};
    for (const auto &[room, code, stops, pieces] : cases) {
        TestWorkbench bench;
        openSample(bench, u"03_Contador_de_piezas"_s);
        Programa61 &programa = bench.workbench.open.programa;
        const int call = addBlock(programa, segment::normalTasks,
                                  {.instruction = u"LLBMNNNN_"_s,
                                   .position = u"1100108"_s,
                                   .types = {u"0BE"_s, u"1MQ"_s},
                                   .values = {u"PIEZA_N"_s, u"[RUTINA_BACKUP]"_s}});
        programa.Main(Programa61::PropertyClass, call, u"_L___"_s);
        TestTarget target(bench.workbench, Road::Direct);
        TestChip &chip = target.chip;
        const auto burn = [&](const QString &reserved, const QString &securityCode) {
            target.set(cell::initialDataLength, reserved);
            target.set(cell::securityCode, securityCode);
            const QString text = Quemarflash(target.link, target.build(), BurnPages::All).text;
            chip.run(500ms);
            return text;
        };
        const auto counted = [&] {
            const AliasTable &aliases = bench.workbench.prepared.aliases;
            return chip.byte(
                addressInListing(bench.workbench, Aliastoreal(aliases, u"PIEZAS"_s).text));
        };
        target.installBootloader();
        const QString ownCode = bench.workbench.open.sistema[cell::securityCode];
        EXPECT_EQ(burn(u"128"_s, ownCode), burnText::burned);
        for (const gp32::Drive drive :
             {gp32::Drive::Low, gp32::Drive::Open, gp32::Drive::Low, gp32::Drive::Open}) {
            chip.pin("D0").set(drive);
            chip.run(300ms);
        }
        ASSERT_EQ(counted(), 2);

        QString told;
        for (int stop = 0; stop < stops; ++stop) {
            if (stop > 0) {
                target.set(cell::securityCode, code);
                bench.prompts.reply(Prompts::Answer::Yes);
            }
            const int erases = chip.flash().erases();
            target.meanwhile = [&] {
                target.link.stopRequested = chip.flash().erases() > erases + 3;
            };
            bench.prompts.reply(Prompts::Answer::Yes);
            told = Quemarflash(target.link, target.build(), BurnPages::All).text;
            target.meanwhile = {};
        }
        EXPECT_EQ(told.endsWith(burnText::backupErased), stops == 2);
        if (stops == 0 && !code.isEmpty())
            bench.prompts.reply(Prompts::Answer::Yes);
        if (stops < 2 && !code.isEmpty())
            bench.prompts.reply(Prompts::Answer::Yes);
        EXPECT_EQ(burn(room, code.isEmpty() ? ownCode : code),
                  burnText::followedBy(burnText::burned, stops == 1 && !code.isEmpty()
                                                             ? burnText::backupErased
                                                             : QString()));
        EXPECT_EQ(counted(), pieces);
        EXPECT_EQ(burn(u"128"_s, ownCode), burnText::burned);
        EXPECT_EQ(counted(), pieces);
    }
}

TEST(BootloaderBurner, ShowsNoByteOfProgramOrKey) {
    for (const Road road : {Road::Direct, Road::NewBoard}) {
        WithBootloader t(road, {{cell::showLink, u"1"_s}});
        t.target.set(cell::encryptedCode, u"$ABCD"_s);
        ASSERT_TRUE(t.burn(tinyProgram('\xE7')).succeeded);
        const QString shown = t.target.console.join(u'\n');
        EXPECT_TRUE(shown.contains(u"> 43 02 7F\n< 51")) << shown;
        EXPECT_FALSE(shown.contains(u"E7 E7") || shown.contains(u"AB CD")) << shown;
    }
}

TEST(BootloaderBurner, WaitsForABoardThatCannotKeepUp) {
    for (const Road road : {Road::OldBoard, Road::NewBoard}) {
        WithBootloader t(road);
        t.target.board->slow = true;
        t.target.board->echoes = road == Road::NewBoard;
        EXPECT_EQ(t.burn(t.target.build()).text, burnText::burned);
        EXPECT_EQ(t.target.console.filter(u"MAS DESPACIO"_s).size(), 1);
        EXPECT_EQ(t.target.console.filter(u"SE REPITE"_s), QStringList());
        EXPECT_EQ(blinks(t.chip), 2);
    }
}

TEST_P(EachRoad, IsNotSpoiledByABusyComputer) {
    WithBootloader t(GetParam());
    const Image image = t.target.build();
    t.target.stallOften();
    for (int time = 0; time < 5; ++time) {
        EXPECT_EQ(t.burn(image).text, burnText::burned) << time;
        EXPECT_EQ(blinks(t.chip), 2);
    }
}
