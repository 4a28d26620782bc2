#include "build/resources/clocks.h"

#include "model/program/pin_options.h"
#include "platform/numbers.h"

#include <algorithm>
#include <array>
#include <cmath>

namespace {

constexpr double lowestCrystal = 10'000;
constexpr double usualCrystal = 32'768;
constexpr double lowestFastCrystal = 750'000;

constexpr int largestReferenceDivider = 15;
constexpr int multiplierLimit = 4096;
constexpr int prescalerPowers = 4;
constexpr int largestRange = 255; ///< a byte

/// One that the crystal can give.
double usualOscillator(const Sistema61 &sistema) {
    constexpr int usualMultiplier = 300;
    const double crystal = number(sistema[cell::crystal]);
    if (crystal >= lowestOscillator)
        return crystal;
    return usualMultiplier * (crystal < lowestCrystal ? usualCrystal : crystal);
}

/// False: there is none, and the user gives none. Who gives one that is too low learns why he is
/// asked again, and can accept what is proposed then.
bool requireOscillator(Sistema61 &sistema, Prompts &prompts) {
    Prompts::Input question{.prompt = u"Digite la Frecuencia del Oscilador"_s,
                            .proposal = sistema[cell::oscillator]};
    while (number(sistema[cell::oscillator]) < lowestOscillator) {
        const std::optional<QString> answer = prompts.input(question);
        if (!answer)
            return false;
        if (number(*answer) >= lowestOscillator)
            sistema.set(cell::oscillator, decimal(number(*answer)));
        question = {.prompt = u"Digite la Frecuencia del Oscilador. "_s + oscillatorRule,
                    .proposal = decimal(usualOscillator(sistema))};
    }
    return true;
}

/// What the range of the PLL is counted in; nothing when the chip's PLL is not to be set.
std::optional<int> rangeReference(const QString &clockOptions) {
    if (clockOptions.endsWith(u'3'))
        return {};
    const bool slow = clockOptions.endsWith(u'1') || clockOptions.endsWith(u'4');
    return slow ? 38'400 : 125'000;
}

/// A fast crystal is divided so that a multiple of it comes nearest to the oscillator that is asked
/// for; the oscillator becomes the one that is reached.
int divideFastCrystal(Sistema61 &sistema) {
    const double oscillator = number(sistema[cell::oscillator]);
    const double crystal = number(sistema[cell::crystal]);
    const auto multiplier = [&](int divider) {
        return std::max(1, rounded(divider * oscillator / crystal));
    };
    const auto error = [&](int divider) {
        return rounded(std::abs(crystal * multiplier(divider) - divider * oscillator));
    };

    int best = 1;
    for (int divider = 2; divider <= largestReferenceDivider; ++divider)
        if (error(divider) < error(best))
            best = divider;

    constexpr int step = 4;
    const int reached = wholePart(crystal * multiplier(best) / best);
    sistema.set(cell::oscillator, decimal(reached - reached % step));
    return best;
}

/// A slow crystal is multiplied. When the oscillator is no multiple of it, the user may choose
/// another one.
int divideSlowCrystal(Sistema61 &sistema, Prompts &prompts) {
    const double oscillator = number(sistema[cell::oscillator]);
    const double crystal = number(sistema[cell::crystal]);
    const auto dividerFor = [crystal](double frequency) {
        const double ratio = frequency / crystal;
        return rounded(largestReferenceDivider * (ratio - std::floor(ratio)));
    };

    const int divider = dividerFor(oscillator);
    if (divider <= 1)
        return 1;
    const std::optional<QString> answer =
        prompts.input({.prompt = u"Digite la Frecuencia Deseada para el Oscilador"_s,
                       .proposal = decimal(crystal * std::floor(oscillator / crystal))});
    if (!answer || number(*answer) < lowestOscillator)
        return divider;
    sistema.set(cell::oscillator, *answer);
    return std::max(1, dividerFor(number(*answer)));
}

void setPll(Sistema61 &sistema, int referenceDivider, int rangeReference) {
    constexpr double middleRange = 9'830'400, highRange = 19'660'800;
    const double oscillator = number(sistema[cell::oscillator]);
    const double crystal = number(sistema[cell::crystal]);
    const int rangePower = oscillator < middleRange ? 0 : oscillator < highRange ? 1 : 2;

    int prescalerPower = 0, multiplier = 0;
    do
        multiplier = rounded(referenceDivider * oscillator / ((1 << prescalerPower) * crystal));
    while (multiplier >= multiplierLimit && ++prescalerPower < prescalerPowers);

    sistema.set(cell::pllControl, decimal(prescalerPowers * prescalerPower + rangePower));
    sistema.set(cell::pllMultiplier, decimal(multiplier));
    const int range = rounded(oscillator / ((1 << rangePower) * rangeReference));
    sistema.set(cell::pllRange, decimal(std::min(range, largestRange)));
    sistema.set(cell::pllDivider, decimal(referenceDivider));
}

using TimeBaseDividers = std::array<int, 8>;

TimeBaseDividers timeBaseDividers(const QString &clockOptions) {
    const QString kind = mid(clockOptions, 5, 1);
    if (kind == u"1")
        return {32768, 8192, 2048, 128, 64, 32, 16, 8};
    if (kind == u"2" || kind == u"4")
        return {262144, 131072, 65536, 32768, 64, 32, 16, 8};
    return {8, 8, 8, 8, 8, 8, 8, 8};
}

} // namespace

bool Calculafrecuencias(Sistema61 &sistema, Prompts &prompts) {
    if (!requireOscillator(sistema, prompts))
        return false;
    if (number(sistema[cell::crystal]) < lowestCrystal)
        sistema.set(cell::crystal, decimal(usualCrystal));
    if (number(sistema[cell::busDivider]) == 0)
        sistema.set(cell::busDivider, u"4"_s);

    const QString clockOptions = sistema[cell::clockOptions];
    if (!clockOptions.startsWith(u"PLL_")) {
        sistema.set(cell::crystal, sistema[cell::oscillator]);
    } else if (const std::optional<int> reference = rangeReference(clockOptions)) {
        const bool fast = number(sistema[cell::crystal]) >= lowestFastCrystal;
        const int divider = fast ? divideFastCrystal(sistema) : divideSlowCrystal(sistema, prompts);
        setPll(sistema, divider, *reference);
    }
    updateBusFrequency(sistema);
    return true;
}

void updateBusFrequency(Sistema61 &sistema) {
    constexpr int usualDivider = 4;
    const double oscillator = number(sistema[cell::oscillator]);
    const double divider = number(sistema[cell::busDivider]);
    if (oscillator > 0)
        sistema.set(cell::busFrequency,
                    decimal(oscillator / (divider > 0 ? divider : usualDivider)));
}

int busFrequencyOf(const Sistema61 &sistema) {
    if (const int bus = wholeNumber(sistema[cell::busFrequency]); bus != 0)
        return bus;
    const double divider = number(sistema[cell::busDivider]);
    return divider == 0 ? 0 : wholePart(number(sistema[cell::oscillator]) / divider);
}

QString counterOfClock(const Sistema61 &sistema, int clock) {
    constexpr int first = 2;
    const auto runs = [&](int each) {
        return !sistema[inRows(cell::secondClockPeriod, each - first)].isEmpty();
    };
    const auto name = [&](int each) { return sistema[inRows(cell::firstClock, each - 1)]; };
    bool isAlone = true;
    for (int other = first; other <= clockCount; ++other)
        isAlone &= other == clock || !runs(other) || !name(other).isEmpty();
    if (!runs(clock) || (name(clock).isEmpty() && !isAlone))
        return {};
    return sistema[cell::clockPrefix] + u'_' + name(clock);
}

QString Calculatbm(Sistema61 &sistema, const QString &frequency) {
    constexpr Cell timeBase{timer::timeBase, row::timers};
    const double wanted = number(frequency);
    if (wanted == 0) {
        sistema.set(timeBase, {});
        sistema.set(cell::timeBaseDivider, {});
        return {};
    }
    const double crystal = number(sistema[cell::crystal]);
    const TimeBaseDividers dividers = timeBaseDividers(sistema[cell::clockOptions]);
    const int largest = std::max(dividers.back(), wholePart(crystal / wanted));
    const auto divider = std::find_if(dividers.begin(), dividers.end(),
                                      [largest](int candidate) { return candidate <= largest; });
    sistema.set(timeBase, decimal(crystal / *divider));
    sistema.set(cell::timeBaseDivider, decimal(int(divider - dividers.begin())));
    return sistema[timeBase];
}

QString Calculai2c(Sistema61 &sistema, const QString &frequency) {
    constexpr int lowest = 10'000, highest = 100'000;
    constexpr int smallestDivider = 20, slowestCode = 7;

    int wanted = wholeNumber(frequency.isEmpty() ? sistema[cell::i2cFrequency] : frequency);
    if (wanted < lowest || wanted > highest)
        wanted = highest;

    const double bus = wholeNumber(sistema[cell::busFrequency]);
    const auto rate = [bus](int code) { return bus / (smallestDivider << code); };
    int code = 0;
    while (code < slowestCode && rate(code) > wanted)
        ++code;
    if (code > 0 && rounded(rate(code - 1)) - wanted <= wanted - rounded(rate(code)))
        --code;

    sistema.set(cell::i2cFrequency, decimal(rounded(rate(code))));
    sistema.set(cell::i2cDivider, QString::number(code, 2).rightJustified(3, u'0'));
    return sistema[cell::i2cFrequency];
}
