#include "model/configuration/registroajuste.h"

#include "model/configuration/sistema61.h"
#include "platform/numbers.h"
#include "platform/text.h"

#include <QStringList>

#include <algorithm>

namespace {

constexpr QChar byteEscape = u'\\'; ///< two hexadecimal digits follow
constexpr int escapeDigits = 2;

bool isNumberOfByte(const QString &written) {
    return written.startsWith(byteEscape);
}

/// A flash vector: "8:" or, of words, "4::", and its bytes behind that.
struct VectorText {
    QString length, bytes;
    bool isCounted; ///< otherwise it is as long as its bytes, until it is changed

    explicit VectorText(const QString &text) {
        constexpr QStringView ofWords = u"::";
        const qsizetype colon = text.indexOf(u':');
        const qsizetype start = text.indexOf(ofWords) == colon ? colon + 2 : colon + 1;
        isCounted = colon > 0 && wholeNumber(text) > 0;
        length = isCounted ? text.first(start) : u"16:"_s;
        bytes = colon < 0 ? text : text.sliced(start);
    }

    int capacity() const { return wholeNumber(length) * (length.endsWith(u"::") ? 2 : 1); }

    /// Each as it is written: a character, or a number such as "\0A".
    QStringList written() const {
        QStringList found;
        for (qsizetype at = 0; at < bytes.size() && (!isCounted || found.size() < capacity());
             at += found.last().size())
            found += bytes.mid(at, bytes[at] == byteEscape ? 1 + escapeDigits : 1);
        return found;
    }

    /// Other bytes stand there as characters.
    QString numbers() const {
        QStringList found;
        for (const QString &byte : written())
            if (isNumberOfByte(byte))
                found += decimal(hexadecimalNumber(QStringView(byte).sliced(1)));
        return found.join(u',');
    }

    /// As many numbers as there were stand where those did, between the characters. Others are all
    /// that there is.
    QString withNumbers(QStringList numbers) const {
        QStringList all = written();
        if (std::ranges::count_if(all, isNumberOfByte) != numbers.size())
            return numbers.join(QString());
        for (QString &byte : all)
            if (isNumberOfByte(byte))
                byte = numbers.takeFirst();
        return all.join(QString());
    }
};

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
    return view == View::List ? VectorText(sistema[place]).numbers() : trim(sistema[place]);
}

int Registroajuste::capacity(const Sistema61 &sistema) const {
    return VectorText(sistema[place]).capacity();
}

bool Registroajuste::setList(Sistema61 &sistema, const QString &numbers) const {
    const VectorText present(sistema[place]);
    const QStringList items = numbers.split(u',');
    QStringList escapes;
    for (const QString &item : items)
        if (!item.isEmpty() || &item == &items.last())
            escapes += byteEscape + hexadecimal(wholeNumber(item), escapeDigits);
    if (escapes.size() > present.capacity())
        return false;
    const QString bytes = present.withNumbers(escapes);
    const bool isLongText =
        !present.isCounted && VectorText(bytes).written().size() > present.capacity();
    sistema.set(place, isLongText ? bytes : present.length + bytes);
    return true;
}

void Registroajuste::setTable(Sistema61 &sistema, const QString &numbers) const {
    const QStringList items = numbers.split(u',');
    for (int entry = 1; entry <= items.size() && entry <= listLength; ++entry)
        if (!items[entry - 1].isEmpty() || entry == items.size())
            sistema.Interfaz(entry, place.row, items[entry - 1]);
    if (items.last().isEmpty()) // the table ends there
        for (int entry = int(items.size()) + 1; entry <= listLength; ++entry)
            sistema.Interfaz(entry, place.row, {});
}
