#include "project/served_names.h"

#include "build/codegen/program_flow.h"
#include "build/resources/converter_scale.h"
#include "build/resources/keypad.h"
#include "build/resources/named_times.h"
#include "build/resources/pins.h"
#include "build/resources/ports.h"
#include "build/resources/scan_groups.h"
#include "model/configuration/repeated_names.h"
#include "model/program/name_uses.h"
#include "project/complement_rows.h"
#include "project/timer_registers.h"

#include <QMap>
#include <QSet>

#include <functional>
#include <span>

namespace {

QStringList commonNames(QStringList names, const QStringList &others) {
    names.removeIf([&](const QString &name) { return !others.contains(name); });
    return names;
}

constexpr int edgeRows[] = {row::inputRises, row::inputFalls};
constexpr int inputRows[] = {row::inputLevels, row::inputRises, row::inputFalls};

/// "CAUDAL_N": the inputs with these kinds of names, where `isMeant` says so of their pin and the
/// group that reads it.
QStringList inputsOf(const Sistema61 &sistema, std::span<const int> kinds,
                     const std::function<bool(const PortPin &, int group)> &isMeant) {
    const QList<ReadingGroup> groups = readingGroups(sistema);
    QStringList names;
    for (const Port &port : portsOf(sistema))
        for (const PortPin &pin : port.pins)
            for (int group = 0; group < groups.size(); ++group)
                if (groups[group].reads(pin) && isMeant(pin, scanGroups[group]))
                    for (const int kind : kinds)
                        if (const QString &name = sistema.Interfaz(pin.number, kind);
                            !name.isEmpty())
                            names += name + u'_' + groups[group].letter;
    return names;
}

QStringList edges(const Sistema61 &sistema, bool areFiltered) {
    return inputsOf(sistema, edgeRows, [&](const PortPin &pin, int group) {
        return sistema[filteredPortsOf(group)].contains(pin.port) == areFiltered;
    });
}

/// A filter loses their short pulses, and without one their bounces count.
QStringList edgesOfOtherFilter(const Sistema61 &sistema, const Sistema61 &other) {
    return commonNames(edges(sistema, true), edges(other, false))
           + commonNames(edges(sistema, false), edges(other, true));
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

QStringList outputsThatStart(const Sistema61 &sistema, bool atOne) {
    QStringList outputs;
    for (const Port &port : portsOf(sistema))
        for (const PortPin &pin : port.pins)
            if (hasOption(sistema, pin.number, StartsAtOne) == atOne)
                outputs += sistema.Interfaz(pin.number, row::outputs);
    outputs.removeAll({});
    return outputs;
}

/// They are on until a block switches them off, or off until one switches them on.
QStringList outputsOfOtherStart(const Sistema61 &sistema, const Sistema61 &other) {
    return commonNames(outputsThatStart(sistema, true), outputsThatStart(other, false))
           + commonNames(outputsThatStart(sistema, false), outputsThatStart(other, true));
}

QStringList namesOfOtherTimes(const Sistema61 &sistema, const Sistema61 &other) {
    QStringList names;
    for (const NamedTime &theirs : namedTimes(other))
        if (theirs.isOtherIn(sistema))
            names += theirs.name;
    return names;
}

QStringList inputsThatAre(const Sistema61 &sistema, bool areHeld) {
    return inputsOf(sistema, inputRows, [&](const PortPin &pin, int) {
        return (!sistema.Interfaz(pin.number, row::outputs).isEmpty()
                && !sistema[cell::sharedPorts].contains(pin.port))
               == areHeld;
    });
}

} // namespace

QStringList namesOfOtherMeaning(const QStringList &operands, const Sistema61 &sistema,
                                const Sistema61 &other) {
    const QStringList ofSystem =
        namesOfOtherTimes(sistema, other) + timerRegistersOfOtherMeaning(sistema, other);
    const QStringList ofValue = namesOfOtherValue(sistema, other);
    const QStringList ofUser = slowerOutputs(sistema, other) + outputsOfOtherStart(sistema, other)
                               + edgesOfOtherFilter(sistema, other)
                               + measuresOfOtherScale(sistema, other)
                               + keyNamesOfOtherMeaning(sistema, other);
    return usedNames(operands, ofSystem, u"[%1]"_s) + usedNames(operands, ofUser)
           + usedNames(operands, ofValue) + usedNames(operands, ofValue, u"(%1)"_s)
           + usedNames(operands, ofValue, u"<%1>"_s);
}

QStringList heldInputs(const QStringList &operands, const Sistema61 &sistema,
                       const Sistema61 &other) {
    return usedNames(operands,
                     commonNames(inputsThatAre(sistema, true), inputsThatAre(other, false)));
}
