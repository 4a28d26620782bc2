#include "peripherals/new_names.h"

#include <algorithm>

namespace {

/// Of a pin, or a flag, or a clock.
struct Signal {
    QString known; ///< its name at first
    QString name;
    qsizetype place; ///< where it has the name, or had it last; -1: that is another one's now
};

QList<Signal> signalsIn(const QStringList &names) {
    QList<Signal> all;
    for (qsizetype place = 0; place < names.size(); ++place)
        if (!names[place].isEmpty() && names.count(names[place]) == 1)
            all.append({names[place], names[place], place});
    return all;
}

void follow(QList<Signal> &all, const QStringList &names) {
    const QList<Signal> before = all;
    for (Signal &signal : all) {
        if (const qsizetype place = names.indexOf(signal.name); place >= 0) {
            signal.place = place;
            continue;
        }
        const QString name = names.value(signal.place);
        if (std::ranges::count(before, name, &Signal::name) > 0)
            signal.place = -1;
        else if (!name.isEmpty())
            signal.name = name;
    }
}

/// Another signal may have its name now, a third one the name of that, and so on. They have new
/// names if that leaves one which is gone.
bool isRenamed(const Signal &signal, const QList<Signal> &all, const QStringList &names) {
    const auto withName = [&](const QString &name) {
        return std::ranges::find(all, name, &Signal::name);
    };
    QString left = signal.known;
    for (auto next = withName(left); next != all.end(); next = withName(left)) {
        left = next->known;
        if (left == signal.known)
            return false;
    }
    return !names.contains(left);
}

} // namespace

QList<NewName> newNamesAfter(const QList<QStringList> &steps) {
    QList<Signal> all = signalsIn(steps.first());
    for (const QStringList &names : steps.sliced(1))
        follow(all, names);
    QList<Signal> renamed;
    std::ranges::copy_if(all, std::back_inserter(renamed), [&](const Signal &signal) {
        return isRenamed(signal, all, steps.last());
    });
    QList<NewName> found;
    while (!renamed.isEmpty()) {
        const auto next = std::ranges::find_if(renamed, [&](const Signal &signal) {
            return std::ranges::count(renamed, signal.name, &Signal::known) == 0;
        });
        found.append({next->known, next->name});
        renamed.erase(next);
    }
    return found;
}
