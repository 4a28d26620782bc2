#include "components/new_pins.h"

#include "components/pasted_scans.h"
#include "components/pin_choice.h"
#include "components/pin_records.h"
#include "components/pin_scan.h"
#include "model/configuration/pin_nature.h"
#include "model/program/name_uses.h"
#include "names/pins.h"
#include "peripherals/digital_pins.h"
#include "peripherals/wiring.h"
#include "platform/item_lists.h"
#include "platform/text.h"
#include "project/served_names.h"
#include "tasks/tareabarrido.h"

#include <utility>

namespace {

QString chooseLogic(const Pasting &paste, const Registroconfiguracion *pin, const QString &name) {
    constexpr int codeLength = 13;
    if (pin) // none there: it works as pins do unless they are told otherwise
        return paste.valueOf(pin->logic());
    return left(
        Getitemobj(paste.prompts, Listalogport(), u"Seleccione la Lógica del Puerto "_s + name),
        codeLength);
}

/// A pin that the program had in use goes on working as it did.
void namePin(Pasting &paste, Cell place, const Registroconfiguracion *pin, const QString &name) {
    Sistema61 &sistema = paste.target.sistema;
    const Cell nature{place.cell, row::pinNatures};
    const bool isNew = nameOfPin(paste.before, place.cell).isEmpty();
    if (isNew)
        if (const QString logic = chooseLogic(paste, pin, name); !logic.isEmpty())
            sistema.set({place.cell, row::pinCodes}, logic);
    if (!sistema[place].isEmpty())
        return;
    sistema.set(place, name);
    sistema.set(nature, Ajustanatura(place.row - row::inputLevels + 1, name, sistema[nature]));
    if (isNew && pin && place.row != row::outputs && pin->comment.contains(pullUpWord))
        sistema.set(nature, Naturalezapin(
                                true, !sistema.Interfaz(place.cell, row::outputs).isEmpty(), true));
}

/// "D0 al Bajar, con Pull Up"
QString wiringOf(const Sistema61 &sistema, Cell name) {
    const QString pin = pinOfText(Listapines(sistema).value(name.cell));
    if (name.row == row::outputs) {
        const OutputPin output = readOutput(sistema, name.cell);
        return pin + (output.negated ? u" Negado"_s : QString())
               + (output.initial == 1 ? u", Inicia en 1"_s : QString());
    }
    const InputPin input = readInput(sistema, name.cell);
    const QString way = name.row == row::inputLevels ? (input.negated ? u" Negado"_s : QString())
                        : (name.row == row::inputRises) != input.negated ? u" al Subir"_s
                                                                         : u" al Bajar"_s;
    return pin + way + (input.pullUp ? u", con Pull Up"_s : QString());
}

/// Then the outputs of a port let go of its pins to read them, unless the program reads there what
/// it writes.
void sharePort(Pasting &paste, Cell input) {
    Sistema61 &sistema = paste.target.sistema, shared = paste.before;
    const QString port = portLetterOf(sistema, input.cell);
    if (sistema[cell::sharedPorts].contains(port))
        return;
    shared.set(cell::sharedPorts, Organizapuertos(sistema, sistema[cell::sharedPorts] + port));
    if (heldInputs(operandsInBlocks(paste.blocksBefore), paste.before, shared).isEmpty())
        sistema.set(cell::sharedPorts, shared[cell::sharedPorts]);
    else
        paste.heldInputs += sistema[input];
}

BoundRecord placePinName(Pasting &paste, const Registroconfiguracion &record, const QString &name) {
    Sistema61 &sistema = paste.target.sistema;
    const Registroconfiguracion *pin = paste.record(record.pin());
    const std::optional<Cell> known = findPinName(sistema, record, name);
    const Cell place = known ? *known : choosePlace(paste, record, name);
    if (place.cell < 0) {
        paste.leftOut += name;
        return {name};
    }
    if (!known)
        namePin(paste, place, pin, name);
    if (pin) // its other names go with it
        paste.movedPins[keyOfPin(paste, record)] = place.cell;
    const int group = servePort(paste, place, pin, !known);
    if (pin && pin->comment.contains(sharedWord))
        sharePort(paste, place);
    return {sistema[place], place.row == row::outputs ? QString() : groupSuffix(group)};
}

} // namespace

int placeOfPin(const Pasting &paste, const Registroconfiguracion &name) {
    return paste.movedPins.value(keyOfPin(paste, name), -1);
}

QString otherWiring(const Pasting &paste, const Registroconfiguracion &record,
                    const QString &name) {
    const Registroconfiguracion *pin = paste.record(record.pin());
    const std::optional<Cell> present = findPinName(paste.target.sistema, record, name);
    if (!pin || !present || record.type != Registroconfiguracion::Type::Internal)
        return {};
    int own = ownPinOf(paste, record);
    if (own < 0
        || (own != present->cell && placeOfPin(paste, record) < 0
            && isTakenFrom(paste, record, own)))
        own = present->cell;
    Sistema61 brought = paste.before;
    brought.set({own, row::pinCodes}, paste.valueOf(pin->logic()));
    brought.set({own, row::pinNatures},
                Naturalezapin(true, false, pin->comment.contains(pullUpWord)));
    const QString here = wiringOf(paste.target.sistema, *present),
                  there = wiringOf(brought, {own, namesRowOf(record)});
    return here == there ? QString() : here + u", y en el Componente "_s + there;
}

BoundRecord declarePinName(Pasting &paste, const Registroconfiguracion &record,
                           const QString &name) {
    if (findPinName(paste.target.sistema, record, name) || namesOfItsPin(paste, record).size() < 2)
        return placePinName(paste, record, name);
    paste.followingPinNames[record.number] = name;
    paste.promised += name;
    return {name};
}

void placeFollowingPinNames(Pasting &paste) {
    for (const auto &[number, name] :
         std::exchange(paste.followingPinNames, {}).asKeyValueRange()) {
        paste.promised.removeOne(name);
        paste.Vrvalor[number] = placePinName(paste, *paste.record(number), name);
    }
}
