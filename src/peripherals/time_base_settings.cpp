#include "peripherals/time_base_settings.h"

#include "build/resources/own_clock.h"
#include "build/resources/scan_groups.h"
#include "build/resources/scan_tasks.h"
#include "peripherals/wiring.h"
#include "platform/numbers.h"
#include "tasks/tareabarrido.h"

#include <cmath>

namespace {

constexpr int largestOfferedDivisor = 100, largestClockDivisor = 255;

/// Calls `visit(place, name)` for every name of a time base.
template<class Settings, class Visit>
void forTimeBaseNames(Settings &timeBase, const Visit &visit) {
    for (int at = 0; at < clockCount; ++at)
        visit(inRows(cell::firstClock, at), timeBase.clocks[at]);
    for (int at = 0; at < pulseCount; ++at) {
        visit(inPairs(cell::squarePulses, at), timeBase.pulses[at]);
        visit(inPairs(cell::ticks, at), timeBase.ticks[at]);
    }
    visit(cell::clockRegister, timeBase.clockRegister);
    visit(cell::clockPrefix, timeBase.counterPrefix);
    visit(cell::pulseRegister, timeBase.pulseRegister);
    visit(cell::tickRegister, timeBase.tickRegister);
}

/// A quotient with three decimals, cut and not rounded.
QString cutQuotient(double dividend, double divisor) {
    constexpr int thousand = 1000;
    const double thousandths = std::fmod(std::floor(dividend * thousand / divisor), thousand);
    return decimal(std::floor(dividend / divisor)) + u'.' + zeroPadded(int(thousandths), 3);
}

/// The decimals are cut from the seven digits that a `float` is good for: 0.02 is not 0.019.
QString Periodopulso(float period) {
    const float whole = std::floor(period);
    const double fraction = number(QString::number(period - whole, 'g', 7));
    return u"  ( %1.%2 Seg. )"_s.arg(decimal(whole), mid(QString::number(fraction, 'f', 12), 3, 3));
}

} // namespace

QStringList TimeBaseSettings::pulseSources() const {
    QStringList sources{u"No Se Generan Pulsos Periódicos"_s};
    for (int at = 0; at < clockCount && !clocks[at].isEmpty(); ++at)
        sources += decimal(at + 1) + pulsesFromClock + clocks[at];
    return sources;
}

TimeBaseSettings readTimeBase(const Sistema61 &sistema) {
    TimeBaseSettings timeBase{.group = Tareabarrido::buscar(sistema, group::timing),
                              .clockOfPulses = wholeNumber(ofAllGroups(sistema, group::timing))};
    forTimeBaseNames(timeBase, [&sistema](Cell place, QString &name) { name = sistema[place]; });
    for (int clock = 2; clock <= clockCount; ++clock)
        if (const int divisor = rounded(dividerOfClock(sistema, clock));
            divisor > 0 && divisor <= largestClockDivisor)
            timeBase.divisors[clock - 1] = divisor;
    return timeBase;
}

void writeTimeBase(Sistema61 &sistema, const TimeBaseSettings &timeBase) {
    const Sistema61 before = sistema;
    const int source = timeBase.clockOfPulses;
    const QString stored = ofAllGroups(before, group::timing);
    const QString mark = source == 0 ? u"0 Solo Bases de Tiempo"_s
                         : wholeNumber(stored) == source
                             ? stored
                             : readTimeBase(before).pulseSources().value(source, decimal(source));
    markOnlyGroup(sistema, group::timing, timeBase.group, upper(mark));
    forTimeBaseNames(
        timeBase, [&sistema](Cell place, const QString &name) { sistema.set(place, upper(name)); });
    for (int clock = 2; clock <= clockCount; ++clock) {
        const int divisor = timeBase.divisors[clock - 1];
        sistema.set(inRows(cell::secondClockPeriod, clock - 2),
                    divisor == 0 ? QString() : decimal(divisor));
    }
    followClockOfPulses(before, sistema); // it was chosen by the name that it had
}

DivisorList Listadivisores(float frequency, int present) {
    DivisorList list;
    for (int divisor = 1; frequency > 0 && divisor <= largestClockDivisor; ++divisor) {
        const QString hertz = cutQuotient(frequency, divisor);
        const bool offered = divisor > 1 && divisor <= largestOfferedDivisor && number(hertz) > 0;
        if (!offered && divisor != present)
            continue;
        list.divisors += divisor;
        list.captions += u"%1 Hertz...    %2 Seg...    Div =  %3"_s.arg(
            hertz, cutQuotient(divisor, frequency), decimal(divisor));
    }
    return list;
}

TimeBaseRates ratesOf(const Sistema61 &sistema, const TimeBaseSettings &timeBase) {
    TimeBaseRates rates;
    if (timeBase.group == noGroup)
        return rates;
    auto frequency = float(turnsInSecond(sistema, groupRow(timeBase.group)));
    float ofPulses = timeBase.clockOfPulses == 1 ? frequency : 0;
    for (int clock = 2; clock <= clockCount; ++clock) {
        const int divisor = timeBase.divisors[clock - 1];
        rates.choices[clock - 1] = Listadivisores(frequency, divisor);
        if (divisor == 0)
            continue;
        if (clock == timeBase.clockOfPulses) // as its list shows it
            ofPulses = float(number(cutQuotient(frequency, divisor)));
        frequency /= float(divisor);
    }
    if (ofPulses > 0) {
        float period = 1 / ofPulses;
        for (QString &text : rates.pulsePeriods)
            text = Periodopulso(period *= 2);
    }
    return rates;
}
