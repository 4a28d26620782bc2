#include "project/timer_registers.h"

#include "build/resources/clocks.h"
#include "build/resources/own_clock.h"
#include "model/configuration/chip_timers.h"

#include <algorithm>

namespace {

/// Cells of a timer's row with the names of its counter, and of how far that goes.
constexpr int counterNames[] = {2, 3, 4, 5};

constexpr struct {
    int names[2]; ///< of the two bytes
    int firstSetting, use;
} channels[] = {{{11, 12}, timer::togglesAtOverflow0, timer::use0},
                {{22, 23}, timer::togglesAtOverflow1, timer::use1}};

/// How often the counter begins anew; 0: it stands still.
double roundsPerSecond(const Sistema61 &sistema, int timer) {
    if (timerOfSampler(sistema) != timer)
        return number(sistema[timerCell(timer::frequency, timer)]);
    return number(pacesByOverflow(sistema, timer) ? sistema[cell::scanFrequency]
                                                  : freeRunningTimer);
}

bool countsAlike(const Sistema61 &sistema, const Sistema61 &other, int timer) {
    const auto countsPerSecond = [timer](const Sistema61 &each) {
        return busFrequencyOf(each) / dividerOfTimer(each, timer);
    };
    return roundsPerSecond(sistema, timer) == roundsPerSecond(other, timer)
           && areAlike(countsPerSecond(sistema), countsPerSecond(other));
}

} // namespace

QStringList timerRegistersOfOtherMeaning(const Sistema61 &sistema, const Sistema61 &other) {
    QStringList registers;
    for (const int timer : {1, 2}) {
        if (roundsPerSecond(sistema, timer) == 0)
            continue;
        const auto settingIn = [timer](const Sistema61 &each, int cell) {
            return number(each[timerCell(cell, timer)]);
        };
        const bool isAlike = countsAlike(sistema, other, timer);
        if (!isAlike)
            for (const int name : counterNames)
                registers += other[timerCell(name, timer)];
        for (const auto &[names, firstSetting, use] : channels) {
            bool hasOtherUse = false;
            for (int cell = firstSetting; cell <= use; ++cell)
                hasOtherUse |= settingIn(sistema, cell) != settingIn(other, cell);
            if (!isAlike || (hasOtherUse && settingIn(sistema, use) != 0))
                for (const int name : names)
                    registers += other[timerCell(name, timer)];
        }
    }
    registers.removeAll(QString());
    return registers;
}
