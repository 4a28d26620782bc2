#include "components/new_operands.h"

#include "build/resources/display.h"
#include "build/resources/state_machines.h"
#include "build/resources/tables.h"
#include "components/name_check.h"
#include "components/new_flags.h"
#include "components/new_pins.h"
#include "model/configuration/name_marks.h"
#include "model/configuration/symbol_areas.h"
#include "model/program/segments.h"
#include "names/listing.h"
#include "names/memory.h"
#include "names/system_bits.h"
#include "platform/item_lists.h"
#include "platform/numbers.h"
#include "platform/prompts.h"
#include "tasks/sequences.h"

namespace {

using NewRecord = Registroconfiguracion;

// --- Names with a value in the cell below

/// What is typed stays whole: the build works it out, or says why it cannot.
QString askValue(const Pasting &paste, const QString &prompt, const QString &proposal) {
    return paste.ask(prompt, proposal.isEmpty() ? u"0"_s : proposal);
}

QString askTime(const Pasting &paste, const QString &own) {
    const QStringList bases = Listatimsistema(paste.target.sistema, TimesListed::TimeBases);
    const QString base = Getitemobj(paste.prompts, QStringList{u"<< %1 >>"_s.arg(own)} + bases,
                                    u"Seleccione la Base de Tiempo"_s);
    if (!bases.contains(base))
        return own;
    return askValue(paste, u"Digite el Valor de la Constante de Tiempo"_s, decimal(number(own)))
           + u"...."_s + base;
}

QString companionFor(const Pasting &paste, const NewRecord &record, SymbolArea area) {
    const bool asks = record.type == NewRecord::Type::External;
    const bool isText = asks && record.mode == NewRecord::Mode::Text;
    const QString datum = paste.datum(record);
    const QString own = record.hasField() && !isText ? decimal(number(datum)) : datum;
    if (area == SymbolArea::Constants && asks)
        return paste.isTime(record) ? askTime(paste, trim(own))
                                    : askValue(paste, u"Digite el Valor de la Constante"_s, own);
    if (area == SymbolArea::Vectors && asks)
        return askValue(paste, u"Digite la Longitud del Vector"_s, own);
    if (area == SymbolArea::Flash && asks) { // its letters keep their case
        const auto typed = paste.prompts.input({u"Digite la Cadena de Memoria"_s, own});
        return typed && !typed->isEmpty() && *typed != own ? flashDataText(*typed) : own;
    }
    return own;
}

QString withLength(const NewRecord &record, const QString &name) {
    const int length = record.length();
    return Longvariables::asigna(name, length == 2 || length == 4 ? decimal(length) : u"1"_s);
}

QString declareSymbol(Pasting &paste, const NewRecord &record, const QString &name,
                      SymbolArea area) {
    if (!hasOfKind(paste, record, name)) {
        const Symbol symbol = area == SymbolArea::Variables
                                  ? Symbol{withLength(record, name)}
                                  : Symbol{name, companionFor(paste, record, area)};
        if (area == SymbolArea::Constants && trim(symbol.companion) != trim(paste.datum(record)))
            paste.givenValues += record.number;
        if (!Buscareemplazo(paste.target.sistema, area, symbol))
            paste.leftOut += name;
    }
    if (area == SymbolArea::Constants)
        return u'(' + name + u')';
    return area == SymbolArea::Definitions ? u'<' + name + u'>' : name;
}

// --- Tables and formats

void declareTable(Pasting &paste, const NewRecord &record, const QString &name) {
    Sistema61 &sistema = paste.target.sistema;
    const std::optional<int> row = user_table::freeRow(sistema);
    if (!row) {
        paste.leftOut += name;
        return;
    }
    const QStringList values = paste.valueOf(record.companion()).split(u',');
    for (int value = 0; value < user_table::valueCount; ++value)
        sistema.Interfaz(user_table::firstValue + value, *row, trim(values.value(value)));
    sistema.Interfaz(user_table::width, *row, decimal(record.width()) + u" Bits"_s);
    sistema.Interfaz(user_table::name, *row, name);
}

QString declareFormat(Pasting &paste, const QString &format) {
    if (const std::optional<int> number = placeFormat(paste.target.sistema, format))
        return operandOfFormat(*number, format);
    paste.leftOut += format;
    return u"[XX] "_s + format;
}

// --- What has blocks

QString declareSequence(Pasting &paste, const NewRecord &record, const QString &name) {
    Sistema61 &sistema = paste.target.sistema;
    if (const std::optional<int> known = findSequenceNamed(sistema, name))
        return sequenceOperand(sistema, *known);
    const int sequence = sequencesIn(sistema);
    if (sequence == segment::sequenceCount) {
        paste.leftOut += name;
        return bracketed(name);
    }
    completeStateForms(sistema);
    appendSequence(sistema, Quitasecuencia(name) + sequenceSuffix(sequence));
    if (const QString form = right(paste.datum(record), 1); !form.isEmpty() && form[0].isUpper())
        sistema.set(cell::stateForms, sistema[cell::stateForms].replace(2 * sequence, 1, form));
    return sequenceOperand(sistema, sequence);
}

QString declareState(Pasting &paste, const NewRecord &record, const QString &name) {
    Sistema61 &sistema = paste.target.sistema;
    const std::optional<int> sequence = sequenceOfRecord(paste, record);
    if (!sequence)
        return name;
    if (const std::optional<int> known = findStateNamed(sistema, *sequence, name))
        return sistema.Interface(*known, *sequence);
    const QString state = Quitasecuencia(name) + sequenceSuffix(*sequence);
    if (paste.component.block(record.number))
        paste.promised += state;
    else if (!appendState(sistema, *sequence, state))
        paste.leftOut += state;
    return state;
}

/// One that the component only calls is declared without blocks, so that there is something to
/// call.
QString declareCallee(Pasting &paste, const NewRecord &record, const QString &name) {
    const bool isModule = Propfunciones::presenta(record.value) != record.value;
    const QString stored = isModule ? Propfunciones::modifica(record.value, name) : name;
    if (hasOfKind(paste, record, name))
        return name;
    if (paste.component.block(record.number))
        paste.promised += name;
    else if (!Buscareemplazo(paste.target.sistema,
                             isModule ? SymbolArea::Modules : SymbolArea::Routines, {stored}))
        paste.leftOut += name;
    return stored;
}

} // namespace

BoundRecord Registraoperando(Pasting &paste, const Registroconfiguracion &record,
                             const QString &name) {
    const QString &kind = record.kind;
    if (const std::optional<SymbolArea> area = areaOfKind(kind))
        return {declareSymbol(paste, record, name, *area)};
    if (kind == recordKind::digital)
        return declarePinName(paste, record, name);
    if (kind == recordKind::sequence)
        return {declareSequence(paste, record, name)};
    if (kind == recordKind::state)
        return {declareState(paste, record, name)};
    if (kind == recordKind::routine)
        return {declareCallee(paste, record, name)};
    if (kind == recordKind::format)
        return {declareFormat(paste, name)};
    if (kind == recordKind::resource)
        return {bracketed(name)};
    if (hasOfKind(paste, record, name))
        return {name};
    if (kind == recordKind::flag || kind == recordKind::systemFlag)
        return {declareFlag(paste, record, name)};
    if (kind == recordKind::table)
        declareTable(paste, record, name);
    return {name};
}
