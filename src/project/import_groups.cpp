#include "project/import_groups.h"

#include "build/resources/display.h"
#include "build/resources/pins.h"
#include "build/resources/ports.h"
#include "build/resources/scan_groups.h"
#include "build/resources/scan_tasks.h"
#include "model/configuration/letter_lists.h"
#include "model/configuration/supervision.h"

#include <algorithm>

namespace {

constexpr struct {
    int page, mark;
} servedPages[] = {{row::converter, group::converter},
                   {row::display, group::display},
                   {row::keypad, group::keypad},
                   {row::serialPort, group::serialPort}};

/// These share a mark, with a letter for each: "S,I".
constexpr struct {
    int page;
    QChar letter;
} communicationPages[] = {
    {row::synchronousPort, u'S'}, {row::i2cPort, u'I'}, {row::secondSerialPort, u'C'}};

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

void serveCommunication(const Sistema61 &other, QChar letter, Sistema61 &sistema) {
    if (ofAllGroups(sistema, group::communication).contains(letter))
        return;
    for (const int group : scanGroups)
        if (other.Interfaz(group::communication, group).contains(letter)) {
            const Cell own{group::communication, runningGroup(sistema, group)};
            sistema.set(own,
                        sistema[own].isEmpty() ? QString(letter) : sistema[own] + u',' + letter);
        }
}

void add(Sistema61 &sistema, Cell list, const QString &port) {
    if (!sistema[list].contains(port))
        sistema.set(list, sistema[list] + port);
}

/// A port that some group reads or writes stays with it, and one that the user's routine writes
/// with that.
void scanPort(const Sistema61 &other, int list, const QString &port, Sistema61 &sistema) {
    const bool isOutput = list == group::outputPorts;
    if (ofAllGroups(sistema, list).contains(port)
        || (isOutput && isLeftToRoutine(sistema, list, port)))
        return;
    const bool isNew = !ofAllGroups(sistema, group::inputPorts).contains(port)
                       && !ofAllGroups(sistema, group::outputPorts).contains(port);
    if (isNew && other[cell::sharedPorts].contains(port))
        add(sistema, cell::sharedPorts, port);
    for (const int group : scanGroups) {
        if (!other.Interfaz(list, group).contains(port))
            continue;
        const int own = runningGroup(sistema, group);
        add(sistema, {list, own}, port);
        if (list == group::inputPorts && other[filteredPortsOf(group)].contains(port))
            add(sistema, filteredPortsOf(own), port);
    }
    if (const std::optional<Cell> mark = usersMark(sistema, list, port);
        mark && isLeftToRoutine(other, list, port))
        sistema.set(*mark, port);
}

QString portOf(const Sistema61 &sistema, int pin) {
    return left(right(sistema.Puertos(pin), 2), 1);
}

/// The names of their pins are gone.
void releasePorts(Sistema61 &sistema) {
    for (int pin = 0; pin < Port::mostPins; ++pin)
        if (const QString port = portOf(sistema, pin); !port.isEmpty())
            for (const int list : {group::inputPorts, group::outputPorts}) {
                if (const std::optional<Cell> mark = usersMark(sistema, list, port))
                    sistema.set(*mark, {});
                for (const int group : scanGroups)
                    sistema.Interfaz(list, group,
                                     QString(sistema.Interfaz(list, group)).remove(port));
            }
}

void scanNamedPorts(const Sistema61 &other, Sistema61 &sistema) {
    for (int pin = 0; pin < Port::mostPins; ++pin)
        for (int names = row::inputLevels; names <= row::outputs; ++names)
            if (!other.Interfaz(pin, names).isEmpty()
                && sistema.Interfaz(pin, names) == other.Interfaz(pin, names))
                scanPort(other, names == row::outputs ? group::outputPorts : group::inputPorts,
                         portOf(sistema, pin), sistema);
}

/// The pin that tells of a failing supply has a letter of its own in the lists of the groups.
void watchSupply(const Sistema61 &other, Sistema61 &sistema) {
    const QString pin = sistema[cell::lowVoltageBit];
    if (pin.isEmpty())
        return watchLowVoltage(sistema, {}, {});
    if (ofAllGroups(sistema, group::inputPorts).contains(lowVoltagePort))
        return;
    for (const int group : scanGroups)
        if (other.Interfaz(group::inputPorts, group).contains(lowVoltagePort))
            watchLowVoltage(sistema, pin, runningGroup(sistema, group));
}

} // namespace

std::optional<bool> isPeripheralServed(const Sistema61 &sistema, const ImportRow &page) {
    for (const auto &[first, mark] : servedPages)
        if (page.first == first)
            return !ofAllGroups(sistema, mark).isEmpty()
                   || (first == row::serialPort && ChosenDisplay::isOnSerialPort(sistema));
    for (const auto &[first, letter] : communicationPages)
        if (page.first == first)
            return ofAllGroups(sistema, group::communication).contains(letter);
    if (page.first == row::dataSheets) // blocks call them by their numbers
        return !sistema[cell::dataSheet].isEmpty();
    return {};
}

void serveImported(const Sistema61 &other, const ImportRow &page, Sistema61 &sistema) {
    const bool replaces = page.mode == ImportMode::Reemplaza;
    if (page.first == row::inputLevels) {
        if (replaces)
            releasePorts(sistema);
        scanNamedPorts(other, sistema);
    }
    if (page.first == row::hardware)
        watchSupply(other, sistema);
    if (page.first == row::system) // with the clocks
        serveInGroups(other, group::timing, replaces, sistema);
    for (const auto &[first, mark] : servedPages)
        if (page.first == first)
            serveInGroups(other, mark, replaces, sistema);
    for (const auto &[first, letter] : communicationPages)
        if (page.first == first)
            serveCommunication(other, letter, sistema);
}

void keepServices(const Sistema61 &before, ImportMode mode, Sistema61 &sistema) {
    for (const int mark :
         {group::timing, group::inputPorts, group::converter, group::outputPorts, group::serialPort,
          group::communication, group::display, group::keypad, group::flash}) {
        const bool hasPage = mark != group::timing && mark != group::flash;
        const bool replaces = mode == ImportMode::Reemplaza && mark != group::timing
                              && !ofAllGroups(sistema, mark).isEmpty();
        if (!hasPage && (replaces || ofAllGroups(before, mark).isEmpty()))
            continue;
        for (const int group : scanGroups)
            sistema.Interfaz(mark, group, {});
        for (const int group : scanGroups) {
            const QString text = before.Interfaz(mark, group);
            const Cell own{mark, runningGroup(sistema, group)};
            const bool follows = mark == group::communication && !sistema[own].isEmpty();
            if (!text.isEmpty())
                sistema.set(own, sistema[own] + (follows ? u","_s : QString()) + text);
        }
    }
}
