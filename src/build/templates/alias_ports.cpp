#include "build/resources/scan_groups.h"
#include "build/templates/alias_peripherals.h"

#include <algorithm>

namespace {

constexpr int pinCount = 36;

/// The names that a pin can have: what it is now, its rises and falls since the last scan, and what
/// is written to it. A port keeps one register for each kind.
struct PinKind {
    int row; ///< names of the pins
    Cell prefix;
    QString label;
    bool isInput = true;
};

const PinKind pinKinds[] = {
    {row::inputLevels, cell::inputPrefix, u"ENT"_s},
    {row::outputs, cell::outputPrefix, u"SALE"_s, false},
    {row::inputRises, cell::risingPrefix, u"FLA"_s},
    {row::inputFalls, cell::fallingPrefix, u"FLD"_s},
};

constexpr QChar fastLetter = u'R';

/// Every scan group that reads a port has its inputs in registers of its own.
struct ScanGroup {
    QChar letter;
    QString ports; ///< letters of the ports that it reads
};

struct Pin {
    int number;
    QString bit;
    QString port; ///< letter that the scan groups know its port by
};

struct Port {
    int number;
    QString suffix;
    QList<Pin> pins;
};

QList<ScanGroup> readingGroups(const Sistema61 &sistema) {
    const auto ports = [&](int row) { return sistema.Interfaz(group::inputPorts, row); };
    QList<ScanGroup> groups{{fastLetter, ports(row::fastGroup)},
                            {u'N', ports(row::normalGroup)},
                            {u'L', ports(row::slowGroup)}};
    for (int port = 0; port < portCount; ++port)
        groups.front().ports +=
            sistema.Interfaz(cell::usedInputPorts.cell, cell::usedInputPorts.row + port);
    return groups;
}

/// The six ports. Their pins are numbered through, "0_A0,1_A1": bit and name of each, up to the
/// first port that the chip lacks.
QList<Port> portsOf(const Sistema61 &sistema) {
    constexpr int letterPosition = 3;
    QList<Port> ports;
    int pin = 0;
    bool present = true;
    for (int number = 0; number < portCount; ++number) {
        Port port{number, sistema[inPairs(cell::portSuffixes, number)], {}};
        const QString &bits = sistema.Interfaz(cell::portBits.cell + number, cell::portBits.row);
        present = present && !bits.isEmpty();
        if (present)
            for (const QString &entry : bits.split(u','))
                if (pin < pinCount)
                    port.pins.append({pin++, left(entry, 1), mid(entry, letterPosition, 1)});
        ports.append(port);
    }
    return ports;
}

bool reads(const ScanGroup &group, const Pin &pin) {
    return !pin.port.isEmpty() && group.ports.contains(pin.port);
}

} // namespace

void addPortNames(const Sistema61 &sistema, AliasTable &aliases) {
    const QList<ScanGroup> groups = readingGroups(sistema);
    for (const Port &port : portsOf(sistema)) {
        const QString ending = port.suffix + u'_';
        const auto anyPin = [&](const PinKind &kind, const ScanGroup *group) {
            return std::any_of(port.pins.begin(), port.pins.end(), [&](const Pin &pin) {
                return !sistema.Interfaz(pin.number, kind.row).isEmpty()
                       && (!group || reads(*group, pin));
            });
        };
        for (const PinKind &kind : pinKinds) {
            const QString &prefix = sistema[kind.prefix];
            if (!kind.isInput && anyPin(kind, nullptr))
                aliases.addBracketed(prefix + u'_' + port.suffix, kind.label + ending);
            if (kind.isInput)
                for (const ScanGroup &group : groups)
                    if (anyPin(kind, &group))
                        aliases.addBracketed(prefix + u'_' + group.letter + u'_' + port.suffix,
                                             kind.label + group.letter + ending);
        }

        const auto addRegister = [&](Cell address, const QString &prefix, const QString &label) {
            if (!sistema.Interfaz(address.cell + port.number, address.row).isEmpty())
                aliases.addBracketed(prefix + u'_' + port.suffix, label + ending);
        };
        if (!port.pins.isEmpty()) {
            addRegister(cell::directionAddress, sistema[cell::directionPrefix], u"DDR"_s);
            addRegister(cell::pullUpAddress, sistema[cell::pullUpPrefix], u"PUE"_s);
        }
        addRegister(cell::portAddress, u"PORT"_s, u"PORT"_s);
    }
}

void addInputRegisterNames(const Sistema61 &sistema, AliasTable &aliases) {
    constexpr QStringView letters = u"ABCD";
    for (int port = 0; port < letters.size(); ++port) {
        const QString &suffix = sistema[inPairs(cell::portSuffixes, port)];
        if (suffix.isEmpty())
            continue;
        for (const PinKind &kind : pinKinds)
            if (kind.isInput)
                aliases.addBracketed(sistema[kind.prefix] + suffix,
                                     kind.label + fastLetter + letters[port] + u'_');
    }
}

void addPinNames(const Sistema61 &sistema, AliasTable &aliases) {
    const QList<ScanGroup> groups = readingGroups(sistema);
    const QList<Port> ports = portsOf(sistema);
    const auto forEachName = [&](const auto &add) {
        for (const Port &port : ports)
            for (const Pin &pin : port.pins)
                for (const PinKind &kind : pinKinds)
                    if (const QString &name = sistema.Interfaz(pin.number, kind.row);
                        !name.isEmpty())
                        add(kind, pin, name, left(port.suffix, 1) + u'_');
    };
    forEachName(
        [&](const PinKind &kind, const Pin &pin, const QString &name, const QString &ending) {
            if (!kind.isInput)
                aliases.add(name, pin.bit + u',' + kind.label + ending);
            else
                for (const ScanGroup &group : groups)
                    if (reads(group, pin))
                        aliases.add(name + u'_' + group.letter,
                                    pin.bit + u',' + kind.label + group.letter + ending);
        });
    forEachName(
        [&](const PinKind &kind, const Pin &pin, const QString &name, const QString &ending) {
            if (kind.isInput)
                aliases.add(name, pin.bit + u',' + kind.label + fastLetter + ending);
        });
}
