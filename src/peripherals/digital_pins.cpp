#include "peripherals/digital_pins.h"

#include "build/resources/ports.h"
#include "model/configuration/pin_nature.h"
#include "names/pins.h"
#include "platform/numbers.h"
#include "tasks/tareabarrido.h"

#include <algorithm>

namespace {

/// How a pin works: "6 (1 / N / P)". Its digit has a bit for each of the three in the brackets.
struct Modopin {
    enum Bit { OutputNegated = 1, InputNegated = 2, StartsHigh = 4 };
    static constexpr int length = 13, initialAt = 4, inputAt = 8, outputAt = 12;

    /// A pin that had no code and gets no bit has blanks.
    static QString with(const QString &code, Bit bit, bool on) {
        if (code.isEmpty() && !on)
            return QString(length, u' ');
        const int bits = wholeNumber(code) & (OutputNegated | InputNegated | StartsHigh);
        return left(Listalogport().at(on ? bits | bit : bits & ~bit), length);
    }
};

/// `list`: that of the groups for one direction of the ports.
PortScan readScan(const Sistema61 &sistema, int list, int pin) {
    const QString letter = portLetterOf(sistema, pin);
    const std::optional<Cell> unshared = usersMark(sistema, list, letter);
    PortScan scan{.unshared = unshared && !sistema[*unshared].isEmpty()};
    for (const int each : {fastGroup, normalGroup, slowGroup})
        if (each == fastGroup || !sistema.Interfaz(group::frequency, groupRow(each)).isEmpty())
            scan.byGroup[each] =
                !letter.isEmpty() && sistema.Interfaz(list, groupRow(each)).contains(letter);
    if (scan.unshared)
        scan.clearGroups();
    return scan;
}

void writeScan(Sistema61 &sistema, int list, int pin, const PortScan &scan) {
    const QString letter = portLetterOf(sistema, pin);
    for (const int each : scan.byGroup.keys()) {
        const Cell place{list, groupRow(each)};
        QString letters = sistema[place];
        letters.remove(letter);
        sistema.set(place,
                    Organizapuertos(sistema, scan.byGroup[each] ? letters + letter : letters));
    }
    if (const std::optional<Cell> unshared = usersMark(sistema, list, letter))
        sistema.set(*unshared, scan.unshared ? letter : QString());
}

bool hasPullUp(const Sistema61 &sistema, int pin) {
    return sistema.Interfaz(pin, row::pinNatures).endsWith(u"PULL");
}

/// The nature follows from the names. A pin without any has no code either.
void writeNature(Sistema61 &sistema, int pin, bool pullUp) {
    const auto named = [&](int names) { return !sistema.Interfaz(pin, names).isEmpty(); };
    const QString nature =
        Naturalezapin(named(row::inputLevels) || named(row::inputRises) || named(row::inputFalls),
                      named(row::outputs), pullUp);
    sistema.Interfaz(pin, row::pinNatures, nature);
    if (nature.isEmpty())
        sistema.Interfaz(pin, row::pinCodes, {});
}

} // namespace

void PortScan::propose() {
    if (!unshared && !byGroup.isEmpty() && !byGroup.values().contains(true))
        byGroup[byGroup.contains(normalGroup) ? normalGroup : byGroup.firstKey()] = true;
}

void PortScan::clearGroups() {
    std::ranges::fill(byGroup, false);
}

bool negatesInput(const QString &pinCode) {
    return mid(pinCode, Modopin::inputAt, 1) == u"N";
}

InputPin readInput(const Sistema61 &sistema, int pin) {
    return {.pin = pin,
            .level = sistema.Interfaz(pin, row::inputLevels),
            .rise = sistema.Interfaz(pin, row::inputRises),
            .fall = sistema.Interfaz(pin, row::inputFalls),
            .negated = negatesInput(sistema.Interfaz(pin, row::pinCodes)),
            .pullUp = hasPullUp(sistema, pin),
            .scan = readScan(sistema, group::inputPorts, pin)};
}

OutputPin readOutput(const Sistema61 &sistema, int pin) {
    const QString code = sistema.Interfaz(pin, row::pinCodes);
    const QString initial = mid(code, Modopin::initialAt, 1);
    return {.pin = pin,
            .name = sistema.Interfaz(pin, row::outputs),
            .initial = isNumber(initial) ? wholeNumber(initial) : -1,
            .negated = mid(code, Modopin::outputAt, 1) == u"N",
            .scan = readScan(sistema, group::outputPorts, pin)};
}

void writeInput(Sistema61 &sistema, const InputPin &input) {
    if (input.pin < 0)
        return;
    sistema.Interfaz(input.pin, row::inputLevels, upper(trim(input.level)));
    sistema.Interfaz(input.pin, row::inputRises, upper(trim(input.rise)));
    sistema.Interfaz(input.pin, row::inputFalls, upper(trim(input.fall)));
    const Cell code{input.pin, row::pinCodes};
    sistema.set(code, Modopin::with(sistema[code], Modopin::InputNegated, input.negated));
    writeNature(sistema, input.pin, input.pullUp);
    writeScan(sistema, group::inputPorts, input.pin, input.scan);
}

void writeOutput(Sistema61 &sistema, const OutputPin &output) {
    if (output.pin < 0)
        return;
    sistema.Interfaz(output.pin, row::outputs, upper(trim(output.name)));
    const Cell code{output.pin, row::pinCodes};
    sistema.set(code, Modopin::with(sistema[code], Modopin::OutputNegated, output.negated));
    if (output.initial >= 0)
        sistema.set(code, Modopin::with(sistema[code], Modopin::StartsHigh, output.initial == 1));
    writeNature(sistema, output.pin, hasPullUp(sistema, output.pin));
    writeScan(sistema, group::outputPorts, output.pin, output.scan);
}

QString nameOfPin(const Sistema61 &sistema, int pin) {
    for (const int names : {row::inputLevels, row::inputRises, row::inputFalls, row::outputs})
        if (const QString name = sistema.Interfaz(pin, names); !name.isEmpty())
            return name;
    return {};
}

QStringList pinsWithoutOptions(const Sistema61 &before, const Sistema61 &now) {
    const QStringList pins = Listapines(now);
    QStringList found;
    for (int pin = 0; pin < pins.size(); ++pin)
        if (now.Interfaz(pin, row::pinNatures).isEmpty()
            && wholeNumber(before.Interfaz(pin, row::pinCodes))
                   > wholeNumber(now.Interfaz(pin, row::pinCodes)))
            found += pins[pin];
    return found;
}

QString portLetterOf(const Sistema61 &sistema, int pin) {
    constexpr int letterAt = 5; // "PORTB3_B3"
    return mid(Listapines(sistema).value(pin), letterAt, 1);
}

QString Organizapuertos(const Sistema61 &sistema, const QString &letters) {
    QStringList names{u"Z"_s};
    for (const Port &port : portsOf(sistema))
        names.append(port.suffix);
    names.removeIf([&](const QString &name) { return name.isEmpty() || !letters.contains(name); });
    return names.join(u',');
}
