#include "peripherals/new_names.h"

#include <algorithm>

namespace {

using KindOfPlace = std::function<int(qsizetype place)>;

/// Of a pin, or a flag, or a clock.
struct Signal {
    QString known; ///< its name at first
    QString name;
    qsizetype place; ///< where it has the name, or had it last; -1: that is another one's now
    bool wasTakenOff = false; ///< under its first name: it may only wait for its next place
};

QList<Signal> signalsIn(const QStringList &names) {
    QList<Signal> all;
    for (qsizetype place = 0; place < names.size(); ++place)
        if (!names[place].isEmpty() && names.count(names[place]) == 1)
            all.append({names[place], names[place], place});
    return all;
}

/// Where it has its name now; -1: nowhere. What got another name in its place has not become a
/// thing of another kind, whatever that is called.
qsizetype placeOf(const Signal &signal, const QStringList &names, const KindOfPlace &kindOf) {
    const qsizetype place = names.indexOf(signal.name);
    const bool mayGoThere =
        place < 0 || names.value(signal.place).isEmpty() || kindOf(place) == kindOf(signal.place);
    return mayGoThere ? place : -1;
}

void follow(QList<Signal> &all, const QStringList &names, const KindOfPlace &kindOf) {
    QList<qsizetype> places;
    for (const Signal &signal : std::as_const(all))
        places += placeOf(signal, names, kindOf);
    for (qsizetype each = 0; each < all.size(); ++each) {
        Signal &signal = all[each];
        const bool isFound = places[each] >= 0;
        const QString name = names.value(signal.place);
        if (signal.name == signal.known)
            signal.wasTakenOff = !isFound && (signal.wasTakenOff || name.isEmpty());
        if (isFound || places.contains(signal.place))
            signal.place = places[each];
        else if (!name.isEmpty())
            signal.name = name;
    }
}

/// Another signal may have its name now, a third one the name of that, and so on: these, behind the
/// signal itself, which comes again at the end of a circle.
QList<Signal> successors(const Signal &signal, const QList<Signal> &all) {
    QList<Signal> chain{signal};
    do {
        const auto next = std::ranges::find(all, chain.last().known, &Signal::name);
        if (next == all.end())
            break;
        chain += *next;
    } while (chain.last().known != signal.known);
    return chain;
}

/// The last of these names is gone, or something has it anew: a new signal, unless the one that had
/// it has moved.
bool isRenamed(const QList<Signal> &chain, const QStringList &names, NameKind kind) {
    const Signal &last = chain.last();
    const bool hasMoved = kind == NameKind::Telling || last.wasTakenOff;
    return !hasMoved || !names.contains(last.known);
}

} // namespace

QList<NewName> newNamesAfter(const QList<QStringList> &steps, NameKind kind,
                             const KindOfPlace &kindOf) {
    QList<Signal> all = signalsIn(steps.first());
    for (const QStringList &names : steps.sliced(1))
        follow(all, names, kindOf);
    QList<Signal> renamed;
    QList<NewName> found, exchanged;
    for (const Signal &signal : std::as_const(all)) {
        const QList<Signal> chain = successors(signal, all);
        const auto isOfOtherKind = [&](const Signal &each) {
            return kindOf(each.place) != kindOf(signal.place);
        };
        if (chain.size() == 1 || chain.last().known != signal.known) {
            if (isRenamed(chain, steps.last(), kind))
                renamed += signal;
        } else if (std::ranges::any_of(chain, isOfOtherKind)) {
            const QString between = u'\1' + signal.name;
            found.append({signal.known, between});
            exchanged.append({between, signal.name});
        }
    }
    found += exchanged;
    QStringList inUse = steps.first();
    const auto isFree = [&](const Signal &signal) { return !inUse.contains(signal.name); };
    for (auto next = std::ranges::find_if(renamed, isFree); next != renamed.end();
         next = std::ranges::find_if(renamed, isFree)) {
        found.append({next->known, next->name});
        inUse[inUse.indexOf(next->known)] = next->name;
        renamed.erase(next);
    }
    return found;
}
