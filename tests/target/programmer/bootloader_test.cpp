#include "libraries/chip_program.h"
#include "target/programmer/bootloader_burner.h"
#include "target/programmer/bytes.h"
#include "target/programmer/programmer_search.h"
#include "target/programmer/sample_target.h"

// What the bootloader does with what no burner of ours sends it.

namespace {

struct BurnedChip : SampleTarget {
    explicit BurnedChip(Road road, const Settings &settings = {}) : SampleTarget(road) {
        for (const auto &[place, text] : settings)
            target.set(place, text);
        target.installBootloader();
        EXPECT_TRUE(Quemarflash(link, target.build(), BurnPages::All).succeeded);
        chip.run(300ms);
    }
};

} // namespace

TEST(Bootloader, GuardsItselfAndTheProgram) {
    SampleTarget t(Road::Direct);
    t.target.installBootloader();
    searchProgrammer(t.link);
    const auto answer = [&](const char *digits, int damage = 0) {
        const QByteArray frame = QByteArray::fromHex(digits);
        t.link.send('\xA5' + frame + wordBytes(crc16(frame) ^ damage), {});
        return listedBytes(t.link.awaitSilence(50ms));
    };
    EXPECT_EQ(answer("01 0000 00"), u"17 01 80 80 FB FF FF FF FF");
    EXPECT_EQ(answer("02 8000 00", 1), u"11");
    for (const char *refused :
         {"02 FB80 00", "02 FFFE 01 00", "02 0100 01 00", "02 807F 02 0102", "04 8000 00",
          "03 8000 02 0101", "03 8001 02 0180", "03 0000 02 0180", "03 FD80 02 0280"})
        EXPECT_EQ(answer(refused), u"12") << refused;
    EXPECT_EQ(t.chip.flash().operations(), 0);
    t.link.send("\x55", {});
    EXPECT_EQ(listedBytes(t.link.awaitSilence(50ms)), u"1F");
}

TEST(Bootloader, StartsTheProgramWhateverTheLineDoes) {
    BurnedChip direct(Road::Direct);
    ASSERT_TRUE(direct.link.Controlpuerto(true));
    direct.chip.reset();
    direct.link.send(QByteArray("\xA5\x02\x80\x11").repeated(1000), {});
    direct.target.cable->exchange();
    EXPECT_EQ(blinks(direct.chip), 2) << "another device talks";

    BurnedChip pin(Road::NewBoard);
    pin.chip.pin("D3").set(gp32::Drive::Low);
    pin.chip.reset();
    EXPECT_EQ(blinks(pin.chip), 2) << "the pin is held low";
}

TEST(Bootloader, StartsTheProgramWhateverTheMemoryHoldsAtPowerUp) {
    BurnedChip t(Road::Direct);
    for (const int first : {0x40, 0x23E}) { // half of what asks the bootloader to wait
        t.chip.write(0x40, {0xC3, 0x3C});
        t.chip.write(0x23E, {0x5A, 0xA5});
        t.chip.write(first, {0, 0});
        t.chip.reset();
        EXPECT_EQ(blinks(t.chip), 2) << first;
    }
}

TEST(Bootloader, LeavesAWarmStartWarmButNotBehindABurn) {
    constexpr int coldStart = 0x80;
    for (const QString &detection : {u"4"_s, u"P"_s, u"L"_s}) {
        SCOPED_TRACE(detection);
        BurnedChip t(Road::Direct,
                     {{cell::integrityBytes, detection}, {{0, row::ramVariables}, u"1: UNA"_s}});
        const int variable = addressInListing(t.workbench, u"DAT00_"_s);
        const auto expectWarmStart = [&] {
            t.chip.write(variable, {77});
            t.chip.reset();
            EXPECT_EQ(blinks(t.chip), 2);
            EXPECT_EQ(t.chip.byte(variable), 77);
        };
        expectWarmStart();

        t.target.meanwhile = [&] { // before anything is written, as at a question
            if (t.chip.byte(0x44) & 0x80)
                t.target.cable->pullOut();
        };
        EXPECT_FALSE(Quemarflash(t.link, t.target.build(), BurnPages::All).erased);
        t.target.meanwhile = {};
        t.target.mendCable();
        t.chip.reset();
        EXPECT_EQ(blinks(t.chip), 2);
        EXPECT_TRUE(t.chip.byte(addressInListing(t.workbench, u"FLAG0_"_s)) & coldStart)
            << "the bootloader has cleared the variables";
        expectWarmStart();

        ASSERT_TRUE(Quemarflash(t.link, t.target.build(), BurnPages::All).succeeded);
        t.chip.run(300ms);
        EXPECT_EQ(t.chip.byte(variable), 0);
        expectWarmStart();

        t.target.set(cell::restartButton, u"0"_s);
        ASSERT_TRUE(Quemarflash(t.link, t.target.build(), BurnPages::All).succeeded);
        t.chip.write(variable, {77}); // as a page that was sent may have left there
        t.chip.reset();
        EXPECT_EQ(blinks(t.chip), 2);
        EXPECT_EQ(t.chip.byte(variable), 0) << "nobody but the reset has started the program";
        expectWarmStart();
    }
}

TEST(Bootloader, MeetsAProgramThatDoesNotListenWhenItIsSwitchedOn) {
    BurnedChip t(Road::Direct, {{cell::monitorTestBit, u"C0"_s},
                                {cell::programmingPin, u"C0"_s},
                                {cell::portNumber, u"1"_s}});
    forgetPort(t.link);
    t.target.meanwhile = [&, done = false]() mutable {
        if (t.workbench.servicios.Mensaje().contains(u"APAGUE") && !std::exchange(done, true))
            t.chip.reset();
    };
    changeABlock(t.workbench);
    EXPECT_TRUE(Quemarflash(t.link, t.target.build(), BurnPages::Changed).succeeded);
    EXPECT_EQ(blinks(t.chip), 8);
}

TEST(Bootloader, IsRefusedWhereItCannotWork) {
    const struct {
        int mode;
        Settings settings;
        QString about;
    } cases[] = {
        {5, {{cell::crystal, u"3579545"_s}, {cell::oscillator, u"3579545"_s}}, u"1 MHZ"_s},
        {5, {{cell::bootloaderRate, u"57600"_s}}, u"BAUDIOS"_s},
        {5, {{{31, row::outputs}, u"LUZ"_s}}, u"E0 Y E1"_s},
        {5, {{{32, row::inputLevels}, u"MARCHA"_s}}, u"E0 Y E1"_s},
        {5, {{cell::crystal, u"9830400"_s}, {cell::configRegister1, u"10000000"_s}}, u"GUARDIAN"_s},
        {2, {}, u"ELIJA EL PIN"_s},
        {3, {{cell::programmingPin, u"B1"_s}}, u"PULL UP"_s},
        {1, {{cell::programmingPin, u"B1"_s}, {{9, row::outputs}, u"LUZ"_s}}, u"EXCLUSIVO"_s},
        {2, {{cell::programmingPin, u"B1"_s}, {{9, row::outputs}, u"LUZ"_s}}, u"Exitosa"_s},
    };
    for (const auto &[mode, settings, about] : cases) {
        ChipProgram program;
        program.set({{cell::onlineProgramming, QString::number(mode)}});
        program.set(settings);
        const QString result = program.build();
        EXPECT_TRUE(result.contains(about)) << about << ": " << result;
    }
}
