#pragma once

#include "chip/parts/keys.h"
#include "chip/parts/lcd.h"
#include "libraries/services/service_program.h"

/// A program with variables for the tests of display and keypad: the word W, the bytes F, G and
/// COPIA, the eight bytes of T, the flags B0 to B2, and the vector LEJOS behind 64 other bytes.
struct HmiProgram : ServiceProgram {
    /// Cells as "cell,row=text", with blanks between them; "~" stands for a blank in a text.
    explicit HmiProgram(const QString &cells, const QStringList &formats = {});

    /// Blocks as drawingOf() reads them, in the first task of the normal group or in a segment.
    void draw(const QString &blocks, int segment = segment::normalTasks);
    /// Where a variable of the program built last stands.
    QString label(const QString &name) const;
    /// The bytes of flash and of RAM that the program takes.
    std::pair<int, int> size();
};

namespace wired {

/// Each in the fast group. The length of the LCD is left to the test.
inline const QString lcd = u"9,41=1 9,59=1 9,60=B 11,59=0 11,60=B 17,59=B 18,59=4,5,6,7 "_s;
inline const QString digits = u"9,41=1 4,59=4 17,59=B 18,59=0,1,2,3,4,5,6 17,60=D 19,59=0,1,2,3 "_s;
inline const QString matrix = u"10,41=1 25,44=A 26,44=4,5,6,7 28,44=C 30,44=0,1,2,3 "_s;

inline gp32::Lcd lcdOn(TestChip &chip, int lines, int width) {
    return {chip.pin("B1"), chip.pin("B0"), chip.pins("B4,B5,B6,B7"), lines, width};
}
inline gp32::Keys matrixOn(TestChip &chip) {
    return {chip.pins("A4,A5,A6,A7"), chip.pins("C0,C1,C2,C3")};
}

} // namespace wired

/// Down for 50 ms, and up for as long.
void tap(TestChip &chip, gp32::Keys &keys, int key);
/// The most cycles that a routine of the fast group takes in so many turns.
qint64 longestStep(TestChip &chip, const QString &routine, int turns);

using namespace std::chrono_literals;
