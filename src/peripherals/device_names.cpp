#include "peripherals/device_names.h"

#include "build/resources/display.h"
#include "build/resources/own_clock.h"
#include "build/templates/alias_builder.h"
#include "model/configuration/name_marks.h"
#include "model/configuration/repeated_names.h"
#include "model/program/name_uses.h"
#include "model/program/pin_options.h"
#include "model/program/renaming.h"
#include "model/program/segment_lists.h"
#include "names/flags.h"
#include "names/listing.h"
#include "names/pins.h"
#include "peripherals/new_names.h"

#include <algorithm>

namespace {

// Each list has the operands of every place that can hold a name, and empty ones while it holds
// none. So the lists of two configurations can be laid side by side.

QStringList pinOperands(const Sistema61 &sistema) {
    QStringList operands;
    for (int pin = 0, count = int(Listapines(sistema).size()); pin < count; ++pin) {
        for (const int names : {row::inputLevels, row::inputRises, row::inputFalls})
            for (const QString &operand : inputOperands(sistema.Interfaz(pin, names)))
                operands += sistema.Interfaz(pin, names).isEmpty() ? QString() : operand;
        operands += sistema.Interfaz(pin, row::outputs);
    }
    return operands;
}

/// Whether a place among them is for a level, a rise, a fall or an output.
int roleOfPin(qsizetype place) {
    constexpr int roles = 3; // with several operands each; the output has one
    static const qsizetype operands = inputOperands(u"NOMBRE"_s).size();
    return int(place % (roles * operands + 1) / operands);
}
constexpr int flagRole = -1;

QStringList flagOperands(const Sistema61 &sistema) {
    QStringList operands;
    for (const QString &byte : flagBytes(sistema))
        operands += flagsOf(sistema, byte);
    return operands;
}

/// Where the clocks have their names, the pulses and the ticks.
QList<Cell> timeNames() {
    QList<Cell> places;
    for (int clock = 0; clock < clockCount; ++clock)
        places += inRows(cell::firstClock, clock);
    for (const Cell first : {cell::squarePulses, cell::ticks})
        for (int pulse = 0; pulse < pulseCount; ++pulse)
            places += inPairs(first, pulse);
    return places;
}

QStringList timeOperands(const Sistema61 &sistema) {
    QStringList operands;
    for (const Cell place : timeNames())
        operands += sistema[place].isEmpty() ? QString() : bracketed(sistema[place]);
    return operands;
}

QList<QStringList> inAll(const QList<Sistema61> &steps,
                         QStringList (*operandsOf)(const Sistema61 &)) {
    QList<QStringList> operands;
    std::ranges::transform(steps, std::back_inserter(operands), operandsOf);
    return operands;
}

/// A routine, a module or a state: it stays what it is, with its blocks, whatever it is called.
bool isSheet(const QString &real) {
    return real.startsWith(u"RUT") || real.startsWith(u"{EST") || real.startsWith(u"{(EST")
           || real.startsWith(u"{((STD");
}

/// The names of the system and of sheets that the other table does not have.
QStringList followedNamesOnlyIn(const AliasTable &here, const AliasTable &there) {
    QStringList names = here.names();
    names.removeIf([&](const QString &name) {
        return there.find(name) || (!name.startsWith(u'[') && !isSheet(*here.find(name)));
    });
    return names;
}

/// What a name stands for, and in which way: a module is also known with its registers,
/// "NNN:FILTRO".
std::pair<QString, bool> thingBehind(const AliasTable &names, const QString &name) {
    return {*names.find(name), name.contains(u':')};
}

/// A list of sheets ends at its first entry without a name. While the user has one open there, what
/// stands behind it still has its blocks.
Sistema61 withGapsNamed(Sistema61 sistema) {
    int gap = 0;
    for (const SegmentList &list : segmentLists()) {
        bool nameFollows = false;
        for (int entry = list.size() - 1; entry >= 0; --entry) {
            const NamePlace place = list.name(entry);
            if (!textAt(sistema, place).isEmpty())
                nameFollows = true;
            else if (nameFollows)
                setTextAt(sistema, place, u"_%1_"_s.arg(++gap));
        }
    }
    return sistema;
}

} // namespace

void followSystemNames(const Sistema61 &before, const BuildContext &build, UndoRing &undo) {
    followMovedClocks(before, build.programa, build.sistema, undo);
    const AliasTable were = namesIn(build, withGapsNamed(before)),
                     are = namesIn(build, withGapsNamed(build.sistema));
    QHash<std::pair<QString, bool>, QString> newNames;
    for (const QString &name : followedNamesOnlyIn(are, were))
        newNames.insert(thingBehind(are, name), name);
    for (const QString &name : followedNamesOnlyIn(were, are))
        if (const QString newName = newNames.value(thingBehind(were, name)); !newName.isEmpty())
            carryName(build.programa, build.sistema, undo, name, newName);
    followNewFormats(before, build.programa, build.sistema, undo);
}

Sistema61 followRenamings(const QList<Sistema61> &steps, const BuildContext &build,
                          UndoRing &undo) {
    Sistema61 known = steps.first();
    const qsizetype pins = pinOperands(known).size();
    const auto kindOf = [&](qsizetype place) { return place < pins ? roleOfPin(place) : flagRole; };
    const QList<QStringList> operands = inAll(steps, [](const Sistema61 &sistema) {
        return pinOperands(sistema) + flagOperands(sistema);
    });
    const QList<NewName> renamed = newNamesAfter(operands, NameKind::Free, kindOf);
    const AliasTable others = renamed.isEmpty() ? AliasTable() : namesIn(build, known);
    for (const auto &[old, name] : renamed) {
        const bool wasOther = !operands.first().contains(name) && others.find(name);
        if (!wasOther && !isUsedInBlocks(build.programa, name))
            carryName(build.programa, build.sistema, undo, old, name);
    }
    const QList<QStringList> times = inAll(steps, timeOperands);
    for (const auto &[old, name] : newNamesAfter(times, NameKind::Telling)) {
        const qsizetype place = times.first().indexOf(old);
        const bool hasMoved = times.last()[place] != name || times.last().contains(old);
        if (!hasMoved) // followSystemNames() finds it
            continue;
        carryName(build.programa, build.sistema, undo, old, name);
        known.set(timeNames()[place], Quitamarca(name, u'['));
    }
    return known;
}
