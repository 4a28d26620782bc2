#include "build/resources/ports.h"
#include "build/templates/alias_peripherals.h"

#include <QSet>

void addPortNames(const Sistema61 &sistema, AliasTable &aliases) {
    for (const Port &port : portsOf(sistema)) {
        for (const auto &[name, label] : imagesOf(sistema, port))
            aliases.addBracketed(name, label);

        const auto addRegister = [&](Cell address, const QString &prefix, const QString &label) {
            if (!sistema.Interfaz(address.cell + port.number, address.row).isEmpty())
                aliases.addBracketed(prefix + u'_' + port.suffix, label + port.suffix + u'_');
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
                aliases.addBracketed(sistema[kind.prefix] + suffix, kind.label.toString()
                                                                        + ReadingGroup::fastLetter
                                                                        + letters[port] + u'_');
    }
}

void addPinNames(const Sistema61 &sistema, AliasTable &aliases) {
    const QList<ReadingGroup> groups = readingGroups(sistema);
    const QList<Port> ports = portsOf(sistema);
    const auto forEachName = [&](const auto &add) {
        for (const Port &port : ports)
            for (const PortPin &pin : port.pins)
                for (const PinKind &kind : pinKinds)
                    if (const QString &name = sistema.Interfaz(pin.number, kind.row);
                        !name.isEmpty())
                        add(kind, pin, name, left(port.suffix, 1) + u'_');
    };
    // Blocks have inputs with the letter of a group, so an output may share their bare name.
    QSet<QString> outputs;
    forEachName(
        [&](const PinKind &kind, const PortPin &pin, const QString &name, const QString &ending) {
            if (!kind.isInput) {
                aliases.add(name, pin.bit + u',' + kind.label.toString() + ending);
                outputs.insert(name);
                return;
            }
            for (const ReadingGroup &group : groups)
                if (group.reads(pin))
                    aliases.add(name + u'_' + group.letter,
                                pin.bit + u',' + kind.label.toString() + group.letter + ending);
        });
    forEachName([&](const PinKind &kind, const PortPin &pin, const QString &name,
                    const QString &ending) {
        if (kind.isInput && !outputs.contains(name))
            aliases.add(name,
                        pin.bit + u',' + kind.label.toString() + ReadingGroup::fastLetter + ending);
    });
}
