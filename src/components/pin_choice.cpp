#include "components/pin_choice.h"

#include "build/templates/service_plans.h"
#include "components/fixed_cells.h"
#include "components/peripheral_settings.h"
#include "components/pin_records.h"
#include "names/pins.h"
#include "peripherals/digital_pins.h"
#include "peripherals/wiring.h"
#include "platform/item_lists.h"

#include <algorithm>

namespace {

/// Nor does a service read it, such as the one that watches the supply.
bool isUnused(const Sistema61 &program, int pin) {
    return unusedPins(program).contains(pinOfText(Listapines(program).value(pin)));
}

/// The program has another of the component's names for this pin, and at the same place.
bool isKnownAt(const Pasting &paste, const Registroconfiguracion &name, int place) {
    return std::ranges::any_of(namesOfItsPin(paste, name), [&](const Registroconfiguracion &other) {
        const std::optional<Cell> known =
            findPinName(paste.before, other, paste.valueOf(other.number));
        return !nameSamePin(other, name) && known && known->cell == place;
    });
}

/// What falls at the component's pin rises at this one. Where the user shares another of its edges,
/// that one tells.
bool isTurnedAt(const Pasting &paste, const Registroconfiguracion &name, int place) {
    const auto isEdge = [](int names) {
        return names == row::inputRises || names == row::inputFalls;
    };
    for (const Registroconfiguracion &other : namesOfItsPin(paste, name))
        if (const auto shared = findPinName(paste.before, other, paste.valueOf(other.number));
            other.number != name.number && shared && shared->cell == place && isEdge(shared->row)
            && isEdge(namesRowOf(other)))
            return shared->row != namesRowOf(other);
    return isNegatedOtherwise(paste, name, place);
}

/// What the program has connected there would not do what the component expects of its own.
bool suits(const Pasting &paste, const Registroconfiguracion &name, int place) {
    return nameOfPin(paste.before, place).isEmpty() ? isUnused(paste.before, place)
                                                    : isKnownAt(paste, name, place);
}

/// What the component expects to be 1 while a switch is closed would be 1 while it is open.
bool turnsLevel(const Pasting &paste, const Registroconfiguracion &name, int place) {
    return namesRowOf(name) == row::inputLevels && isTurnedAt(paste, name, place);
}

/// The component's pin has its place in the program already.
bool hasPlace(const Pasting &paste, const Registroconfiguracion &record) {
    return paste.movedPins.contains(keyOfPin(paste, record))
           && !turnsLevel(paste, record, ownPinOf(paste, record));
}

/// The pin that a name had in its own program can have it here, too.
bool canStay(const Pasting &paste, const Registroconfiguracion &record, const QString &name) {
    const Sistema61 &sistema = paste.target.sistema;
    const int own = ownPinOf(paste, record);
    if (own < 0 || turnsLevel(paste, record, own))
        return false;
    const bool isFromHere =
        !nameOfPin(sistema, own).isEmpty() && nameOfPin(paste.before, own).isEmpty();
    if (!hasPlace(paste, record) && (isFromHere || !suits(paste, record, own)))
        return false;
    const bool asBrought =
        name == record.value && record.type == Registroconfiguracion::Type::Internal;
    return asBrought || sistema.Interfaz(own, namesRowOf(record)).isEmpty();
}

/// The peripherals of the component get their pins after its names.
Sistema61 withPeripherals(const Pasting &paste) {
    Sistema61 sistema = paste.target.sistema;
    for (const Registroconfiguracion &record : paste.component.Configobjetos)
        if (record.mode == Registroconfiguracion::Mode::Fixed && isPeripheralCell(record.cell()))
            sistema.set(record.cell(), textOfSetting(paste, record));
    return sistema;
}

/// One that neither the program nor the component uses: if there is one, of the same port, or else
/// of one that pulls up what the component's pin pulls up. -1: none.
int freePinNear(const Pasting &paste, const Registroconfiguracion &name, int place) {
    const Sistema61 &sistema = paste.target.sistema;
    QStringList free = unusedPins(withPeripherals(paste));
    for (const Registroconfiguracion &record : paste.component.Configobjetos)
        if (record.kind == recordKind::digital)
            free.removeAll(pinOfText(record.value));
    const Registroconfiguracion *own = paste.record(name.pin());
    const bool pullsUp = own && own->comment.contains(pullUpWord);
    const auto isOfItsPort = [port = portLetterOf(sistema, place)](const QString &pin) {
        return pin.startsWith(port);
    };
    const auto isSuitable = [&](const QString &pin) {
        return !pullsUp || !sistema[inRows(cell::pullUpAddress, pin[0].unicode() - u'A')].isEmpty();
    };
    std::ranges::stable_partition(free, isOfItsPort);
    std::ranges::stable_partition(free, isSuitable);
    return int(Listapines(sistema).indexOf(pinText(free.value(0))));
}

/// Nobody has the pin, or the program has it for the same thing as the component.
bool isFree(const Pasting &paste, const Registroconfiguracion &record, int pin) {
    return nameOfPin(paste.target.sistema, pin).isEmpty() ? isUnused(paste.before, pin)
                                                          : isKnownAt(paste, record, pin);
}

/// " (PORTB0_B0 ya es BOMBA)"
QString ownerNote(const Sistema61 &sistema, int pin) {
    const QString text = Listapines(sistema)[pin], owner = nameOfPin(sistema, pin);
    return owner.isEmpty() ? u" (%1 ya tiene otro uso)"_s.arg(text)
                           : u" (%1 ya es %2)"_s.arg(text, owner);
}

/// What has a name of its own has to be a switch of its own, too. Whoever wants to share one picks
/// it although he has been told whose it is.
int askForPin(const Pasting &paste, const Registroconfiguracion &record, const QString &name) {
    const Sistema61 &sistema = paste.target.sistema;
    const QStringList pins = Listapines(sistema);
    QStringList offered = pins;
    offered.removeIf(
        [&](const QString &pin) { return turnsLevel(paste, record, int(pins.indexOf(pin))); });
    QList<int> known{ownPinOf(paste, record)};
    bool isTaken = known[0] >= 0 && !hasPlace(paste, record);
    for (;;) {
        const int last = known.last();
        const int proposal = isTaken ? freePinNear(paste, record, last) : std::max(0, last);
        const QString question = u"Seleccione el Puerto Correspondiente a "_s + name
                                 + (isTaken ? ownerNote(sistema, last) : QString());
        const int picked =
            int(pins.indexOf(Getitemobj(paste.prompts, offered, question, pins.value(proposal))));
        if (picked < 0 || known.contains(picked) || isFree(paste, record, picked))
            return picked;
        known += picked;
        isTaken = true;
    }
}

} // namespace

int ownPinOf(const Pasting &paste, const Registroconfiguracion &name) {
    return paste.movedPins.value(
        keyOfPin(paste, name),
        int(Listapines(paste.target.sistema).indexOf(paste.valueOf(name.pin()))));
}

Cell choosePlace(const Pasting &paste, const Registroconfiguracion &record, const QString &name) {
    const int pin =
        canStay(paste, record, name) ? ownPinOf(paste, record) : askForPin(paste, record, name);
    int names = namesRowOf(record);
    if (isTurnedAt(paste, record, pin)) // what falls at a pin rises behind a negation
        names = names == row::inputRises   ? row::inputFalls
                : names == row::inputFalls ? row::inputRises
                                           : names;
    return {pin, names};
}

bool isTakenFrom(const Pasting &paste, const Registroconfiguracion &name, int pin) {
    const QString owner = nameOfPin(paste.before, pin);
    if (owner.isEmpty())
        return !isUnused(paste.before, pin);
    const auto &records = paste.component.Configobjetos;
    const auto own = std::ranges::find_if(records, [&](const Registroconfiguracion &other) {
        return other.kind == recordKind::digital && other.value == owner;
    });
    return own == records.cend() || paste.valueOf(own->pin()) == paste.valueOf(name.pin());
}
