#include "components/binder.h"

#include "build/resources/display.h"
#include "build/resources/own_clock.h"
#include "build/resources/tables.h"
#include "components/expression_names.h"
#include "components/external_operands.h"
#include "components/fixed_cells.h"
#include "components/flag_bytes.h"
#include "components/joined_variables.h"
#include "components/name_check.h"
#include "components/named_records.h"
#include "components/new_operands.h"
#include "components/new_pins.h"
#include "components/pin_records.h"
#include "components/replaced_settings.h"
#include "components/undone_paste.h"
#include "model/configuration/name_marks.h"
#include "model/configuration/symbol_areas.h"
#include "names/listing.h"
#include "platform/numbers.h"
#include "tasks/sequences.h"

namespace {

using RecordMode = Registroconfiguracion::Mode;

/// A record may use what those before it were bound to.
constexpr RecordFamily bindingOrder[] = {
    RecordFamily::Formats,     RecordFamily::Literals,    RecordFamily::PinNames,
    RecordFamily::SystemNames, RecordFamily::Constants,   RecordFamily::Variables,
    RecordFamily::Flags,       RecordFamily::Sequences,   RecordFamily::Routines,
    RecordFamily::States,      RecordFamily::Arrays,      RecordFamily::Tasks,
    RecordFamily::Prefixes,    RecordFamily::Expressions, RecordFamily::Settings,
    RecordFamily::Resources,   RecordFamily::Itself};

QString boundPrefix(Pasting &paste, const Registroconfiguracion &record) {
    const std::optional<int> sequence = sequenceOfRecord(paste, record);
    if (record.value != previousStatePrefix || !sequence)
        return record.value + mid(paste.valueOf(record.sequence()), 2);
    setCallsStates(paste.target.sistema, *sequence, true);
    return record.value + decimal(*sequence + 1) + u">]"_s;
}

/// What is worked out from others holds them as they were written, and not as references.
QString boundValue(const Pasting &paste, const QString &value) {
    return withOperands(value, [&](const QString &operand) {
        const Registroconfiguracion *record = recordNamed(paste.component.Configobjetos, operand);
        return record ? Resuelvereferencia(paste, referenceTo(record->number))
                      : stateHere(paste, operand);
    });
}

/// Constants may be worked out from others, and from arrays, whose names are all known only at the
/// end. What the program had stays as it was, and so does what the user has typed.
void bindConstants(Pasting &paste) {
    for (const Registroconfiguracion &record : paste.component.Configobjetos) {
        const QString value = paste.datum(record);
        const QString name = Quitamarca(paste.valueOf(record.number), u'(');
        if (record.kind != recordKind::constant
            || (enclosureLength(value) == 0 && !isExpression(value))
            || findSymbol(paste.before, SymbolArea::Constants, name)
            || paste.givenValues.contains(record.number))
            continue;
        if (const auto entry = findSymbol(paste.target.sistema, SymbolArea::Constants, name))
            setSymbol(paste.target.sistema, SymbolArea::Constants, *entry,
                      {name, boundValue(paste, value)});
    }
}

/// And so may the values of tables.
void bindTables(Pasting &paste) {
    Sistema61 &sistema = paste.target.sistema;
    for (const Registroconfiguracion &record : paste.component.Configobjetos) {
        const QString name = paste.valueOf(record.number);
        const std::optional<int> row = user_table::rowNamed(sistema, name);
        if (record.kind != recordKind::table || !row || user_table::rowNamed(paste.before, name))
            continue;
        for (int value = 0; value < user_table::valueCount; ++value) {
            const Cell place{user_table::firstValue + value, *row};
            sistema.set(place, boundValue(paste, sistema[place]));
        }
    }
}

/// A format of the component with its lines where the display has them that the program has now.
QString onLinesOfHere(const Pasting &paste, const QString &format) {
    Sistema61 theirs = withPeripheralsOfComponent(paste);
    theirs.set(formatCell(0), format);
    return withLinesOfHere(paste.target.sistema, theirs)[formatCell(0)];
}

/// Whether the component's display comes is known only after its formats have got their numbers.
void fitNewFormats(Pasting &paste) {
    for (const Registroconfiguracion &record : paste.component.Configobjetos) {
        if (record.kind != recordKind::format
            || record.type != Registroconfiguracion::Type::Internal)
            continue;
        const int format = formatOfOperand(paste.valueOf(record.number));
        if (format < 0 || !paste.before[formatCell(format)].isEmpty())
            continue;
        const QString text = onLinesOfHere(paste, record.value);
        paste.target.sistema.set(formatCell(format), text);
        paste.Vrvalor[record.number].text = operandOfFormat(format, text);
    }
}

QString askOwnName(const Pasting &paste, const Registroconfiguracion &record, const QString &name) {
    const QMap<QString, QString> named{
        {recordKind::routine, u"del Módulo"_s},
        {recordKind::sequence, u"de la Secuencia"_s},
        {recordKind::table, u"de la Tabla"_s},
        {recordKind::state, u"del Estado de la Secuencia "_s + paste.valueOf(record.sequence())}};
    if (!named.contains(record.kind))
        return name;
    const QString typed = paste.ask(u"Digite el Nombre "_s + named[record.kind], name);
    return typed == name ? name : Verificaoperando(paste, record, typed);
}

QString bindSetting(Pasting &paste, const Registroconfiguracion &record) {
    const QString text = textOfSetting(paste, record);
    writeFixedCell(paste, record.cell(), text);
    return text;
}

BoundRecord bindInternal(Pasting &paste, const Registroconfiguracion &record) {
    const QString &kind = record.kind;
    if (record.mode == RecordMode::Fixed)
        return {bindSetting(paste, record)};
    if (record.mode == RecordMode::Linked) {
        const QString name = linkedName(paste, record);
        return {kind == recordKind::resource ? bracketed(name) : name};
    }
    if (kind == recordKind::expression)
        return {withFormatsHere(paste, boundValue(paste, record.value))};
    if (kind == recordKind::format)
        return Registraoperando(paste, record, onLinesOfHere(paste, record.value));
    // A task needs its name only when it is placed, and a pin is known by that of its port.
    if (kind == recordKind::code || (kind == recordKind::digital && record.mode != RecordMode::Pin))
        return {record.value};

    QString name = Verificaoperando(paste, record, Propfunciones::presenta(record.value));
    if (record.mode == RecordMode::Named)
        name = askOwnName(paste, record, name);
    if (kind == recordKind::flag)
        settleFlagByte(paste, record, name);
    const bool hasBlocks = kind == recordKind::routine || kind == recordKind::state;
    return record.mode == RecordMode::Plain && !hasBlocks ? BoundRecord{name}
                                                          : Registraoperando(paste, record, name);
}

/// The record of the same input for another group, which has been bound.
const Registroconfiguracion *boundNamesake(const Pasting &paste,
                                           const Registroconfiguracion &record) {
    for (const Registroconfiguracion &other : paste.component.Configobjetos)
        if (other.number < record.number && nameSamePin(other, record))
            return &other;
    return nullptr;
}

/// What the first group reads, the others read as well.
BoundRecord bindToNamesake(Pasting &paste, const Registroconfiguracion &record,
                           const Registroconfiguracion &namesake) {
    const BoundRecord first = paste.Vrvalor.value(namesake.number);
    const bool isPin = findPinName(paste.target.sistema, record, first.text)
                       || paste.followingPinNames.contains(namesake.number);
    return isPin ? Registraoperando(paste, record, first.text) : first;
}

BoundRecord bindRecord(Pasting &paste, const Registroconfiguracion &record) {
    using enum Registroconfiguracion::Type;
    if (const Registroconfiguracion *namesake = boundNamesake(paste, record))
        return bindToNamesake(paste, record, *namesake);
    if (record.type == Internal)
        return bindInternal(paste, record);
    if (record.type == External && record.kind != recordKind::code)
        return bindExternal(paste, record);
    if (record.type == Prefix && record.kind == recordKind::sequence)
        return {boundPrefix(paste, record)};
    return {withOwnClock(paste.target.sistema, withFormatsHere(paste, record.value),
                         CountedClock::parse(record.comment))};
}

} // namespace

void Enlazaoperandos(Pasting &paste) {
    for (const Registroconfiguracion &record : paste.component.Configobjetos)
        paste.Vrvalor[record.number] = {record.value};
    paste.joined = joinedRecords(paste);
    paste.takesNamesBack = followsUndonePaste(paste);
    for (const RecordFamily family : bindingOrder) {
        for (int number = rangeOf(family).first; number <= rangeOf(family).last; ++number)
            if (const Registroconfiguracion *record = paste.record(number))
                paste.Vrvalor[number] = bindRecord(paste, *record);
        placeFollowingPinNames(paste);
        if (family == RecordFamily::Constants) {
            bindConstants(paste);
            paste.joined = joinedRecords(paste);
        }
    }
    fitNewFormats(paste);
    bindConstants(paste);
    bindTables(paste);
}
