#include "components/registroconfiguracion.h"

#include "components/numbering.h"
#include "platform/numbers.h"

namespace {

const QString recordStart = u"VR("_s, commentStart = u"\t;"_s;
constexpr int numberAt = 4, typeAt = 10, modeAt = 11, kindAt = 12, referenceAt = 15, fieldAt = 19;
constexpr int valueAt = 25;
constexpr int kindLength = 3, rowDigits = 3, cellDigits = 2;

} // namespace

std::optional<Registroconfiguracion> Registroconfiguracion::parse(const QString &line) {
    const int number = wholeNumber(mid(line, numberAt, numberDigits));
    if (!line.startsWith(recordStart) || line.size() < valueAt || number < 0 || number > ownRecord)
        return {};
    Registroconfiguracion record{.number = number,
                                 .type = Type(line[typeAt - 1].unicode()),
                                 .mode = Mode(line[modeAt - 1].unicode()),
                                 .kind = mid(line, kindAt, kindLength),
                                 .field = mid(line, fieldAt, fieldLength),
                                 .value = mid(line, valueAt)};
    if (const int other = wholeNumber(mid(line, referenceAt, numberDigits));
        other > 0 && other <= ownRecord)
        record.reference = other;
    if (const qsizetype end = record.value.indexOf(commentStart); end > 0) {
        record.comment = record.value.sliced(end + commentStart.size());
        record.value.truncate(end);
    }
    return record;
}

QString Registroconfiguracion::text() const {
    return recordStart + zeroPadded(number, numberDigits) + u")="_s + QChar(char16_t(type))
           + QChar(char16_t(mode)) + kind + referenceText() + field + u':' + value
           + (comment.isEmpty() ? QString() : commentStart + comment);
}

QString Registroconfiguracion::referenceText() const {
    return reference ? zeroPadded(*reference, numberDigits) : noReference;
}

bool nameSamePin(const Registroconfiguracion &one, const Registroconfiguracion &other) {
    const auto isPinName = [](const Registroconfiguracion &record) {
        return record.kind == recordKind::digital
               && record.mode == Registroconfiguracion::Mode::Pin;
    };
    return isPinName(one) && isPinName(other) && one.value == other.value;
}

int boardOfPin(const Registroconfiguracion &pin) {
    const QString number = pin.comment.section(boardWord, 1);
    return number.isEmpty() ? 1 : wholeNumber(number);
}

int Registroconfiguracion::length() const {
    return wholeNumber(field);
}

int Registroconfiguracion::width() const {
    return wholeNumber(field);
}

std::optional<int> Registroconfiguracion::bit() const {
    constexpr int bitsInByte = 8;
    return hasField() ? std::optional(wholeNumber(right(field, 1)) % bitsInByte) : std::nullopt;
}

std::optional<int> Registroconfiguracion::segment() const {
    return hasField() ? std::optional(wholeNumber(field)) : std::nullopt;
}

Cell Registroconfiguracion::cell() const {
    return {wholeNumber(right(field, cellDigits)), wholeNumber(left(field, rowDigits))};
}

QString Registroconfiguracion::fieldOf(Cell place) {
    return zeroPadded(place.row, rowDigits) + zeroPadded(place.cell, cellDigits);
}

QString Registroconfiguracion::fieldOf(int number) {
    return zeroPadded(number, fieldLength);
}

QString referenceTo(int record) {
    return referenceMark + zeroPadded(record, Registroconfiguracion::numberDigits);
}
