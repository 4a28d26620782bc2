#include "model/configuration/registroajuste.h"

#include "model/configuration/sistema61.h"
#include "platform/numbers.h"
#include "platform/text.h"

#include <QStringList>

#include <algorithm>

namespace {

constexpr QChar byteEscape = u'\\'; ///< two hexadecimal digits follow
constexpr int escapeDigits = 2;

QString escapedBytesOf(const QString &vector) {
    QStringList bytes;
    for (qsizetype at = find(vector, u":"); (at = vector.indexOf(byteEscape, at)) >= 0;
         at += 1 + escapeDigits)
        bytes.append(decimal(hexadecimalNumber(QStringView(vector).mid(at + 1, escapeDigits))));
    return bytes.join(u',');
}

QString valuesOfTable(const Sistema61 &sistema, int row) {
    QStringList values{trim(sistema.Interfaz(1, row))};
    for (int entry = 2; entry <= listLength && !sistema.Interfaz(entry, row).isEmpty(); ++entry)
        values.append(trim(sistema.Interfaz(entry, row)));
    return values.join(u',');
}

} // namespace

Registroajuste Registroajuste::parse(int slot, const QString &mark) {
    const QString typeLetter = mid(mark, 2, 1), viewLetter = mid(mark, 3, 1);
    const int gridRow = wholeNumber(mid(mark, 5, 2)), namesRow = wholeNumber(mid(mark, 7, 3));
    Registroajuste record{.slot = slot, .place = {}, .description = mid(mark, 11)};
    record.type = typeLetter == u"R"   ? Type::Table
                  : typeLetter == u"F" ? Type::Flash
                                       : Type::Constant;
    record.view = viewLetter == u"T" ? View::Table : viewLetter == u"L" ? View::List : View::Value;
    // A table has its name and its values in one row; other values stand below their names.
    const bool inOneRow = record.type == Type::Table || record.view == View::Table;
    record.place = {std::max(gridRow - 1, 0), inOneRow ? namesRow : namesRow + 1};
    return record;
}

QString Registroajuste::value(const Sistema61 &sistema) const {
    if (view == View::Table)
        return valuesOfTable(sistema, place.row);
    return view == View::List ? escapedBytesOf(sistema[place]) : trim(sistema[place]);
}

void Registroajuste::setList(Sistema61 &sistema, const QString &numbers) const {
    const qsizetype colon = find(sistema[place], u":");
    QString vector = colon > 1 ? left(sistema[place], colon) : u"16:"_s;
    const QStringList items = numbers.split(u',');
    for (const QString &item : items)
        if (!item.isEmpty() || &item == &items.last())
            vector += byteEscape + hexadecimal(wholeNumber(item), escapeDigits);
    sistema.set(place, vector);
}

void Registroajuste::setTable(Sistema61 &sistema, const QString &numbers) const {
    const QStringList items = numbers.split(u',');
    for (int entry = 1; entry <= items.size() && entry <= listLength; ++entry)
        if (!items[entry - 1].isEmpty() || entry == items.size())
            sistema.Interfaz(entry, place.row, items[entry - 1]);
}
