#include "components/record_editing.h"

#include "components/named_records.h"
#include "components/pin_scan.h"
#include "platform/numbers.h"

#include <QRegularExpression>

namespace {

/// The prefixes of a sequence bear its kind, but follow it.
bool isKind(const Registroconfiguracion &record, QStringView kinds) {
    return record.type != Registroconfiguracion::Type::Prefix
           && kinds.split(u' ').contains(record.kind);
}

QStringList withOthers(const QString &present, QStringView others) {
    QStringList choices{present};
    for (const QStringView other : others.split(u' ', Qt::SkipEmptyParts))
        choices += other.toString();
    choices.removeDuplicates();
    return choices;
}

bool mayBeExternal(const Registroconfiguracion &record) {
    using enum Registroconfiguracion::Mode;
    return isKind(record, u"DIR VEC FLS COD PIN CTE BOL FLG RUT EST SEC TAB")
           || (record.kind == u"GGG" && record.mode == Fixed)
           || (record.kind == recordKind::digital && record.mode == Pin)
           || (record.kind == recordKind::setting && record.mode == Fixed
               && isGroupRow(record.cell().row));
}

QStringList fieldChoices(const Registroconfiguracion &record) {
    if (isKind(record, u"ARG CTE VEC FLS GGG COD TSK ESD RCS"))
        return {};
    const QString number = record.hasField() ? decimal(wholeNumber(record.field)) : record.field;
    if (isKind(record, u"BOL FLG"))
        return withOthers(number, u"0 1 2 3 4 5 6 7");
    if (record.kind == recordKind::table)
        return withOthers(number, u"8 16");
    return {record.field};
}

} // namespace

RecordChoices choicesOf(const Registroconfiguracion &record) {
    return {.types = withOthers(QChar(char16_t(record.type)), mayBeExternal(record) ? u"I E" : u""),
            .modes = withOthers(QChar(char16_t(record.mode)), isKind(record, u"RUT EST")   ? u"X M"
                                                              : isKind(record, u"SEC TAB") ? u"B M"
                                                                                           : u""),
            .references = withOthers(record.referenceText(),
                                     isKind(record, u"CTE BOL FLG ESD") ? u"XXXX" : u""),
            .fields = fieldChoices(record)};
}

bool isFieldOf(const Registroconfiguracion &record, const QString &typed) {
    static const QRegularExpression number(
        u"^[0-9]{1,%1}$"_s.arg(Registroconfiguracion::fieldLength));
    return typed == record.field || number.match(typed).hasMatch();
}

Registroconfiguracion Objetopropiedades(const Registroconfiguracion &before,
                                        Registroconfiguracion edited) {
    using Record = Registroconfiguracion;
    if (edited == before)
        return before;
    const bool isExternal = edited.type == Record::Type::External;
    const bool hasCell = edited.mode == Record::Mode::Fixed || edited.mode == Record::Mode::Linked;
    if (isKind(edited, u"ARG SYS DIR")) {
        edited.value = before.value;
        edited.field = before.field;
        if (edited.comment.isEmpty())
            edited.comment = before.comment;
    } else if (isKind(edited, u"BOL FLG") && isExternal) {
        edited.reference.reset();
        edited.field = Record::noField;
    } else if (edited.kind == recordKind::routine && edited.mode == Record::Mode::Named) {
        edited.type = Record::Type::Internal;
    } else if (edited.kind == recordKind::routine && isExternal) {
        edited.mode = Record::Mode::Plain;
    } else if (edited.kind == recordKind::resource || (edited.kind == u"GGG" && hasCell)) {
        edited.field = before.field;
    } else if (edited.kind == recordKind::table && isExternal) {
        edited.mode = Record::Mode::Declared;
    }
    const bool hasValue = edited.hasField() && edited.mode != Record::Mode::Fixed;
    if (edited.kind == recordKind::constant && !hasValue && !edited.reference)
        edited.reference = before.reference;
    if (edited.value.isEmpty()) // such a line would end the records of its file
        edited.value = before.value;
    return edited;
}

void storeEdited(Archivocomponente &component, const Registroconfiguracion &before,
                 const Registroconfiguracion &edited) {
    renameInTexts(component, before, edited);
    QMap<int, Registroconfiguracion> &records = component.Configobjetos;
    for (Registroconfiguracion &record : records)
        if (nameSamePin(record, before)) {
            record.type = edited.type;
            record.value = edited.value;
            record.comment = edited.comment;
        }
    records[edited.number] = edited;
}
