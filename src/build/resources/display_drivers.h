#pragma once

#include "build/resources/display.h"
#include "build/resources/service_lines.h"

/// Takes the pins of a display, and answers how many turns a frame takes. Figures, by its kind:
///
///     displaySelect, displayMode, displayClock, displayData, displayLatch     see output()
///     displayPort0, displayMask0, displayNegates0, displayHolds0      the data lines or segments:
///                               port, its pins, and 255 when they are negated; held also in
///                               SALEx_. With 1, the digits. A mask of 0: there are no such pins
///     lcdScript                 pairs of a command and the turns that follow it: characters behind
///                               an address, else a wait. lcdLoop, lcdEnd: offsets in it
///     lcdShift                  from the high nibble down to the data lines; -1: eight lines
///     lcdShared                 data lines that are the keypad's between two writes
///     lcdPause, lcdTurn         passes of a delay: between two steps; a turn without a sampler
///     displayOnSci              the chip's own serial port sends
///     displayPatterns           for displayPatternCount characters from displayFirstPattern on
///     displayDigitBits          the bit of each digit; displayPoint: that of the point, or 0
int planDisplayDriver(ServicePlan &plan, ServiceLines &lines, const ChosenDisplay &display,
                      double frequency);

/// Empty unless the program has an LCD.
QStringList lcdDataPins(const Sistema61 &sistema);
