#include "project/import_groups.h"

#include "build/resources/pins.h"
#include "build/resources/scan_groups.h"
#include "build/resources/scan_tasks.h"

#include <algorithm>

namespace {

constexpr struct {
    int page, mark;
} servedPages[] = {{row::converter, group::converter},
                   {row::display, group::display},
                   {row::keypad, group::keypad},
                   {row::serialPort, group::serialPort}};

/// The group itself, or where it does not run the next faster one that does.
int runningGroup(const Sistema61 &sistema, int group) {
    while (group > row::fastGroup && tasksOfGroup(sistema, group) == 0)
        --group;
    return group;
}

void serveInGroups(const Sistema61 &other, int mark, bool replaces, Sistema61 &sistema) {
    if (ofAllGroups(other, mark).isEmpty() || (!replaces && !ofAllGroups(sistema, mark).isEmpty()))
        return;
    for (const int group : scanGroups)
        sistema.Interfaz(mark, group, {});
    for (const int group : scanGroups)
        if (const QString text = other.Interfaz(mark, group); !text.isEmpty())
            sistema.Interfaz(mark, runningGroup(sistema, group), text);
}

void add(Sistema61 &sistema, Cell list, const QString &port) {
    if (!sistema[list].contains(port))
        sistema.set(list, sistema[list] + port);
}

/// A port that some group reads or writes stays with it.
void scanPort(const Sistema61 &other, int list, const QString &port, Sistema61 &sistema) {
    if (ofAllGroups(sistema, list).contains(port))
        return;
    for (const int group : scanGroups) {
        if (!other.Interfaz(list, group).contains(port))
            continue;
        const int own = runningGroup(sistema, group);
        add(sistema, {list, own}, port);
        if (list == group::inputPorts && other[filteredPortsOf(group)].contains(port))
            add(sistema, filteredPortsOf(own), port);
    }
}

void scanNamedPorts(const Sistema61 &other, Sistema61 &sistema) {
    constexpr int pins = 36;
    for (int pin = 0; pin < pins; ++pin)
        for (int names = row::inputLevels; names <= row::outputs; ++names)
            if (!other.Interfaz(pin, names).isEmpty()
                && sistema.Interfaz(pin, names) == other.Interfaz(pin, names))
                scanPort(other, names == row::outputs ? group::outputPorts : group::inputPorts,
                         left(right(sistema.Puertos(pin), 2), 1), sistema);
}

} // namespace

bool isIdlePeripheral(const Sistema61 &sistema, const ImportRow &page) {
    return std::ranges::any_of(servedPages, [&](const auto &served) {
        return served.page == page.first && ofAllGroups(sistema, served.mark).isEmpty();
    });
}

void serveImported(const Sistema61 &other, const ImportRow &page, Sistema61 &sistema) {
    const bool replaces = page.mode == ImportMode::Reemplaza;
    if (page.first == row::inputLevels)
        scanNamedPorts(other, sistema);
    if (page.first == row::system) // with the clocks
        serveInGroups(other, group::timing, replaces, sistema);
    for (const auto &[first, mark] : servedPages)
        if (page.first == first)
            serveInGroups(other, mark, replaces, sistema);
}
