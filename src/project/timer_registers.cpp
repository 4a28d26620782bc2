#include "project/timer_registers.h"

#include "build/resources/clocks.h"
#include "build/resources/own_clock.h"
#include "model/configuration/chip_timers.h"

#include <algorithm>

namespace {

constexpr int bytesOfRegister = 2;
constexpr struct {
    int names, firstSetting, use;
} channels[] = {{timer::registerNames0, timer::togglesAtOverflow0, timer::use0},
                {timer::registerNames1, timer::togglesAtOverflow1, timer::use1}};

QStringList namesFrom(const Sistema61 &sistema, int timer, int first, int count) {
    QStringList names;
    for (int cell = first; cell < first + count; ++cell)
        names += sistema[timerCell(cell, timer)];
    return names;
}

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
            registers += namesFrom(other, timer, timer::counterNames, 2 * bytesOfRegister);
        for (const auto &[names, firstSetting, use] : channels) {
            bool hasOtherUse = false;
            for (int cell = firstSetting; cell <= use; ++cell)
                hasOtherUse |= settingIn(sistema, cell) != settingIn(other, cell);
            if (!isAlike || (hasOtherUse && settingIn(sistema, use) != 0))
                registers += namesFrom(other, timer, names, bytesOfRegister);
        }
    }
    registers.removeAll(QString());
    return registers;
}
