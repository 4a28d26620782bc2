#include "components/record_writer.h"

#include "build/resources/display.h"
#include "build/resources/own_clock.h"
#include "build/resources/pins.h"
#include "build/resources/ports.h"
#include "build/resources/tables.h"
#include "components/expression_names.h"
#include "components/joined_variables.h"
#include "components/pin_scan.h"
#include "model/configuration/areas.h"
#include "model/configuration/name_marks.h"
#include "model/configuration/repeated_names.h"
#include "model/configuration/symbol_areas.h"
#include "names/listing.h"
#include "names/pins.h"
#include "names/registers.h"
#include "peripherals/digital_pins.h"
#include "platform/numbers.h"
#include "project/program_document.h"
#include "tasks/sequences.h"

#include <algorithm>

namespace {

bool namesRoutine(Cell place) {
    for (const SymbolArea area : {SymbolArea::Routines, SymbolArea::Modules})
        for (int entry = 0; entry < Capacidadsimbolos(area); ++entry)
            if (symbolCell(area, entry) == place)
                return true;
    return false;
}

/// Whether records of clocks tell different times. An old component tells none, and the user may
/// have written something else there.
bool areOtherTimes(const QString &comment, const QString &other) {
    return comment != other && !CountedClock::parse(comment).name.isEmpty()
           && !CountedClock::parse(other).name.isEmpty();
}

} // namespace

RecordWriter::RecordWriter(Archivocomponente &component, const ProgramDocument &source)
    : m_component(component),
      m_sistema(source.sistema),
      m_joinedVariables(joinedVariables(source)) {}

std::optional<int> RecordWriter::nameIn(Cell place, std::optional<int> readingGroup) {
    using enum RecordFamily;
    const QString name = m_sistema[place], below = m_sistema.Interfaz(place.cell, place.row + 1);
    if (name.isEmpty())
        return {};
    if (namesRoutine(place)) {
        const std::optional<int> listed = findRoutine(Propfunciones::presenta(name));
        return listed ? *listed : add(Routines, {.kind = recordKind::routine, .value = name});
    }
    const std::optional<NameKind> named = Tipoindice(place.row);
    if (!named)
        return {};

    const QString &kind = named->code;
    const auto family = RecordFamily(named->group);
    if (kind == recordKind::variable)
        return variable(place);
    if (kind == recordKind::constant)
        return constant(name, below);
    if (kind == recordKind::flag)
        return flag(place);
    if (kind == recordKind::digital)
        return pinName(place, readingGroup);
    if (kind == recordKind::vector)
        return declared(family, kind, name, Record::fieldOf(wholeNumber(below)));
    if (kind == recordKind::table)
        return declared(family, kind, name,
                        Record::fieldOf(user_table::holdsWords(m_sistema, place.row) ? 16 : 8),
                        valuesOfTable(name, place.row));
    if (kind == recordKind::resource)
        return Registraargumento(family, {.mode = Record::Mode::Linked,
                                          .kind = kind,
                                          .field = Record::fieldOf(place),
                                          .value = trim(name)});
    if (kind == recordKind::format)
        return format(place);
    return declared(family, kind, name, Record::noField, below);
}

int RecordWriter::literal(const QString &text, Record::Mode mode) {
    return Registraargumento(RecordFamily::Literals,
                             {.type = Record::Type::Literal,
                              .mode = mode,
                              .kind = recordKind::literal,
                              .value = text,
                              .comment = CountedClock::in(text, m_sistema).text()});
}

int RecordWriter::Registraargumento(RecordFamily family, const Record &record) {
    for (const Record &present : std::as_const(m_component.Configobjetos))
        if (present.kind == record.kind && present.value == record.value
            && (!record.reference || present.reference == record.reference)
            && !areOtherTimes(present.comment, record.comment))
            return present.number;
    return add(family, record);
}

int RecordWriter::add(RecordFamily family, Record record) {
    // The counters come from a file, and are not relied on.
    const RecordRange range = rangeOf(family);
    int &counter = m_component.Numeracionobjeto[size_t(family)];
    counter = std::max(counter, range.first);
    while (m_component.Configobjetos.contains(counter))
        ++counter;
    m_overflowed |= counter > range.last;
    record.number = counter++;
    m_component.Configobjetos[record.number] = record;
    return record.number;
}

std::optional<int> RecordWriter::find(const QString &kind, const QString &value,
                                      std::optional<int> reference) const {
    for (const Record &record : std::as_const(m_component.Configobjetos))
        if (record.kind == kind && record.value == value
            && (!reference || record.reference == reference))
            return record.number;
    return {};
}

std::optional<int> RecordWriter::findRoutine(const QString &name) const {
    for (const Record &record : std::as_const(m_component.Configobjetos))
        if (record.kind == recordKind::routine && Propfunciones::presenta(record.value) == name)
            return record.number;
    return {};
}

std::optional<int> RecordWriter::findSequence(int sequence) const {
    return find(recordKind::sequence, Quitasecuencia(nameOfSequence(m_sistema, sequence)));
}

int RecordWriter::prefix(const QString &text, int sequenceRecord) {
    return Registraargumento(RecordFamily::Prefixes, {.type = Record::Type::Prefix,
                                                      .kind = recordKind::sequence,
                                                      .reference = sequenceRecord,
                                                      .value = text});
}

/// `companion`: a text that goes with the name, in a record of its own.
int RecordWriter::declared(RecordFamily family, const QString &kind, const QString &name,
                           const QString &field, const QString &companion) {
    const QString text = withFormatRecords(companion);
    if (const std::optional<int> listed = find(kind, name))
        return shared(*listed, field, text);
    Record record{.mode = Record::Mode::Declared, .kind = kind, .field = field, .value = name};
    if (!text.isEmpty())
        record.reference = literal(text);
    return add(family, record);
}

/// A paste declares them by their numbers, and a display begins with the first one. So they keep
/// their order, whichever block is the first to show one.
int RecordWriter::format(Cell place) {
    const QString text = m_sistema[place];
    if (const std::optional<int> listed = find(recordKind::format, text))
        return *listed;
    const Record record{.mode = Record::Mode::Declared, .kind = recordKind::format, .value = text};
    const int number = rangeOf(RecordFamily::Formats).first
                       + (place.row - row::displayFormats) * listLength + place.cell;
    if (m_component.Configobjetos.contains(number)) // by another program's format
        return add(RecordFamily::Formats, record);
    m_component.Configobjetos[number] = record;
    m_component.Configobjetos[number].number = number;
    return number;
}

QString RecordWriter::withFormatRecords(const QString &text) {
    return withFormatTables(text, [this](int number) {
        return hasFormat(m_sistema, number) ? std::optional(format(formatCell(number))
                                                            - rangeOf(RecordFamily::Formats).first)
                                            : std::nullopt;
    });
}

/// The user is asked when the component has the name with something else behind it.
int RecordWriter::shared(int listed, const QString &field, const QString &companion) {
    const Record &present = m_component.Configobjetos[listed];
    const Record behind = m_component.Configobjetos.value(present.companion().value_or(0));
    const QString time = CountedClock::in(companion, m_sistema).text();
    if (present.type == Record::Type::Internal
        && (present.field != field || behind.value != companion
            || areOtherTimes(behind.comment, time)))
        m_differing += present.value;
    return listed;
}

/// With all that a block uses as one with it, in their order: so they will be declared.
int RecordWriter::variable(Cell place) {
    const QString wanted = Longvariables::presenta(m_sistema[place]);
    const int own = findSymbol(m_sistema, SymbolArea::Variables, wanted).value_or(0);
    int entry = own;
    while (m_joinedVariables.value(entry - 1))
        --entry;
    for (int record = 0;; ++entry) {
        const QString name = symbolAt(m_sistema, SymbolArea::Variables, entry).name;
        const int listed =
            declared(RecordFamily::Variables, recordKind::variable, Longvariables::presenta(name),
                     Record::fieldOf(std::max(wholeNumber(left(name, 1)), 1)));
        if (entry == own)
            record = listed;
        if (entry >= own && !m_joinedVariables.value(entry))
            return record;
    }
}

/// A time, a negative number or a character's name would not survive in five digits. What its value
/// is worked out from comes along, or is compared with what the component has.
int RecordWriter::constant(const QString &name, const QString &value) {
    const QString field = Record::fieldOf(wholeNumber(value));
    const bool fits = !value.startsWith(u'-') && decimal(wholeNumber(field)) == value;
    const bool isFollowed = m_followedConstants.contains(name);
    m_followedConstants += name;
    const int record = declared(RecordFamily::Constants, recordKind::constant, name,
                                fits ? field : Record::noField, fits ? QString() : value);
    if (!isFollowed && (enclosureLength(value) > 0 || isExpression(value)))
        bringNamesIn(value);
    return record;
}

void RecordWriter::bringNamesIn(const QString &value) {
    for (const QString &operand : namesIn(value)) {
        if (operand.startsWith(u'<')) {
            if (const auto definition = findDefinition(m_sistema, Quitamarca(operand, u'<')))
                nameIn(*definition);
        } else if (const auto named = findName(m_sistema, Quitamarca(operand, u'('));
                   named && !named->isState)
            nameIn(named->place);
    }
}

/// A state has the number of its sequence in its name, and the next program another one. So the
/// values refer to its record.
QString RecordWriter::valuesOfTable(const QString &name, int row) {
    if (m_valuesOfTables.contains(name))
        return m_valuesOfTables[name];
    QStringList values = Datostabla(m_sistema, row).split(u','), others;
    for (QString &value : values) {
        const std::optional<NamePlace> named =
            isNumber(value) ? std::nullopt : findName(m_sistema, value);
        if (!named || !named->isState) {
            if (!isNumber(value))
                others += value;
            continue;
        }
        const std::optional<int> sequence = findSequence(named->place.row);
        const std::optional<int> state =
            sequence ? find(recordKind::state, Quitasecuencia(value), sequence) : std::nullopt;
        if (state)
            value = referenceTo(*state);
        else
            m_tablesOfStrangeStates += name;
    }
    m_valuesOfTables[name] = values.join(u',');
    for (const QString &value : std::as_const(others)) // some may lead back to this table
        bringNamesIn(value);
    return m_valuesOfTables[name];
}

int RecordWriter::flag(Cell place) {
    constexpr int cellsOfByte = 9; // its name, then those of its bits
    const int offset = place.cell % cellsOfByte;
    const QString byte = m_sistema.Interfaz(place.cell - offset, place.row);
    const bool inRegister = Listavarsistema(m_sistema, SystemBytesListed::WithFlags).contains(byte);
    Record record{.mode = Record::Mode::Bit,
                  .kind = inRegister ? recordKind::systemFlag : recordKind::flag,
                  .field = Record::fieldOf(offset - 1),
                  .value = m_sistema[place]};
    if (const std::optional<int> listed = find(record.kind, record.value))
        return *listed;
    if (inRegister)
        record.reference = Registraargumento(
            RecordFamily::SystemNames,
            {.type = Record::Type::System, .kind = recordKind::system, .value = byte});
    else if (const auto entry = findSymbol(m_sistema, SymbolArea::Variables, byte))
        record.reference = nameIn(symbolCell(SymbolArea::Variables, *entry));
    return add(RecordFamily::Flags, record);
}

int RecordWriter::pinName(Cell place, std::optional<int> readingGroup) {
    if (const std::optional<int> listed = find(recordKind::digital, m_sistema[place])) {
        const Record &present = m_component.Configobjetos[*listed];
        const Record pin = m_component.Configobjetos.value(present.pin().value_or(0));
        const Record logic = m_component.Configobjetos.value(pin.logic().value_or(0));
        if (present.type == Record::Type::Internal
            && (pin.value != Listapines(m_sistema).value(place.cell)
                || present.cell().row != place.row
                || wholeNumber(logic.value)
                       != wholeNumber(m_sistema.Interfaz(place.cell, row::pinCodes))))
            m_differing += present.value;
        return readingGroup ? pinNameIn(*readingGroup, *listed, place) : *listed;
    }
    return add(RecordFamily::PinNames, {.mode = Record::Mode::Pin,
                                        .kind = recordKind::digital,
                                        .reference = pin(place, readingGroup),
                                        .field = Record::fieldOf(Cell{0, place.row}),
                                        .value = m_sistema[place]});
}

/// The record of a listed input for one of the groups that read it.
int RecordWriter::pinNameIn(int readingGroup, int listed, Cell place) {
    Record name = m_component.Configobjetos[listed];
    for (const Record &each : std::as_const(m_component.Configobjetos))
        if (nameSamePin(each, name)
            && m_component.Configobjetos.value(each.pin().value_or(0)).cell().row == readingGroup)
            return each.number;
    if (!name.pin()) // the user chooses it at each paste
        return listed;
    name.reference = pin(place, readingGroup);
    return add(RecordFamily::PinNames, name);
}

/// The pin below a name: its logic, and the list of ports in which it is read or written.
int RecordWriter::pin(Cell name, std::optional<int> readingGroup) {
    const QString port = portLetterOf(m_sistema, name.cell);
    const int list = portListOf(name.row);
    QList<int> groups{row::normalGroup, row::slowGroup};
    if (list == group::outputPorts) // the fastest that writes it
        groups.prepend(row::fastGroup);
    const int group = readingGroup.value_or(
        groupWithPort(m_sistema, list, port, groups).value_or(row::fastGroup));
    Record record{.kind = recordKind::digital,
                  .field = Record::fieldOf(Cell{list, group}),
                  .value = Listapines(m_sistema).value(name.cell, u"PORT"_s)};
    if (const QString logic = trim(m_sistema.Interfaz(name.cell, row::pinCodes)); !logic.isEmpty())
        record.reference = literal(logic);

    QStringList words;
    if (list == group::inputPorts && readInput(m_sistema, name.cell).pullUp)
        words += pullUpWord;
    if (list == group::inputPorts && m_sistema[filteredPortsOf(group)].contains(port))
        words += filterWord;
    if (list == group::inputPorts && m_sistema[cell::sharedPorts].contains(port)
        && !m_sistema.Interfaz(name.cell, row::outputs).isEmpty())
        words += sharedWord;
    if (list == group::outputPorts && isLeftToRoutine(m_sistema, list, port))
        words += byRoutineWord;
    if (const int board = boardOf(name); board > 1)
        words += boardWord + decimal(board);
    record.comment = words.join(u", "_s);
    return add(RecordFamily::Resources, record);
}

/// Names of one program share the pin. Those of another one have theirs.
int RecordWriter::boardOf(Cell pinName) const {
    const QString pin = Listapines(m_sistema).value(pinName.cell);
    int boards = 0;
    for (const Record &other : std::as_const(m_component.Configobjetos)) {
        const Record present = m_component.Configobjetos.value(other.pin().value_or(0));
        if (other.kind != recordKind::digital || other.mode != Record::Mode::Pin
            || present.value != pin)
            continue;
        if (m_sistema.Interfaz(pinName.cell, other.cell().row) == other.value)
            return boardOfPin(present);
        boards = std::max(boards, boardOfPin(present));
    }
    return boards + 1;
}

QString Datostabla(const Sistema61 &sistema, int row) {
    return namesUpToGap(sistema, {user_table::firstValue, row}, user_table::valueCount).join(u',');
}
