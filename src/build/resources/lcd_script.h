#pragma once

#include <QList>

/// A character display with an HD44780, and how it is served.
struct LcdSettings {
    int lines, length;
    bool wide;      ///< eight data lines
    bool refreshes; ///< it is set up anew before each frame
    bool switches;  ///< a flag turns it off
    double frequency;
};

/// All that the firmware sends to it, as pairs of a command and a count of turns. Behind an address
/// these turns bring characters; behind another command they wait. Command 0 is none, and one with
/// bit 6 but without bit 7 is only its high nibble.
struct LcdScript {
    QList<int> bytes;
    int loop = 0; ///< where it goes on when it has come to its end
    int turnsOfFrame = 0;
};

LcdScript lcdScript(const LcdSettings &lcd);
