#include "target/programmer/bootloader_burner.h"
#include "target/programmer/burn_texts.h"
#include "target/programmer/monitor_burner.h"
#include "target/programmer/programmer_search.h"
#include "target/programmer/sample_target.h"

// A burn of 8 KB takes at most 1.3 times what its bytes take on the line, and the flash's own time.
// Only the pauses for which the supply is switched off and on are not counted.

namespace {

constexpr int imageLength = 8192;
constexpr double eraseTime = 0.004, byteTime = 35e-6;

QByteArray bytesWithoutBlanks(int count) {
    std::mt19937 random;
    QByteArray bytes;
    while (bytes.size() < count)
        bytes += char(random() % 255);
    return bytes;
}

void expectWithinBound(double seconds, double pauses, int baud, int erases) {
    const double line = imageLength * 11.0 / baud;
    const double flash = erases * eraseTime + imageLength * byteTime;
    EXPECT_LT(seconds - pauses, 1.3 * line + flash);
    std::printf("%5d baud: %.2f s, %.2f s without pauses; bytes %.2f s, flash %.2f s: %.3f times\n",
                baud, seconds, seconds - pauses, line, flash, (seconds - pauses - flash) / line);
}

} // namespace

TEST(BurningTime, ThroughTheBootloader) {
    const Image image = imageOf({{0xDB00, bytesWithoutBlanks(imageLength)}});
    const std::pair<Road, int> cases[] = {{Road::Direct, 9600},
                                          {Road::Direct, 38400},
                                          {Road::OldBoard, 9600},
                                          {Road::NewBoard, 9600}};
    for (const auto &[road, baud] : cases) {
        SCOPED_TRACE(testing::PrintToString(road));
        SampleTarget t(road);
        t.target.set(cell::bootloaderRate, decimal(baud));
        t.target.installBootloader();
        searchProgrammer(t.link);
        const double start = t.seconds();
        ASSERT_EQ(Quemarflash(t.link, image, BurnPages::All).text, burnText::burned);
        const double reset = road == Road::Direct ? 0 : 0.2;
        expectWithinBound(t.seconds() - start, reset, baud, imageLength / Image::pageLength);
    }
}

TEST(BurningTime, InMonitorMode) {
    const std::pair<Road, int> cases[] = {
        {Road::Monitor, 9600}, {Road::Monitor, 15625}, {Road::OldBoard, 9600}};
    for (const auto &[road, baud] : cases) {
        SCOPED_TRACE(testing::PrintToString(road));
        SampleTarget t(road);
        t.target.set(cell::onlineProgramming, u"1 PROGRAMA PIN EXCLUSIVO"_s);
        t.target.set(cell::programmingPin, u"D3"_s);
        t.target.wireForMonitor(baud * 1024);
        t.target.installBootloader(); // a locked chip takes longest

        // Bootloader, protection and vectors as they are built, and a program that fills the rest.
        Image image = t.target.build().from(TestTarget::statePage);
        int missing = imageLength;
        for (int address = TestTarget::statePage; address <= Image::lastAddress; ++address)
            missing -= image.firstFilled(address, address).has_value();
        image.add(imageOf({{0x8000, bytesWithoutBlanks(missing)}}), 0, Image::lastAddress);
        t.chip.reportFaultsTo([](gp32::Fault, const QString &) {}); // it is no program to run

        searchProgrammer(t.link);
        const double start = t.seconds();
        ASSERT_EQ(burnInMonitorMode(t.link, t.script(), image).text, burnText::burned);
        // Three times off and on. A bridge lets go of the supply only after a silence.
        const double pauses = 3 * (0.1 + 0.1) + (road == Road::OldBoard ? 2 * 2 : 0);
        expectWithinBound(t.seconds() - start, pauses, baud, 1);
    }
}
