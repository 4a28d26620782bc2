#pragma once

#include "build/assembler/listing.h"
#include "chip/parts/probe.h"
#include "chip/test_chip.h"
#include "files/text_file.h"
#include "platform/folders.h"

#include <gtest/gtest.h>

/// Where the names of the program built last stand.
inline QHash<QString, int> addressesIn(const Folders &folders) {
    return readListing(Recuperacadena(folders.path(u"X.Lst"_s)).value_or(QString())).addresses;
}

/// A built program on a board, from its reset: switches from port D to ground, and lights on port
/// B.
class TestBoard {
public:
    TestBoard(const QByteArray &image, const Folders &folders) : chip(image) {
        chip.setNames(addressesIn(folders));
        pass(0.2);
    }

    TestChip chip;

    void pass(double seconds) { chip.run(gp32::fromSeconds(seconds)); }
    void close(int pin) { chip.pin(u"D%1"_s.arg(pin)).set(gp32::Drive::Low); }
    void open(int pin) { chip.pin(u"D%1"_s.arg(pin)).set(gp32::Drive::Open); }
    void press(int pin) {
        close(pin);
        pass(0.1);
        open(pin);
        pass(0.1);
    }
    gp32::Pin &light(int pin) { return chip.pin(u"B%1"_s.arg(pin)); }
    /// The lights that are on, "02" for B0 and B2.
    std::string lights() {
        std::string on;
        for (int pin = 0; pin < 8; ++pin)
            if (light(pin).level())
                on += char('0' + pin);
        return on;
    }
    /// How often a light goes out in this time.
    int flashes(int pin, double seconds) {
        const gp32::Probe probe(light(pin));
        pass(seconds);
        return probe.falls();
    }
};

/// What the traffic light of the fifth sample does.
inline void expectPedestrianCrossing(TestBoard &board) {
    constexpr int walk = 3;
    board.pass(15);
    EXPECT_EQ(board.lights(), "04") << "cars have green as long as nobody asks";
    for (int crossing = 0; crossing < 2; ++crossing) {
        board.press(0);
        EXPECT_EQ(board.lights(), "14");
        board.pass(3);
        EXPECT_EQ(board.lights(), "23");
        board.pass(6);
        EXPECT_EQ(board.lights(), "23");
        EXPECT_EQ(board.flashes(walk, 7), 6);
        EXPECT_EQ(board.lights(), "04");
        board.press(0);
        board.pass(6);
        EXPECT_EQ(board.lights(), "04") << "cars keep their ten seconds";
        board.pass(3.5);
        EXPECT_EQ(board.lights(), "14") << "then those who asked are remembered";
        board.pass(30);
        EXPECT_EQ(board.lights(), "04");
    }
}
