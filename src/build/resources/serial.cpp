#include "build/resources/serial.h"

#include "build/resources/clocks.h"
#include "platform/numbers.h"

#include <QRegularExpression>

#include <algorithm>
#include <cmath>
#include <limits>

namespace {

/// Kinds of serial modules by how they divide their clock. Chip libraries may name others.
enum Module { None = 0, ThirteenBits = 16, BusClock = 32, ChosenClock = 64 };

struct ModuleClock {
    Cell source;
    int divider;
    int codeOffset = 0;
};

ModuleClock moduleClock(const Sistema61 &sistema, int module, Cell registerValue) {
    constexpr int divider = 64, finerDivider = 16;
    constexpr int secondPortBit = 128;
    if (module == ThirteenBits)
        return {cell::busFrequency, finerDivider};
    if (module == BusClock)
        return {cell::busFrequency, divider};
    if (module != ChosenClock && registerValue.row == row::secondSerialPort)
        return {cell::busFrequency, finerDivider, secondPortBit};
    const bool fromBus = sistema[cell::configRegister2].endsWith(u'1');
    return {fromBus ? cell::busFrequency : cell::oscillator, divider};
}

/// The register code of the divisor that serves an ideal one: a prescaler in bits 4 and 5, a power
/// of two in bits 0 to 2.
int divisorCode(int ideal) {
    struct Step {
        int from, code;
    };
    static constexpr Step steps[] = {
        {1, 0},    {2, 1},    {3, 16},   {4, 32},   {5, 17},   {7, 33},   {10, 18},
        {13, 48},  {14, 34},  {20, 19},  {25, 49},  {29, 35},  {40, 20},  {50, 50},
        {58, 36},  {80, 21},  {100, 51}, {116, 37}, {160, 22}, {200, 52}, {232, 38},
        {320, 23}, {400, 53}, {464, 39}, {672, 54}, {1249, 55}};
    constexpr int unreachable = 17;
    const auto next =
        std::upper_bound(std::begin(steps), std::end(steps), ideal,
                         [](int value, const Step &step) { return value < step.from; });
    return next == std::begin(steps) ? unreachable : std::prev(next)->code;
}

int divisorOf(int code) {
    constexpr int prescalers[] = {1, 3, 4, 13};
    return prescalers[code >> 4] << (code & 7);
}

} // namespace

int serial::clocksInBit(int code) {
    constexpr int fixedDivider = 64, registerBits = 0x37;
    return fixedDivider * divisorOf(code & registerBits);
}

QStringList serial::frameEntries(const Sistema61 &sistema, int row) {
    QStringList entries;
    for (int cell = 0; cell < listLength && !sistema.Interfaz(cell, row).startsWith(u"FF"); ++cell)
        entries.append(trim(sistema.Interfaz(cell, row)));
    while (!entries.isEmpty() && entries.last().isEmpty())
        entries.removeLast();
    return entries;
}

bool serial::hasFrameTables(const Sistema61 &sistema) {
    // "06 DATOS RTX" or a variable; but "6", "6 {ASCII}" and a constant are characters.
    static const QRegularExpression item(u"^(0[0-7]|[^\\d(])"_s);
    const QStringList received = frameEntries(sistema, row::serialReceive);
    const QStringList sent = frameEntries(sistema, row::serialTransmit);
    return received.size() > 2 || sent.size() > 1 || !(received + sent).filter(item).isEmpty();
}

QString Calculabaudios(Sistema61 &sistema, const QString &rate, Cell registerValue,
                       Prompts &prompts) {
    constexpr double lowestBus = 100'000;
    const bool hasClock =
        number(sistema[cell::busFrequency]) >= lowestBus || Calculafrecuencias(sistema, prompts);
    const int module = wholeNumber(sistema[cell::serialModule]);
    const ModuleClock clock = moduleClock(sistema, module, registerValue);
    const int input = rounded(double(wholeNumber(sistema[clock.source])) / clock.divider);
    if (!hasClock || module == None || input <= 0) {
        sistema.set(registerValue, u"0"_s);
        return u"1"_s;
    }

    const int asked = wholeNumber(rate);
    const int wanted = asked == 0 ? 1 : asked;
    const int ideal = rounded(double(input) / wanted);
    int reached = 0;
    if (module == ThirteenBits) {
        constexpr int largestDivisor = 8191;
        reached = input / std::clamp(ideal, 1, largestDivisor);
        sistema.set(registerValue, decimal(input / reached));
    } else {
        const int code = divisorCode(ideal);
        reached = input / divisorOf(code);
        sistema.set(registerValue, decimal(code + clock.codeOffset));
    }

    constexpr int largestError = std::numeric_limits<qint16>::max();
    const double error = std::abs(double(reached) - wanted) / wanted * 100;
    return decimal(wanted) + u"    :    "_s + decimal(std::min(largestError, wholePart(error)))
           + u" %"_s;
}

void Organizaseriales(Sistema61 &sistema) {
    struct Group {
        int row;
        Cell granted;
    };
    static constexpr Group groups[] = {{row::fastGroup, cell::fastCommunication},
                                       {row::normalGroup, cell::normalCommunication},
                                       {row::slowGroup, cell::slowCommunication}};

    QString offered = sistema[cell::communicationPorts];
    QString all;
    for (const Group &group : groups) {
        const Cell wantedPorts{group::communication, group.row};
        const QString wanted = trim(sistema[wantedPorts]);
        QString granted;
        for (qsizetype i = 0; i < wanted.size(); i += 2) {
            const qsizetype place = offered.indexOf(wanted[i]);
            if (place < 0)
                continue;
            granted += wanted[i];
            granted += u',';
            if (group.row != row::slowGroup)
                offered.remove(place, 1);
        }
        sistema.set(group.granted, granted);
        sistema.set(wantedPorts, granted.chopped(granted.isEmpty() ? 0 : 1));
        all += granted;
    }
    sistema.set(cell::allCommunication, all);
}
