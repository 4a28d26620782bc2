#include "build/resources/whole_ports.h"

#include "build/resources/scan_groups.h"
#include "platform/text.h"

namespace {

/// Pins of the byte that have other names here than in the other program, or are negated in one of
/// both, which the port itself does not show.
QStringList otherPins(const Sistema61 &sistema, const Sistema61 &other, const PortByte &byte) {
    const auto isNegated = [](const Sistema61 &program, Cell place) {
        return hasOption(program, place.cell,
                         place.row == row::outputs ? NegatesOutput : NegatesInput);
    };
    QStringList pins =
        namesIn(sistema, byte, [&](Cell place) { return sistema[place] != other[place]; });
    for (const bool isTurned : {true, false})
        for (const QString &pin : namesIn(sistema, byte, [&](Cell place) {
                 return byte.names && sistema[place] == other[place]
                        && isNegated(sistema, place) == isTurned
                        && isNegated(other, place) != isTurned;
             }))
            pins += pin + (isTurned ? u" Negado"_s : u" sin Negar"_s);
    return pins;
}

} // namespace

std::optional<PortByte> findPortByte(const Sistema61 &sistema, const QString &operand) {
    for (const Port &port : portsOf(sistema)) {
        const QString ending = u'_' + port.suffix + u']';
        if (operand == u"[PUERTO"_s + ending)
            return PortByte{port};
        for (const PinKind &kind : pinKinds) {
            if (!kind.isInput && operand == u'[' + sistema[kind.prefix] + ending)
                return PortByte{port, kind.row};
            for (const int group : scanGroups)
                if (operand == u'[' + sistema[kind.prefix] + groupSuffix(group) + ending)
                    return PortByte{port, kind.row, group};
        }
    }
    return {};
}

QStringList namesIn(const Sistema61 &sistema, const PortByte &byte,
                    const std::function<bool(Cell)> &isMeant) {
    QStringList names;
    for (const PortPin &pin : byte.port.pins)
        for (const PinKind &kind : pinKinds)
            if (const Cell place{pin.number, kind.row};
                byte.concerns(kind.row) && !sistema[place].isEmpty() && isMeant(place))
                names += sistema[place];
    return names;
}

QString changeOfPins(const QStringList &others, QStringList missing) {
    missing.removeDuplicates(); // of an input that several groups read
    QStringList changes;
    if (!others.isEmpty())
        changes += u"con "_s + others.join(u", "_s);
    if (!missing.isEmpty())
        changes += u"sin "_s + missing.join(u", "_s);
    return changes.join(u", "_s);
}

QString changeOfPortByte(const Sistema61 &sistema, const Sistema61 &origin,
                         const QString &operand) {
    const std::optional<PortByte> byte =
        operand.startsWith(u'[') ? findPortByte(sistema, operand) : std::nullopt;
    if (!byte)
        return {};
    const auto isOther = [&](Cell place) { return sistema[place] != origin[place]; };
    QStringList missing;
    for (const PortPin &pin : byte->port.pins) {
        PortByte single = *byte;
        single.port.pins = {pin};
        for (const QString &name : namesIn(origin, single, isOther))
            missing += name + u" en "_s + byte->port.suffix + pin.bit;
    }
    const QString change = changeOfPins(otherPins(sistema, origin, *byte), missing);
    return change.isEmpty() ? QString() : operand + u": "_s + change;
}

QStringList widenedPortBytes(const QStringList &operands, const Sistema61 &sistema,
                             const Sistema61 &before) {
    QStringList bytes;
    for (const QString &operand : operands) {
        const auto byte = operand.startsWith(u'[') ? findPortByte(sistema, operand) : std::nullopt;
        const QStringList pins = byte ? otherPins(sistema, before, *byte) : QStringList();
        if (!pins.isEmpty())
            bytes += operand + u": "_s + changeOfPins(pins, {});
    }
    return bytes;
}
