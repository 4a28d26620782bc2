#include "build/resources/ports.h"

#include "build/resources/scan_groups.h"
#include "platform/numbers.h"

#include <algorithm>

namespace {

QList<ReadingGroup> readingGroupsThat(const Sistema61 &sistema, bool run) {
    const auto ports = [&](int row) {
        return isRunning(sistema, row) == run ? sistema.Interfaz(group::inputPorts, row)
                                              : QString();
    };
    return {{ReadingGroup::fastLetter, ports(row::fastGroup)},
            {u'N', ports(row::normalGroup)},
            {u'L', ports(row::slowGroup)}};
}

} // namespace

bool hasOption(const Sistema61 &sistema, int pin, PinOption option) {
    return wholeNumber(sistema.Interfaz(pin, row::pinCodes)) & option;
}

std::optional<int> groupWithPort(const Sistema61 &sistema, int list, const QString &port,
                                 const QList<int> &groups) {
    for (const int group : groups)
        if (group == byRoutine
                ? isLeftToRoutine(sistema, list, port)
                : isRunning(sistema, group) && sistema.Interfaz(list, group).contains(port))
            return group;
    return {};
}

QList<Port> portsOf(const Sistema61 &sistema) {
    constexpr int letterPosition = 3; // "0_A0": bit and name
    QList<Port> ports;
    int pin = 0;
    bool present = true;
    for (int number = 0; number < portCount; ++number) {
        Port port{number, sistema[inPairs(cell::portSuffixes, number)], {}};
        const QString bits = sistema[inRows(cell::portBits, number)];
        present = present && !bits.isEmpty();
        if (present)
            for (const QString &entry : bits.split(u','))
                if (pin < Port::mostPins)
                    port.pins.append({pin++, left(entry, 1), mid(entry, letterPosition, 1)});
        ports.append(port);
    }
    return ports;
}

std::optional<Cell> usersMark(const Sistema61 &sistema, int list, const QString &port) {
    const Cell first = list == group::inputPorts ? cell::usedInputPorts : cell::usedOutputPorts;
    for (const Port &each : portsOf(sistema))
        if (!port.isEmpty() && each.suffix == port)
            return Cell{first.cell, first.row + each.number};
    return {};
}

bool isLeftToRoutine(const Sistema61 &sistema, int list, const QString &port) {
    const std::optional<Cell> mark = usersMark(sistema, list, port);
    return mark && !sistema[*mark].isEmpty() && std::ranges::none_of(scanGroups, [&](int group) {
               return isRunning(sistema, group) && sistema.Interfaz(list, group).contains(port);
           });
}

QMap<QString, int> writingGroups(const Sistema61 &sistema) {
    QMap<QString, int> groups;
    for (const Port &port : portsOf(sistema))
        for (const PortPin &pin : port.pins)
            if (const auto group =
                    groupWithPort(sistema, group::outputPorts, pin.port,
                                  {byRoutine, row::fastGroup, row::normalGroup, row::slowGroup}))
                groups[sistema.Interfaz(pin.number, row::outputs)] = *group;
    groups.remove({});
    return groups;
}

QList<ReadingGroup> readingGroups(const Sistema61 &sistema) {
    QList<ReadingGroup> groups = readingGroupsThat(sistema, true);
    for (int port = 0; port < portCount; ++port)
        groups.front().ports +=
            sistema.Interfaz(cell::usedInputPorts.cell, cell::usedInputPorts.row + port);
    return groups;
}

QList<ReadingGroup> absentReadingGroups(const Sistema61 &sistema) {
    return readingGroupsThat(sistema, false);
}

QList<PortImage> imagesOf(const Sistema61 &sistema, const Port &port, Images which) {
    const auto anyPin = [&](const PinKind &kind, const ReadingGroup *group) {
        return which == Images::All
               || std::any_of(port.pins.begin(), port.pins.end(), [&](const PortPin &pin) {
                      return !sistema.Interfaz(pin.number, kind.row).isEmpty()
                             && (!group || group->reads(pin));
                  });
    };
    const QList<ReadingGroup> groups = readingGroups(sistema);
    QList<PortImage> images;
    for (const PinKind &kind : pinKinds) {
        const QString prefix = sistema[kind.prefix] + u'_', label = kind.label.toString();
        if (!kind.isInput && anyPin(kind, nullptr))
            images.append({prefix + port.suffix, label + port.suffix + u'_'});
        if (kind.isInput)
            for (const ReadingGroup &group : groups)
                if (anyPin(kind, &group))
                    images.append({prefix + group.letter + u'_' + port.suffix,
                                   label + group.letter + port.suffix + u'_'});
    }
    return images;
}
