#include "components/new_pins.h"

#include "components/name_check.h"
#include "components/pin_scan.h"
#include "model/configuration/pin_nature.h"
#include "names/pins.h"
#include "peripherals/digital_pins.h"
#include "platform/item_lists.h"

#include <algorithm>

namespace {

/// The pin that a name had in its own program, or one that the user picks: when this chip lacks it,
/// and when he wants a name of his own where the pin has one.
int choosePin(const Pasting &paste, const Registroconfiguracion &record, const QString &name,
              int namesRow) {
    const Sistema61 &sistema = paste.target.sistema;
    const QStringList pins = Listapines(sistema);
    const int own = int(pins.indexOf(paste.valueOf(record.reference)));
    const bool asBrought =
        name == record.value && record.type == Registroconfiguracion::Type::Internal;
    if (own >= 0 && (asBrought || sistema.Interfaz(own, namesRow).isEmpty()))
        return own;
    return int(pins.indexOf(Getitemobj(paste.prompts, pins,
                                       u"Seleccione el Puerto Correspondiente a "_s + name,
                                       pins.value(std::max(own, 0)))));
}

QString chooseLogic(const Pasting &paste, const Registroconfiguracion *pin, const QString &name) {
    constexpr int codeLength = 13;
    if (pin) // none there: it works as pins do unless they are told otherwise
        return paste.valueOf(pin->reference);
    return left(
        Getitemobj(paste.prompts, Listalogport(), u"Seleccione la Lógica del Puerto "_s + name),
        codeLength);
}

void namePin(Pasting &paste, Cell place, const Registroconfiguracion *pin, const QString &name) {
    Sistema61 &sistema = paste.target.sistema;
    const Cell code{place.cell, row::pinCodes}, nature{place.cell, row::pinNatures};
    const bool isFree = sistema[place].isEmpty();
    if (const QString logic = chooseLogic(paste, pin, name);
        !logic.isEmpty() && (isFree || sistema[code].isEmpty()))
        sistema.set(code, logic);
    if (!isFree)
        return;
    sistema.set(place, name);
    sistema.set(nature, Ajustanatura(place.row - row::inputLevels + 1, name, sistema[nature]));
    if (pin && place.row != row::outputs && pin->comment.contains(pullUpWord))
        sistema.set(nature, Naturalezapin(
                                true, !sistema.Interfaz(place.cell, row::outputs).isEmpty(), true));
}

/// Answers the group that serves the name. A name that the program had stays with the groups it
/// has.
int serve(Sistema61 &sistema, Cell name, const Registroconfiguracion *pin, bool isNew) {
    const int list = portListOf(name.row);
    const int wanted = runningGroupFor(sistema, pin ? pin->cell().row : row::fastGroup);
    const QString port = portLetterOf(sistema, name.cell);
    const QList<int> others{row::fastGroup, row::normalGroup, row::slowGroup};
    const bool mayShare = !isNew || list == group::outputPorts;
    if (const std::optional<int> serving =
            groupWithPort(sistema, list, port, mayShare ? QList{wanted} + others : QList{wanted}))
        return *serving;

    scanPortOf(sistema, Listapines(sistema).value(name.cell), {list, wanted});
    if (const Cell filtered = filteredPortsOf(wanted); pin && pin->comment.contains(filterWord))
        sistema.set(filtered, Organizapuertos(sistema, sistema[filtered] + port));
    return wanted;
}

} // namespace

BoundRecord declarePinName(Pasting &paste, const Registroconfiguracion &record,
                           const QString &name) {
    Sistema61 &sistema = paste.target.sistema;
    const Registroconfiguracion *pin = paste.record(record.reference);
    const std::optional<Cell> known = findPinName(sistema, record, name);
    const int namesRow = std::clamp(record.cell().row, row::inputLevels, row::outputs);
    const Cell place = known ? *known : Cell{choosePin(paste, record, name, namesRow), namesRow};
    if (place.cell < 0) {
        paste.leftOut += name;
        return {name};
    }
    if (!known)
        namePin(paste, place, pin, name);
    const int group = serve(sistema, place, pin, !known);
    return {sistema[place], place.row == row::outputs ? QString() : groupSuffix(group)};
}

void scanPortOf(Sistema61 &sistema, const QString &pin, Cell list) {
    sistema.set(list, Organizapuertos(sistema, sistema[list] + left(right(pin, 2), 1)));
}
