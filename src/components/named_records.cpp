#include "components/named_records.h"

#include "components/expression_names.h"
#include "model/configuration/name_marks.h"
#include "model/program/editable_devices.h"
#include "platform/numbers.h"

#include <QRegularExpression>
#include <QSet>

#include <algorithm>
#include <utility>

namespace {

using Record = Registroconfiguracion;
using RecordsByNumber = QMap<int, Record>;

/// Empty: nothing is worked out from such a record.
QString operandNaming(const Record &record) {
    if (record.type == Record::Type::Prefix)
        return {};
    if (record.kind == recordKind::constant)
        return u'(' + record.value + u')';
    if (record.kind == recordKind::definition)
        return u'<' + record.value + u'>';
    const QStringList bare{recordKind::variable, recordKind::vector, recordKind::flash,
                           recordKind::table,    recordKind::flag,   recordKind::routine};
    return bare.contains(record.kind) ? Propfunciones::presenta(record.value) : QString();
}

/// The record with the text that a record is worked out from.
std::optional<int> textOf(const Record &record) {
    if (record.kind == recordKind::expression)
        return record.number;
    return record.kind == recordKind::constant || record.kind == recordKind::table
               ? record.companion()
               : std::nullopt;
}

QList<int> referencesIn(const QString &text) {
    static const QRegularExpression reference(referenceMark + u"([0-9]+)"_s);
    QList<int> numbers;
    for (const QRegularExpressionMatch &match : reference.globalMatch(text))
        numbers += wholeNumber(match.captured(1));
    return numbers;
}

QList<int> namedIn(const RecordsByNumber &records, const QString &text) {
    QList<int> numbers = referencesIn(text);
    for (const QString &value : text.split(u','))
        for (const QString &operand : namesIn(value))
            if (const Record *record = recordNamed(records, operand))
                numbers += record->number;
    return numbers;
}

} // namespace

const Registroconfiguracion *recordNamed(const RecordsByNumber &records, const QString &operand) {
    const auto found = std::ranges::find_if(records, [&](const Record &record) {
        return !operand.isEmpty() && operandNaming(record) == operand;
    });
    return found == records.end() ? nullptr : &*found;
}

RecordsByNumber recordsUsedIn(const Archivocomponente &component, const ComponentBlock &block) {
    const RecordsByNumber &records = component.Configobjetos;
    RecordsByNumber used;
    QList<int> numbers = referencesIn(block.rows.join(u'\n'));
    while (!numbers.isEmpty()) {
        const int number = numbers.takeLast();
        if (used.contains(number) || !records.contains(number))
            continue;
        used[number] = records[number];
        if (const QString &value = records[number].value; value.startsWith(u"[["))
            for (const QString &name :
                 namesInDevices(findDevice(component.Dispositivosobjeto, value)))
                numbers += namedIn(records, name);
        if (const std::optional<int> text = textOf(records[number]))
            numbers += namedIn(records, records.value(*text).value);
    }
    return used;
}

void renameInTexts(Archivocomponente &component, const Record &before, const Record &edited) {
    RecordsByNumber &records = component.Configobjetos;
    const QString name = operandNaming(before);
    if (name.isEmpty() || edited.value == before.value)
        return;
    const QString inDevices = u"<:%1>"_s;
    component.Dispositivosobjeto.replace(inDevices.arg(name), inDevices.arg(operandNaming(edited)));
    const auto renamed = [&](const QString &operand) {
        return operand == name ? operandNaming(edited) : operand;
    };
    QSet<int> texts; // two may be worked out from the same
    for (const Record &record : std::as_const(records))
        texts += textOf(record).value_or(0);
    for (Record &text : records)
        if (texts.contains(text.number)) {
            QStringList values = text.value.split(u',');
            for (QString &value : values)
                value = withOperands(value, renamed);
            text.value = values.join(u',');
        }
}
