#include "components/port_bytes.h"

#include "build/resources/scan_groups.h"
#include "components/new_pins.h"
#include "components/pin_records.h"
#include "components/pin_scan.h"
#include "names/listing.h"
#include "names/pins.h"
#include "peripherals/wiring.h"

namespace {

/// What is written there only reaches outputs.
bool concerns(const PortByte &byte, int namesRow) {
    return byte.names != row::outputs || namesRow == row::outputs;
}

/// The names of the pins that the byte is made of, where `isMeant` says so of their cells.
template<typename Predicate>
QStringList namesIn(const Sistema61 &sistema, const PortByte &byte, const Predicate &isMeant) {
    QStringList names;
    for (const PortPin &pin : byte.port.pins)
        for (const PinKind &kind : pinKinds)
            if (const Cell place{pin.number, kind.row};
                concerns(byte, kind.row) && !sistema[place].isEmpty() && isMeant(place))
                names += sistema[place];
    return names;
}

QString changeOf(const Pasting &paste, const PortByte &byte) {
    const QStringList pins = Listapines(paste.target.sistema);
    QSet<int> own;
    QStringList missing;
    for (const Registroconfiguracion &name : paste.component.Configobjetos) {
        const QString pin = paste.valueOf(name.pin());
        if (name.kind != recordKind::digital || name.mode != Registroconfiguracion::Mode::Pin
            || !concerns(byte, namesRowOf(name)) || !pinOfText(pin).startsWith(byte.port.suffix))
            continue;
        const int place = placeOfPin(paste, name);
        if (place >= 0 && pins.value(place) == pin)
            own += place;
        else
            missing += paste.valueOf(name.number) + u" en "_s + pinOfText(pin);
    }
    const QStringList others =
        namesIn(paste.before, byte, [&own](Cell place) { return !own.contains(place.cell); });

    missing.removeDuplicates(); // of an input that several groups read
    QStringList changes;
    if (!others.isEmpty())
        changes += u"con "_s + others.join(u", "_s);
    if (!missing.isEmpty())
        changes += u"sin "_s + missing.join(u", "_s);
    return changes.join(u", "_s);
}

/// The program's own bytes, which reach pins of the component now.
QStringList widenedPortBytes(const Pasting &paste, const QStringList &bytesBrought) {
    const Programa61 &programa = paste.target.programa;
    QStringList bytes, seen = bytesBrought;
    for (int row = 1; row <= programa.Cantidadmain(); ++row)
        for (int index = 0; index < Programa61::operandCount; ++index) {
            const QString operand = programa.Main(Programa61::OperandValue + index, row);
            if (!operand.startsWith(u'[') || seen.contains(operand))
                continue;
            seen += operand;
            const std::optional<PortByte> byte = findPortByte(paste.target.sistema, operand);
            if (!byte)
                continue;
            const QStringList names = namesIn(paste.target.sistema, *byte, [&paste](Cell place) {
                return paste.before[place].isEmpty();
            });
            if (!names.isEmpty())
                bytes += operand + u": con "_s + names.join(u", ");
        }
    return bytes;
}

} // namespace

std::optional<PortByte> findPortByte(const Sistema61 &sistema, const QString &operand) {
    for (const Port &port : portsOf(sistema)) {
        const QString ending = u'_' + port.suffix;
        if (operand == bracketed(u"PUERTO"_s + ending))
            return PortByte{port};
        for (const PinKind &kind : pinKinds) {
            if (!kind.isInput && operand == bracketed(sistema[kind.prefix] + ending))
                return PortByte{port, kind.row};
            for (const int group : scanGroups)
                if (operand == bracketed(sistema[kind.prefix] + groupSuffix(group) + ending))
                    return PortByte{port, kind.row, group};
        }
    }
    return {};
}

QStringList changedPortBytes(const Pasting &paste) {
    QStringList bytes, bytesBrought;
    for (const Registroconfiguracion &record : paste.component.Configobjetos) {
        if (record.kind != recordKind::system)
            continue;
        bytesBrought += record.value;
        const std::optional<PortByte> byte = findPortByte(paste.target.sistema, record.value);
        if (const QString change = byte ? changeOf(paste, *byte) : QString(); !change.isEmpty())
            bytes += record.value + u": "_s + change;
    }
    return bytes + widenedPortBytes(paste, bytesBrought);
}
