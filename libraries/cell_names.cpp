#include "cell_names.h"

#include "platform/numbers.h"
#include "platform/whole_file.h"

namespace {

/// The cell or the row of a place: a number, to which a loop may add its own.
struct Coordinate {
    int number;
    bool loops = false;

    /// "3", "loop" or "loop-2"; an empty text changes nothing.
    bool move(const QString &index) {
        static const QRegularExpression form(u"^(loop)?([+-]?\\d+)?$"_s);
        const auto match = form.match(index);
        loops = !match.captured(1).isEmpty();
        number += match.captured(2).toInt();
        return match.hasMatch() && number >= 0;
    }
    QString text() const {
        constexpr int digits = 2;
        return loops ? u"\\%1DD\\"_s.arg(zeroPadded(number, digits)) : zeroPadded(number, digits);
    }
};

} // namespace

CellNames::CellNames(const QString &header, Faults &faults) {
    static const QRegularExpression definition(
        uR"(namespace (\w+) \{|)"
        uR"(inline constexpr (?:int (\w+) =([^;]+)|Cell (\w+)\{([^,]+),([^}]+)\});)"_s);
    const std::optional<QByteArray> text = readFile(header);
    if (!text) {
        faults.add(header, u"cannot be read"_s);
        return;
    }
    QString space;
    for (const auto &match : definition.globalMatch(QString::fromUtf8(*text))) {
        if (match.hasCaptured(1)) {
            space = match.captured(1);
        } else if (match.hasCaptured(2)) {
            const std::optional<int> number = sumOf(match.captured(3));
            if (number)
                m_numbers[space].insert(match.captured(2), *number);
            if (number && space == u"row")
                add(match.captured(2), {{0, *number}, true}, faults);
        } else {
            const std::optional<int> first = sumOf(match.captured(5));
            const std::optional<int> second = sumOf(match.captured(6));
            if (first && second)
                add(match.captured(4), {{*first, *second}, false}, faults);
        }
    }
}

void CellNames::add(const QString &name, Place place, Faults &faults) {
    if (m_places.contains(name))
        faults.add(name, u"is the name of two places in cells.h"_s);
    m_places.insert(name, place);
}

/// "row::system + 1"
std::optional<int> CellNames::sumOf(const QString &terms) const {
    int sum = 0;
    for (const QString &term : terms.split(u'+')) {
        const QStringList names = term.trimmed().split(u"::"_s);
        bool isNumber = false;
        int number = names.last().toInt(&isNumber);
        if (!isNumber) {
            const QHash<QString, int> known = m_numbers.value(names.first());
            if (!known.contains(names.last()))
                return std::nullopt;
            number = known[names.last()];
        }
        sum += number;
    }
    return sum;
}

/// A row has the cells of the namespace whose last word is in its name: `slowGroup` those of
/// `group`, `romTables` those of `user_table`.
std::optional<int> CellNames::cellOf(const QString &row, const QString &member) const {
    for (const auto &[space, cells] : m_numbers.asKeyValueRange())
        if (row.contains(space.section(u'_', -1), Qt::CaseInsensitive) && cells.contains(member))
            return cells[member];
    return std::nullopt;
}

PlacedLine CellNames::withNumbers(const PlacedLine &line, Faults &faults) const {
    // The kind of value, a name, and the way from there. What else stands in such brackets has no
    // small letters.
    static const QRegularExpression item(
        uR"(<([HDId] |[$#*@%"+^{/&,[-])?([A-Za-z]\d*[a-z]\w*)((?:\.\w+|\[[^]\s]*\])*)([>\]]?))"_s);
    QString text;
    qsizetype end = 0;
    for (const auto &match : item.globalMatch(line.text)) {
        const std::optional<QString> numbers = numbersOf(match);
        if (!numbers)
            faults.add(line.place, u"there is no such cell: "_s + match.captured());
        text += line.text.sliced(end, match.capturedStart() - end) + numbers.value_or(QString());
        end = match.capturedEnd();
    }
    return {text + line.text.sliced(end), line.place};
}

std::optional<QString> CellNames::numbersOf(const QRegularExpressionMatch &item) const {
    // "[row].member", or "[row][cell]", or "[cell]"
    static const QRegularExpression way(
        uR"(^(?:(?:\[(.+?)\])?\.(\w+)|\[(.+?)\](?=\[))?(?:\[(.+?)\])?$)"_s);
    const QString kind = item.captured(1).trimmed(), name = item.captured(2),
                  end = item.captured(4);
    const auto match = way.match(item.captured(3));
    const auto known = m_places.constFind(name);
    if (end.isEmpty() || !match.hasMatch() || known == m_places.cend())
        return std::nullopt;
    if (known->isRow && item.captured(3).isEmpty())
        return kind.isEmpty() ? std::optional(decimal(known->start.row)) : std::nullopt;

    Coordinate cell{known->start.cell}, row{known->start.row};
    if (match.hasCaptured(2)) {
        const std::optional<int> member = cellOf(name, match.captured(2));
        if (!known->isRow || !member)
            return std::nullopt;
        cell.number = *member;
    }
    if (!row.move(match.captured(1) + match.captured(3)) || !cell.move(match.captured(4))
        || (row.loops && cell.loops))
        return std::nullopt;
    return u'<' + kind + cell.text() + row.text() + end;
}
