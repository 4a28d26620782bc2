#include "components/pasted_scans.h"

#include "build/resources/pins.h"
#include "build/resources/ports.h"
#include "build/resources/scan_groups.h"
#include "components/pin_scan.h"
#include "names/pins.h"
#include "peripherals/digital_pins.h"
#include "platform/text.h"
#include "tasks/tareabarrido.h"

#include <algorithm>

namespace {

/// Neither the program nor another name of the component reads, or writes, a pin of its port.
bool isFirstOfPort(const Pasting &paste, Cell name) {
    const Sistema61 &sistema = paste.target.sistema;
    const QString port = portLetterOf(sistema, name.cell);
    for (int pin = 0; pin < Listapines(sistema).size(); ++pin)
        for (const PinKind &kind : pinKinds)
            if (portListOf(kind.row) == portListOf(name.row) && portLetterOf(sistema, pin) == port
                && !(pin == name.cell ? paste.before : sistema).Interfaz(pin, kind.row).isEmpty())
                return false;
    return true;
}

/// As it was in the component, if the program has that group.
int wantedGroup(const Sistema61 &sistema, const Registroconfiguracion *pin, int list) {
    if (pin && list == group::outputPorts && pin->comment.contains(byRoutineWord))
        return byRoutine;
    return runningGroupFor(sistema, pin ? pin->cell().row : row::fastGroup);
}

/// Notes what would lose pulses of the component, or count bounces: only the fast group sees them.
void compareScan(Pasting &paste, Cell name, const Registroconfiguracion &pin, int serving) {
    const Sistema61 &sistema = paste.target.sistema;
    const QString port = portLetterOf(sistema, name.cell);
    const int wanted = wantedGroup(sistema, &pin, portListOf(name.row));
    const bool isFastInput = name.row != row::outputs && wanted == row::fastGroup,
               isFiltered = sistema[filteredPortsOf(serving)].contains(port),
               wasFiltered = pin.comment.contains(filterWord);
    QString difference;
    if (serving > wanted)
        difference = u"en el %1, y en el Componente "_s.arg(
                         groupCaption(sistema, serving - row::fastGroup + fastGroup))
                     + (wanted == byRoutine ? byRoutineWord : u"en uno más Rápido"_s);
    else if (isFastInput && isFiltered && !wasFiltered)
        difference = u"con Filtro, y en el Componente sin Filtro"_s;
    else if (isFastInput && !isFiltered && wasFiltered)
        difference = u"sin Filtro, y en el Componente con Filtro"_s;
    if (!difference.isEmpty())
        paste.otherScans += u"%1: Puerto %2 %3"_s.arg(sistema[name], port, difference);
}

/// A port that nobody uses is served as in the component.
void serveAsBrought(Sistema61 &sistema, Cell name, const Registroconfiguracion *pin, int wanted) {
    const QString port = portLetterOf(sistema, name.cell);
    const int list = portListOf(name.row);
    if (list == group::outputPorts) {
        for (const int group : scanGroups)
            sistema.Interfaz(list, group, sistema.Interfaz(list, group).remove(port));
        if (const std::optional<Cell> mark = usersMark(sistema, list, port))
            sistema.set(*mark, wanted == byRoutine ? port : QString());
    }
    if (wanted != byRoutine)
        scanPortOf(sistema, Listapines(sistema).value(name.cell), {list, wanted});
    if (!pin || list == group::outputPorts)
        return;
    const Cell filtered = filteredPortsOf(wanted);
    const bool filters = pin->comment.contains(filterWord);
    sistema.set(filtered, Organizapuertos(sistema, sistema[filtered].remove(port)
                                                       + (filters ? port : QString())));
}

} // namespace

int servePort(Pasting &paste, Cell name, const Registroconfiguracion *pin, bool isNew) {
    const Sistema61 &sistema = paste.target.sistema;
    const int list = portListOf(name.row);
    const int wanted = wantedGroup(sistema, pin, list);
    QList<int> groups{wanted};
    if (list == group::outputPorts || (!pin && !isNew))
        groups += {byRoutine, row::fastGroup, row::normalGroup, row::slowGroup};
    const std::optional<int> serving =
        groupWithPort(sistema, list, portLetterOf(sistema, name.cell), groups);
    if (!serving || (pin && isFirstOfPort(paste, name))) {
        serveAsBrought(paste.target.sistema, name, pin, wanted);
        return wanted;
    }
    if (pin)
        compareScan(paste, name, *pin, *serving);
    return *serving;
}

void scanPortOf(Sistema61 &sistema, const QString &pin, Cell list) {
    const QString port = left(right(pin, 2), 1);
    if (list.cell == group::inputPorts && isLeftToRoutine(sistema, list.cell, port)) {
        // The fast group reads it for the routine. Dialogs show only one of mark and lists.
        sistema.set(*usersMark(sistema, list.cell, port), {});
        scanPortOf(sistema, pin, {list.cell, row::fastGroup});
    }
    sistema.set(list, Organizapuertos(sistema, sistema[list] + port));
}
