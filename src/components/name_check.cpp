#include "components/name_check.h"

#include "build/resources/tables.h"
#include "build/templates/alias_names.h"
#include "components/joined_variables.h"
#include "components/new_pins.h"
#include "components/pin_records.h"
#include "model/configuration/name_marks.h"
#include "model/configuration/repeated_names.h"
#include "model/program/editable_devices.h"
#include "model/program/renaming.h"
#include "names/flags.h"
#include "names/listing.h"
#include "names/memory.h"
#include "names/sequences.h"
#include "platform/numbers.h"
#include "platform/prompts.h"
#include "tasks/sequences.h"

#include <algorithm>

namespace {

/// What stands below its name.
QString valueBrought(const Pasting &paste, const Registroconfiguracion &record) {
    const QString datum = trim(paste.datum(record));
    return record.hasField() ? decimal(number(datum)) : datum;
}

std::optional<int> placeByBareName(const QStringList &names, const QString &name) {
    const auto found = std::ranges::find(names, Quitasecuencia(name), Quitasecuencia);
    return found == names.end() ? std::nullopt : std::optional(int(found - names.begin()));
}

/// Sequences and states are stored with the suffix of the sequence.
QString storedName(const Pasting &paste, const Registroconfiguracion &record, const QString &name) {
    if (record.kind == recordKind::sequence)
        return Quitasecuencia(name) + sequenceSuffix(sequencesIn(paste.target.sistema));
    if (record.kind == recordKind::state)
        return Quitasecuencia(name) + sequenceSuffix(sequenceOfRecord(paste, record).value_or(0));
    return name;
}

bool wantsAnother(const Pasting &paste, const Registroconfiguracion &record, const QString &name) {
    const QString values = otherValue(paste, record, name);
    return paste.prompts.message(
               {.text = u"El Operando \"%1\" ya Existe, Desea crear uno Nuevo ?"_s.arg(name)
                        + (values.isEmpty() ? QString() : lineEnd + u"Aquí es "_s + values),
                .buttons = Prompts::Buttons::YesNo,
                .icon = Prompts::Icon::Question})
           == Prompts::Answer::Yes;
}

/// The user is told why not.
bool canBeDeclared(const Pasting &paste, const Registroconfiguracion &record, const QString &name) {
    const QString stored = storedName(paste, record, name);
    if (!canBeName(name, paste.prompts))
        return false;
    if (!canStandFor(paste, record, name)) {
        const QString reason =
            record.kind == recordKind::digital
                ? u"no es la Entrada que el Componente Necesita: una es Nivel y la Otra Flanco, o "
                  "una Está Negada y la Otra no"_s
                : u"no Tiene la Longitud, la Forma o el Lugar que el Componente Necesita"_s;
        paste.prompts.message(
            {.text = u"\"%1\" ya Existe, pero %2. Digite Otro Nombre"_s.arg(name, reason)});
        return false;
    }
    if (paste.promised.contains(stored)) {
        tellRepeated(stored, paste.prompts);
        return false;
    }
    return record.kind == recordKind::definition
           || !Repetidos(paste.target.sistema, stored, paste.prompts);
}

/// Whoever chooses a variable for an open record knows what stands behind it.
bool hasItsNeighbours(const Pasting &paste, const Registroconfiguracion &record, int entry) {
    const auto isAt = [&](int place, int number) {
        const QString stored = symbolAt(paste.target.sistema, SymbolArea::Variables, place).name;
        return Longvariables::presenta(stored) == paste.valueOf(number);
    };
    if (record.type == Registroconfiguracion::Type::Internal)
        for (const auto &[variable, next] : paste.joined.asKeyValueRange())
            if ((variable == record.number && !isAt(entry + 1, next))
                || (next == record.number && !isAt(entry - 1, variable)))
                return false;
    return true;
}

} // namespace

std::optional<SymbolArea> areaOfKind(const QString &kind) {
    static const QMap<QString, SymbolArea> areas{{recordKind::variable, SymbolArea::Variables},
                                                 {recordKind::constant, SymbolArea::Constants},
                                                 {recordKind::vector, SymbolArea::Vectors},
                                                 {recordKind::flash, SymbolArea::Flash},
                                                 {recordKind::definition, SymbolArea::Definitions}};
    return areas.contains(kind) ? std::optional(areas[kind]) : std::nullopt;
}

std::optional<int> findSequenceNamed(const Sistema61 &sistema, const QString &name) {
    const QStringList sequences = Listamaquinas(sistema);
    if (sequences.contains(name)) // linked ones differ by their suffix alone
        return int(sequences.indexOf(name));
    return placeByBareName(sequences, name);
}

std::optional<int> sequenceOfRecord(const Pasting &paste, const Registroconfiguracion &record) {
    return findSequenceNamed(paste.target.sistema,
                             Quitamarca(paste.valueOf(record.sequence()), u'['));
}

std::optional<int> findStateNamed(const Sistema61 &sistema, int sequence, const QString &name) {
    return placeByBareName(Listaestados(sistema, sequence), name);
}

bool canStandFor(const Pasting &paste, const Registroconfiguracion &record, const QString &name) {
    if (record.kind == recordKind::digital) {
        const std::optional<Cell> present = findPinName(paste.target.sistema, record, name);
        const bool isLevel = namesRowOf(record) == row::inputLevels;
        return !present
               || ((present->row == row::inputLevels) == isLevel
                   && !(isLevel && isNegatedOtherwise(paste, record, present->cell)));
    }
    const std::optional<SymbolArea> area = areaOfKind(record.kind);
    const std::optional<int> entry =
        area ? findSymbol(paste.target.sistema, *area, name) : std::nullopt;
    if (!entry)
        return true;
    const Symbol present = symbolAt(paste.target.sistema, *area, *entry);
    switch (*area) {
    case SymbolArea::Variables: // of a longer one the blocks would have the high byte
        return std::max(wholeNumber(present.name), 1) == std::max(record.length(), 1)
               && hasItsNeighbours(paste, record, *entry);
    case SymbolArea::Vectors:
        return wholeNumber(present.companion) >= record.length();
    case SymbolArea::Flash: // "16:DATA"
        return wholeNumber(present.companion) >= wholeNumber(paste.datum(record));
    default:
        return !paste.isTime(record) || present.companion.contains(u"....[");
    }
}

bool hasOfKind(const Pasting &paste, const Registroconfiguracion &record, const QString &name) {
    const Sistema61 &sistema = paste.target.sistema;
    const QString &kind = record.kind;
    if (name.isEmpty())
        return false;
    if (const std::optional<SymbolArea> area = areaOfKind(kind))
        return findSymbol(sistema, *area, name) && canStandFor(paste, record, name);
    if (kind == recordKind::routine)
        return findSymbol(sistema, SymbolArea::Routines, name)
               || findSymbol(sistema, SymbolArea::Modules, name);
    if (kind == recordKind::flag || kind == recordKind::systemFlag)
        return Listabanderas(sistema).contains(name);
    if (kind == recordKind::table)
        return Listatablas(sistema, TablesListed::Declared).contains(name);
    if (kind == recordKind::digital)
        return findPinName(sistema, record, name) && canStandFor(paste, record, name);
    if (kind == recordKind::state) {
        const std::optional<int> sequence = sequenceOfRecord(paste, record);
        return sequence && findStateNamed(sistema, *sequence, name);
    }
    return kind == recordKind::sequence && findSequenceNamed(sistema, name);
}

QStringList operandsOfName(const QString &name) {
    return inputOperands(name) << name << u'(' + name + u')' << u'<' + name + u'>';
}

bool isNamedAmong(const QStringList &operands, const Registroconfiguracion &record) {
    const QStringList own = operandsOfName(Propfunciones::presenta(record.value));
    return std::ranges::any_of(own, [&](const QString &name) { return operands.contains(name); });
}

QString freeName(const Pasting &paste, const Registroconfiguracion &record, const QString &first) {
    const auto isTaken = [&](const QString &name) {
        const QString stored = storedName(paste, record, name);
        return hasOfKind(paste, record, name) || paste.promised.contains(stored)
               || findName(paste.target.sistema, stored);
    };
    QString name = first;
    for (int copy = 2; isTaken(name); ++copy)
        name = first + u'_' + decimal(copy);
    return name;
}

bool isNamedByDevice(const Pasting &paste, const Registroconfiguracion &record,
                     const QString &name) {
    return name == Propfunciones::presenta(record.value)
           && isNamedAmong(namesInDevices(paste.component.Dispositivosobjeto), record);
}

namespace {

/// What constants of the component are worked out from. What it does not bring, the program has.
AliasTable broughtValues(const Pasting &paste) {
    Sistema61 brought;
    for (const Registroconfiguracion &record : paste.component.Configobjetos)
        if (const std::optional<SymbolArea> area = areaOfKind(record.kind);
            area == SymbolArea::Constants || area == SymbolArea::Vectors
            || area == SymbolArea::Flash)
            std::ignore =
                Buscareemplazo(brought, *area, {record.value, valueBrought(paste, record)});
    AliasTable names;
    addValueNames(brought, names);
    addValueNames(paste.target.sistema, names);
    return names;
}

} // namespace

QString stateHere(const Pasting &paste, const QString &value) {
    const QString bare = Quitasecuencia(value);
    QList<int> states;
    if (value.startsWith(referenceMark))
        states += wholeNumber(value.sliced(referenceMark.size()));
    else if (bare != value) // in an older file
        for (const Registroconfiguracion &record : paste.component.Configobjetos)
            if (record.kind == recordKind::state && Quitasecuencia(record.value) == bare)
                states += record.number;
    if (states.isEmpty())
        return value;
    const Registroconfiguracion *state = paste.record(states.first());
    if (!state || states.size() > 1) // better a name that the build refuses than the wrong state
        return bare;
    const QString name = paste.valueOf(state->number);
    const std::optional<int> sequence = sequenceOfRecord(paste, *state);
    const std::optional<int> known =
        sequence ? findStateNamed(paste.target.sistema, *sequence, name) : std::nullopt;
    return known ? paste.target.sistema.Interface(*known, *sequence) : name;
}

QString otherValue(const Pasting &paste, const Registroconfiguracion &record, const QString &name) {
    if (record.kind == recordKind::digital)
        return otherWiring(paste, record, name);
    const Sistema61 &sistema = paste.target.sistema;
    const std::optional<SymbolArea> area = areaOfKind(record.kind);
    const bool isTable = record.kind == recordKind::table;
    QString here, there = valueBrought(paste, record);
    if (area == SymbolArea::Constants || area == SymbolArea::Flash
        || area == SymbolArea::Definitions) {
        if (const auto entry = findSymbol(sistema, *area, name))
            here = trim(symbolAt(sistema, *area, *entry).companion);
    } else if (isTable) {
        QStringList values = trim(paste.valueOf(record.companion())).split(u',');
        for (QString &value : values)
            value = stateHere(paste, value);
        there = values.join(u',');
        if (const std::optional<int> row = user_table::rowNamed(sistema, name))
            here = namesUpToGap(sistema, {user_table::firstValue, *row}, user_table::valueCount)
                       .join(u',');
    }
    if (here.isEmpty() || there.isEmpty())
        return {};
    if (isTable || area == SymbolArea::Constants) {
        AliasTable names;
        addValueNames(sistema, names);
        here = valuesAsNumbers(names, here);
        there = valuesAsNumbers(broughtValues(paste), there);
    }
    return here == there ? QString() : here + u", y en el Componente "_s + there;
}

QString Verificaoperando(const Pasting &paste, const Registroconfiguracion &record,
                         const QString &wanted) {
    const QString fallback = freeName(paste, record, paste.defaultName(record));
    const std::optional<QString> afterWord =
        wanted == record.value ? nameAfterItsWord(paste, record) : std::nullopt;
    for (QString name = upper(trim(cellText(afterWord.value_or(wanted))));;) {
        // Who shares a sequence shares its states, and who shares a word both of its bytes.
        if (hasOfKind(paste, record, name)
                ? record.kind == recordKind::state || name == afterWord || paste.takesNamesBack
                      || isNamedByDevice(paste, record, name) || !wantsAnother(paste, record, name)
                : canBeDeclared(paste, record, name))
            return name;
        const std::optional<QString> typed =
            paste.prompts.input({u"Digite el Nombre del Operando"_s, fallback});
        name = upper(trim(cellText(typed.value_or(QString()))));
        if (name.isEmpty())
            return fallback;
    }
}
