#include "components/pasting.h"

#include "build/resources/display.h"
#include "components/expression_names.h"
#include "model/configuration/name_marks.h"
#include "platform/numbers.h"
#include "platform/prompts.h"

const Registroconfiguracion *Pasting::record(std::optional<int> number) const {
    const auto found = component.Configobjetos.constFind(number.value_or(-1));
    return found == component.Configobjetos.cend() ? nullptr : &*found;
}

QString Pasting::datum(const Registroconfiguracion &record) const {
    return record.hasField() ? record.field : valueOf(record.companion());
}

bool Pasting::isTime(const Registroconfiguracion &record) const {
    return record.kind == recordKind::constant && datum(record).contains(u"....[");
}

QString Pasting::defaultName(const Registroconfiguracion &record) const {
    constexpr int lastDigits = 3;
    return upper(trim(cellText(
        u"OPRN_%1_%2"_s.arg(zeroPadded(record.number, lastDigits), component.Cabeceraobjeto))));
}

QString Pasting::ask(const QString &prompt, const QString &proposal) const {
    const QString answer = trim(prompts.input({prompt, proposal}).value_or(QString()));
    return answer.isEmpty() || answer == proposal ? proposal : upper(answer);
}

QString descriptionOf(const Registroconfiguracion &record) {
    return record.comment.isEmpty() ? record.value : record.comment;
}

QString withFormatsHere(const Pasting &paste, const QString &text) {
    return withFormatTables(text, [&](int theirs) -> std::optional<int> {
        const int record = rangeOf(RecordFamily::Formats).first + theirs;
        if (!paste.record(record)) // components that earlier versions saved don't bring it
            return theirs;
        const int number = formatOfOperand(paste.valueOf(record));
        return number < 0 ? std::nullopt : std::optional(number);
    });
}

QString Resuelvereferencia(const Pasting &paste, const QString &operand) {
    const qsizetype start = enclosureLength(operand);
    if (!QStringView(operand).sliced(start).startsWith(referenceMark))
        return withFormatsHere(paste, operand);
    const Registroconfiguracion *record =
        paste.record(wholeNumber(operand.sliced(start + referenceMark.size())));
    if (!record)
        return {};
    const BoundRecord bound = paste.Vrvalor[record->number];
    QString text = bound.text + bound.suffix;
    if (record->kind == recordKind::routine)
        text = Propfunciones::presenta(text);
    if (start > 0)
        return operand.first(start) + text + u']';
    return record->mode == Registroconfiguracion::Mode::Bracketed ? u'[' + text + u']' : text;
}
