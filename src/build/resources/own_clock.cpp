#include "build/resources/own_clock.h"

#include "build/resources/scan_groups.h"
#include "build/resources/scan_tasks.h"
#include "build/resources/timer_plan.h"
#include "model/configuration/repeated_names.h"
#include "model/configuration/symbol_areas.h"
#include "model/program/name_uses.h"
#include "model/program/pin_options.h"
#include "model/program/undo_ring.h"
#include "platform/numbers.h"

#include <QRegularExpression>

#include <algorithm>
#include <array>
#include <cmath>

namespace {

const QString clockBit = u",CLOCK_"_s, timeMark = u"....["_s, separatorOfSeconds = u" = "_s;

/// 0: it counts by none.
int clockIn(const QString &operand) {
    const int clock = operand.endsWith(clockBit)   ? wholeNumber(left(operand, 1))
                      : operand.contains(timeMark) ? wholeNumber(right(operand, 1))
                                                   : 0;
    return clock <= clockCount ? clock : 0;
}

Cell nameOfClock(int clock) {
    return {cell::firstClock.cell + clock - 1, cell::firstClock.row};
}

bool takesAsLong(const CountedClock &clock, double seconds) {
    constexpr double exact = 0.001;
    return seconds > 0 && std::abs(clock.seconds - seconds) <= exact * seconds;
}

/// Programs may give one name to clocks that take different times.
bool isSameClock(const Sistema61 &sistema, const CountedClock &wanted, int clock) {
    return sistema[nameOfClock(clock)] == wanted.name
           && areAlike(secondsOfClock(sistema, clock), wanted.seconds);
}

/// 0: the program has no such clock.
int findClock(const Sistema61 &sistema, const CountedClock &wanted, int number) {
    if (wanted.name.isEmpty() || isSameClock(sistema, wanted, number))
        return number;
    for (int clock = 1; clock <= clockCount; ++clock)
        if (isSameClock(sistema, wanted, clock))
            return clock;
    if (takesAsLong(wanted, secondsOfClock(sistema, number)))
        return number;
    for (int clock = 1; clock <= clockCount; ++clock)
        if (takesAsLong(wanted, secondsOfClock(sistema, clock)))
            return clock;
    return 0;
}

/// How many periods make up the time of a clock. 0: none of the divisors does.
int divisorFor(const CountedClock &wanted, double period, int smallest) {
    constexpr int largest = 255;
    const int divisor = period > 0 ? int(std::lround(wanted.seconds / period)) : 0;
    const bool fits =
        divisor >= smallest && divisor <= largest && takesAsLong(wanted, period * divisor);
    return fits ? divisor : 0;
}

/// Behind the others, each of which divides the one before it. Where no divisor gives its time, it
/// has none, and the build asks for one. 0: all clocks are in use.
int addClock(Sistema61 &sistema, const CountedClock &wanted) {
    int last = clockCount;
    while (last > 1 && sistema[nameOfClock(last)].isEmpty() && dividerOfClock(sistema, last) == 0)
        --last;
    if (last == clockCount)
        return 0;
    sistema.set(nameOfClock(last + 1), wanted.name);
    sistema.set(inRows(cell::secondClockPeriod, last - 1),
                decimal(divisorFor(wanted, secondsOfClock(sistema, last), 2)));
    return last + 1;
}

/// Gives whatever counts by a clock to `change`.
void changeTimes(Programa61 &programa, Sistema61 &sistema, UndoRing &undo,
                 const ValueChange &change) {
    changeOperands(programa, change);
    for (int entry = 0; entry < Capacidadsimbolos(SymbolArea::Constants); ++entry)
        if (const auto [name, value] = symbolAt(sistema, SymbolArea::Constants, entry);
            clockIn(value) > 0)
            setSymbol(sistema, SymbolArea::Constants, entry, {name, change(value)});
    undo.changeOperands(change);
}

/// The value of a constant: as many times of this clock.
QString timesOf(const Sistema61 &sistema, const QString &value, int clock) {
    return value.section(timeMark, 0, 0) + timeMark + sistema[nameOfClock(clock)] + u"] / "_s
           + decimal(clock);
}

/// Constants have the name of their clock: "25....[5 SEG.] / 4". They go where that name is given
/// anew, and tell what their clock is called by now.
void followNamedClocks(const Sistema61 &before, Sistema61 &sistema) {
    const auto isRenamed = [&](int clock) {
        const Cell name = nameOfClock(clock);
        return !sistema[name].isEmpty() && sistema[name] != before[name];
    };
    for (int entry = 0; entry < Capacidadsimbolos(SymbolArea::Constants); ++entry) {
        const auto [name, value] = symbolAt(sistema, SymbolArea::Constants, entry);
        int own = clockIn(value);
        if (own == 0)
            continue;
        for (int clock = clockCount; clock > 0; --clock)
            if (isRenamed(clock)
                && value.contains(timeMark + sistema[nameOfClock(clock)] + u"] / "_s))
                own = clock;
        if (isRenamed(own))
            setSymbol(sistema, SymbolArea::Constants, entry, {name, timesOf(sistema, value, own)});
    }
}

} // namespace

CountedClock CountedClock::in(const QString &operand, const Sistema61 &sistema) {
    const int clock = clockIn(operand);
    return clock == 0 ? CountedClock()
                      : CountedClock{sistema[nameOfClock(clock)], secondsOfClock(sistema, clock)};
}

CountedClock CountedClock::parse(const QString &text) {
    const qsizetype end = text.lastIndexOf(separatorOfSeconds);
    return end < 0 ? CountedClock()
                   : CountedClock{text.first(end),
                                  number(text.sliced(end + separatorOfSeconds.size()))};
}

QString CountedClock::text() const {
    return name.isEmpty() ? QString()
                          : name + separatorOfSeconds + QString::number(seconds, 'g', 6);
}

bool areAlike(double seconds, double others) {
    constexpr double share = 0.05;
    return seconds == 0 || others == 0 || std::abs(others - seconds) <= share * seconds;
}

double secondsOfClock(const Sistema61 &sistema, int clock) {
    double turns = 0; // of the group that they count
    for (const int group : scanGroups)
        if (!sistema.Interfaz(group::timing, group).isEmpty())
            turns = turnsInSecond(sistema, group);
    if (turns <= 0 || (clock > 1 && dividerOfClock(sistema, clock) == 0))
        return 0;
    double seconds = 1 / turns;
    for (int each = 2; each <= clock; ++each)
        if (const double divisor = dividerOfClock(sistema, each); divisor > 0)
            seconds *= divisor;
    return seconds;
}

QList<TimeBit> timeBits(const Sistema61 &sistema) {
    const int clockOfPulses = wholeNumber(ofAllGroups(sistema, group::timing));
    QList<TimeBit> bits;
    double ofPulses = 0;
    for (int clock = 1; clock <= clockCount; ++clock)
        if (const double seconds = secondsOfClock(sistema, clock); seconds > 0) {
            bits.append({sistema[nameOfClock(clock)], seconds, clock});
            if (clock == clockOfPulses)
                ofPulses = seconds;
        }
    for (int bit = 0; bit < pulseCount && ofPulses > 0; ++bit) {
        ofPulses *= 2;
        for (const Cell first : {cell::squarePulses, cell::ticks})
            bits.append({sistema[inPairs(first, bit)], ofPulses});
    }
    return bits;
}

double secondsToldBy(const QString &name) {
    static const QRegularExpression alone(
        uR"(^(?:UNA? )?((?:SEG|MIN|HORA|D[IÍ]A)(?:UNDO|UTO)?S?\.?)$)"_s);
    if (const QRegularExpressionMatch one = alone.match(name); one.hasMatch())
        return secondsToldBy(u"1 "_s + one.captured(1));
    static const QRegularExpression time(
        uR"(^\D*(?<![.,])(\d+(?:[.,]\d+)?)(?:/(\d+))? ?(MSEG|MILISEG|MS|SEG|MIN|HORA|HR?|D[IÍ]A))"
        uR"((?:UND|UT)?O?S?(?!\p{L}| Y )\D*$)"_s);
    constexpr std::pair<QStringView, double> units[] = {
        {u"MIN", 60}, {u"M", 0.001}, {u"S", 1}, {u"H", 3600}, {u"D", 86400}};
    const QRegularExpressionMatch match = time.match(name);
    const double parts = match.hasCaptured(2) ? number(match.captured(2)) : 1;
    const double figure = number(match.captured(1).replace(u',', u'.'));
    for (const auto &[unit, seconds] : units)
        if (match.captured(3).startsWith(unit) && parts > 0)
            return figure / parts * seconds;
    return 0;
}

bool isClockOfBlocks(const Sistema61 &sistema, const Programa61 &programa, int clock) {
    const QString chosen = decimal(clock) + clockBit;
    for (int row = 1; row <= programa.Cantidadmain(); ++row) {
        const bool hasOther = hasClock(programa, row) && hasClockOfConstant(sistema, programa, row);
        if (hasOther && clockOf(sistema, programa, row) == clock)
            return true;
        for (int operand = 0; !hasOther && operand < Programa61::operandCount; ++operand)
            if (programa.Main(Programa61::OperandValue + operand, row) == chosen)
                return true;
    }
    return false;
}

bool isClockUsed(const Sistema61 &sistema, const Programa61 &programa, int clock) {
    for (int entry = 0; entry < Capacidadsimbolos(SymbolArea::Constants); ++entry)
        if (clockIn(symbolAt(sistema, SymbolArea::Constants, entry).companion) == clock)
            return true;
    return isClockOfBlocks(sistema, programa, clock);
}

void followClockOfPulses(const Sistema61 &before, Sistema61 &sistema) {
    const QString separator = upper(pulsesFromClock);
    for (const int group : scanGroups) {
        const Cell mark{group::timing, group};
        const int clock = wholeNumber(sistema[mark]);
        QString name = sistema[mark].section(separator, 1);
        if (clock < 1 || clock > clockCount || name == sistema[nameOfClock(clock)])
            continue;
        if (const QString &was = before[nameOfClock(clock)]; !was.isEmpty())
            name = was;
        int own = clock;
        for (int each = 1; each <= clockCount && !name.isEmpty(); ++each)
            if (sistema[nameOfClock(each)] == name)
                own = each;
        if (const QString &present = sistema[nameOfClock(own)]; !present.isEmpty())
            name = present;
        sistema.set(mark, decimal(own) + separator + name);
    }
}

void followMovedClocks(const Sistema61 &before, Programa61 &programa, Sistema61 &sistema,
                       UndoRing &undo) {
    std::array<bool, clockCount + 1> isMoved{};
    for (int clock = 1; clock <= clockCount; ++clock) {
        const QString &name = before[nameOfClock(clock)];
        if (name.isEmpty() || name == sistema[nameOfClock(clock)])
            continue;
        for (int other = 1; other <= clockCount; ++other)
            isMoved[std::size_t(clock)] |= name == sistema[nameOfClock(other)];
    }
    if (std::ranges::find(isMoved, true) != isMoved.end())
        changeTimes(programa, sistema, undo, [&](const QString &value) {
            return isMoved[std::size_t(clockIn(value))]
                       ? withOwnClock(sistema, value, {before[nameOfClock(clockIn(value))]})
                       : value;
        });
    followNamedClocks(before, sistema);
    followClockOfPulses(before, sistema);
}

void keepTimesOfClocks(const Sistema61 &reference, Sistema61 &sistema) {
    for (int clock = 2; clock <= clockCount; ++clock) {
        const CountedClock wanted{reference[nameOfClock(clock)], secondsOfClock(reference, clock)};
        const double present = secondsOfClock(sistema, clock);
        if (wanted.name != sistema[nameOfClock(clock)] || present == 0
            || takesAsLong(wanted, present))
            continue;
        const double period = present / dividerOfClock(sistema, clock);
        if (const int divisor = divisorFor(wanted, period, 1); divisor > 0)
            sistema.set(inRows(cell::secondClockPeriod, clock - 2), decimal(divisor));
    }
}

void followReplacedClocks(const Sistema61 &before, Programa61 &programa, Sistema61 &sistema,
                          UndoRing &undo) {
    changeTimes(programa, sistema, undo, [&](const QString &value) {
        return withOwnClock(sistema, value, CountedClock::in(value, before));
    });
}

QString withOwnClock(Sistema61 &sistema, const QString &operand, const CountedClock &theirs) {
    const int number = clockIn(operand);
    if (number == 0)
        return operand;
    CountedClock wanted = theirs;
    int own = findClock(sistema, wanted, number);
    if (own == 0 && findName(sistema, wanted.name)) {
        wanted.name = u"RELOJ_%1SEG"_s.arg(QString::number(wanted.seconds, 'g', 6));
        own = findClock(sistema, wanted, number);
    }
    if (own == number)
        return operand;
    if (own == 0)
        own = addClock(sistema, wanted);
    const QString missing = u'[' + wanted.name + u']'; // as the build names it
    if (operand.endsWith(clockBit))
        return own == 0 ? missing : decimal(own) + clockBit;
    return own == 0 ? operand.section(timeMark, 0, 0) + timeMark.chopped(1) + missing
                    : timesOf(sistema, operand, own);
}
