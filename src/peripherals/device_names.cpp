#include "peripherals/device_names.h"

#include "build/resources/display.h"
#include "build/resources/own_clock.h"
#include "build/templates/alias_builder.h"
#include "model/configuration/repeated_names.h"
#include "model/program/name_uses.h"
#include "model/program/renaming.h"
#include "model/program/segment_lists.h"
#include "names/flags.h"
#include "names/pins.h"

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

QStringList flagOperands(const Sistema61 &sistema) {
    QStringList operands;
    for (const QString &byte : flagBytes(sistema))
        operands += flagsOf(sistema, byte);
    return operands;
}

/// The name stands once in one configuration, and nowhere in the other.
bool isOnlyIn(const QString &name, const QStringList &here, const QStringList &there,
              const Sistema61 &other) {
    return !name.isEmpty() && here.count(name) == 1 && !there.contains(name)
           && !findName(other, name);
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
    for (int format = 0; format < formatCount; ++format) {
        const QString was = before[formatCell(format)], is = build.sistema[formatCell(format)];
        if (was != is && hasFormat(before, format) && hasFormat(build.sistema, format))
            carryName(build.programa, build.sistema, undo, operandOfFormat(format, was),
                      operandOfFormat(format, is));
    }
}

void followRenamings(const Sistema61 &before, const BuildContext &build, UndoRing &undo) {
    for (const auto operandsOf : {pinOperands, flagOperands}) {
        const QStringList were = operandsOf(before), are = operandsOf(build.sistema);
        for (int at = 0; at < std::min(were.size(), are.size()); ++at)
            if (were[at] != are[at] && isOnlyIn(were[at], were, are, build.sistema)
                && isOnlyIn(are[at], are, were, before) && !isUsedInBlocks(build.programa, are[at]))
                carryName(build.programa, build.sistema, undo, were[at], are[at]);
    }
    followSystemNames(before, build, undo);
}
