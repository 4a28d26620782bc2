#include "components/new_pins.h"

#include "build/resources/pins.h"
#include "build/resources/ports.h"
#include "build/resources/scan_groups.h"
#include "build/templates/service_plans.h"
#include "components/name_check.h"
#include "components/pin_scan.h"
#include "model/configuration/pin_nature.h"
#include "names/pins.h"
#include "peripherals/digital_pins.h"
#include "peripherals/wiring.h"
#include "platform/item_lists.h"
#include "platform/numbers.h"
#include "tasks/tareabarrido.h"

#include <algorithm>
#include <utility>

namespace {

constexpr int pinNameRows[] = {row::inputLevels, row::inputRises, row::inputFalls, row::outputs};

/// A name that the pin has. Empty: it has none.
QString ownerOf(const Sistema61 &sistema, int pin) {
    for (const int names : pinNameRows)
        if (const QString name = sistema.Interfaz(pin, names); !name.isEmpty())
            return name;
    return {};
}

/// No service of the program has the pin.
bool isFreeFor(const Sistema61 &program, Cell name) {
    Sistema61 with = program;
    with.set(name, u"OTRO"_s);
    return newConflict(program, with).isEmpty();
}

/// A pin of the component. The parts of each program that it comes from have their own.
QString keyOfPin(const Pasting &paste, const Registroconfiguracion &name) {
    const Registroconfiguracion *pin = paste.record(name.pin());
    return paste.valueOf(name.pin()) + u' ' + decimal(pin ? boardOfPin(*pin) : 1);
}

/// The component's names for the pin of this one, itself among them.
QList<Registroconfiguracion> namesOfItsPin(const Pasting &paste,
                                           const Registroconfiguracion &name) {
    QList<Registroconfiguracion> names;
    for (const Registroconfiguracion &other : paste.component.Configobjetos)
        if (other.kind == recordKind::digital && other.mode == Registroconfiguracion::Mode::Pin
            && keyOfPin(paste, other) == keyOfPin(paste, name))
            names += other;
    return names;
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
bool suits(const Pasting &paste, const Registroconfiguracion &name, int place, int namesRow) {
    return ownerOf(paste.before, place).isEmpty() ? isFreeFor(paste.before, {place, namesRow})
                                                  : isKnownAt(paste, name, place);
}

/// One that neither the program nor the component uses: if there is one, of the same port, or else
/// of one that pulls up what the component's pin pulls up. -1: none.
int freePinNear(const Pasting &paste, const Registroconfiguracion &name, int place) {
    const Sistema61 &sistema = paste.target.sistema;
    QStringList free = unusedPins(sistema);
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

/// The pin that a name had in its own program, or one that the user picks: when this chip lacks it,
/// when the program uses it in another way, and when he wants a name of his own where the pin has
/// one.
int choosePin(const Pasting &paste, const Registroconfiguracion &record, const QString &name,
              int namesRow) {
    const Sistema61 &sistema = paste.target.sistema;
    const QStringList pins = Listapines(sistema);
    const QString brought = paste.valueOf(record.pin());
    const QString key = keyOfPin(paste, record);
    const int own = paste.movedPins.value(key, int(pins.indexOf(brought)));
    // What the component expects to be 1 while a switch is closed would be 1 while it is open.
    const auto turnsLevel = [&](int pin) {
        return namesRow == row::inputLevels && isTurnedAt(paste, record, pin);
    };
    const bool fits = own >= 0 && !turnsLevel(own);
    const bool hasMoved = fits && paste.movedPins.contains(key);
    const QString owner = ownerOf(sistema, own);
    const bool isFromHere = !owner.isEmpty() && ownerOf(paste.before, own).isEmpty();
    const bool isSuitable =
        fits && (hasMoved || (!isFromHere && suits(paste, record, own, namesRow)));
    const bool asBrought =
        name == record.value && record.type == Registroconfiguracion::Type::Internal;
    if (isSuitable && (asBrought || sistema.Interfaz(own, namesRow).isEmpty()))
        return own;

    // He wants a name of his own, so it has to be a switch of its own, too.
    const bool isTaken = own >= 0 && !hasMoved;
    QString question = u"Seleccione el Puerto Correspondiente a "_s + name;
    if (isTaken) {
        question += owner.isEmpty() ? u" (%1 ya tiene otro uso)"_s.arg(pins[own])
                                    : u" (%1 ya es %2)"_s.arg(pins[own], owner);
    }
    const int proposal = isTaken ? freePinNear(paste, record, own) : std::max(0, own);
    QStringList offered = pins;
    offered.removeIf([&](const QString &pin) { return turnsLevel(int(pins.indexOf(pin))); });
    return int(pins.indexOf(Getitemobj(paste.prompts, offered, question, pins.value(proposal))));
}

/// What falls at a pin rises behind a negation.
int namesRowAt(const Pasting &paste, const Registroconfiguracion &record, int pin) {
    const int names = namesRowOf(record);
    if (!isTurnedAt(paste, record, pin))
        return names;
    return names == row::inputRises   ? row::inputFalls
           : names == row::inputFalls ? row::inputRises
                                      : names;
}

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
    const bool isNew = ownerOf(paste.before, place.cell).isEmpty();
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

/// Neither the program nor another name of the component reads, or writes, a pin of its port.
bool isFirstOfPort(const Pasting &paste, Cell name) {
    const Sistema61 &sistema = paste.target.sistema;
    const QString port = portLetterOf(sistema, name.cell);
    for (int pin = 0; pin < Listapines(sistema).size(); ++pin)
        for (const int names : pinNameRows)
            if (portListOf(names) == portListOf(name.row) && portLetterOf(sistema, pin) == port
                && !(pin == name.cell ? paste.before : sistema).Interfaz(pin, names).isEmpty())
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

/// Answers the group that serves the name. Several may read a port, each for its own tasks, but
/// who writes one stays the same.
int serve(Pasting &paste, Cell name, const Registroconfiguracion *pin, bool isNew) {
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

/// The program has something else there, so that the name has been given another pin.
bool isTakenFrom(const Pasting &paste, const Registroconfiguracion &name, int pin) {
    const QString owner = ownerOf(paste.before, pin);
    if (owner.isEmpty())
        return !isFreeFor(paste.before, {pin, namesRowOf(name)});
    const auto &records = paste.component.Configobjetos;
    const auto own = std::ranges::find_if(records, [&](const Registroconfiguracion &other) {
        return other.kind == recordKind::digital && other.value == owner;
    });
    return own == records.cend() || paste.valueOf(own->pin()) == paste.valueOf(name.pin());
}

BoundRecord placePinName(Pasting &paste, const Registroconfiguracion &record, const QString &name) {
    Sistema61 &sistema = paste.target.sistema;
    const Registroconfiguracion *pin = paste.record(record.pin());
    const std::optional<Cell> known = findPinName(sistema, record, name);
    Cell place = known.value_or(Cell{});
    if (!known) {
        place.cell = choosePin(paste, record, name, namesRowOf(record));
        place.row = namesRowAt(paste, record, place.cell);
    }
    if (place.cell < 0) {
        paste.leftOut += name;
        return {name};
    }
    if (!known)
        namePin(paste, place, pin, name);
    if (pin) // its other names go with it
        paste.movedPins[keyOfPin(paste, record)] = place.cell;
    const int group = serve(paste, place, pin, !known);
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
    const int moved = placeOfPin(paste, record);
    int own = moved >= 0
                  ? moved
                  : int(Listapines(paste.target.sistema).indexOf(paste.valueOf(record.pin())));
    if (own < 0 || (own != present->cell && moved < 0 && isTakenFrom(paste, record, own)))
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

void scanPortOf(Sistema61 &sistema, const QString &pin, Cell list) {
    const QString port = left(right(pin, 2), 1);
    if (list.cell == group::inputPorts && isLeftToRoutine(sistema, list.cell, port)) {
        // The fast group reads it for the routine. Dialogs show only one of mark and lists.
        sistema.set(*usersMark(sistema, list.cell, port), {});
        scanPortOf(sistema, pin, {list.cell, row::fastGroup});
    }
    sistema.set(list, Organizapuertos(sistema, sistema[list] + port));
}
