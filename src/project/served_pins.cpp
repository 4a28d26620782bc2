#include "project/served_pins.h"

#include "build/resources/pins.h"
#include "build/resources/ports.h"
#include "build/resources/scan_groups.h"

#include <QMap>

namespace {

/// "CAUDAL_N": a filter loses its short pulses, and without one its bounces count.
QStringList edges(const Sistema61 &sistema, bool areFiltered) {
    const QList<ReadingGroup> groups = readingGroups(sistema);
    QStringList names;
    for (const Port &port : portsOf(sistema))
        for (const PortPin &pin : port.pins)
            for (int group = 0; group < groups.size(); ++group)
                if (groups[group].reads(pin)
                    && sistema[filteredPortsOf(scanGroups[group])].contains(pin.port)
                           == areFiltered)
                    for (const int kind : {row::inputRises, row::inputFalls})
                        if (const QString &name = sistema.Interfaz(pin.number, kind);
                            !name.isEmpty())
                            names += name + u'_' + groups[group].letter;
    return names;
}

/// Only the fast group sees pulses so short that a filter loses them.
QStringList edgesOfOtherFilter(const Sistema61 &sistema, const Sistema61 &other) {
    QStringList names;
    const QStringList filteredThere = edges(other, true);
    for (const QString &edge : edges(sistema, true))
        if (edge.endsWith(ReadingGroup::fastLetter) && !filteredThere.contains(edge))
            names += edge;
    for (const QString &edge : edges(sistema, false))
        if (filteredThere.contains(edge))
            names += edge;
    return names;
}

/// The scan group that writes each output.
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

/// They would lose pulses.
QStringList slowerOutputs(const Sistema61 &sistema, const Sistema61 &other) {
    const QMap<QString, int> theirs = writingGroups(other);
    QStringList outputs;
    for (const auto &[output, group] : writingGroups(sistema).asKeyValueRange())
        if (group > theirs.value(output, group))
            outputs += output;
    return outputs;
}

} // namespace

QStringList pinsServedOtherwise(const Sistema61 &sistema, const Sistema61 &other) {
    return slowerOutputs(sistema, other) + edgesOfOtherFilter(sistema, other);
}
