#include "platform/text.h"

#include "platform/codepage.h"
#include "platform/rich_text.h"

#include <algorithm>

namespace {

constexpr QChar blank = u' ';

QString withCase(QStringView text, QChar (*convert)(QChar)) {
    QString result = text.toString();
    for (QChar &character : result) {
        const QChar converted = convert(character);
        if (converted != character && inCodePage(converted))
            character = converted;
    }
    return result;
}

bool breaksCell(QChar character) {
    return character == u'\t' || character.isNull() || RichText::endsLine(character);
}

} // namespace

QString mid(QStringView text, qsizetype start, qsizetype count) {
    if (start < 1 || start > text.size() || count <= 0)
        return {};
    return text.mid(start - 1, std::min(count, text.size() - start + 1)).toString();
}

QString mid(QStringView text, qsizetype start) {
    return mid(text, start, text.size());
}

QString left(QStringView text, qsizetype count) {
    return mid(text, 1, count);
}

QString right(QStringView text, qsizetype count) {
    return count <= 0 ? QString() : text.last(std::min(count, text.size())).toString();
}

qsizetype find(QStringView text, QStringView needle, qsizetype from) {
    if (from < 1 || from > text.size())
        return 0;
    return text.indexOf(needle, from - 1) + 1;
}

QString trimStart(QStringView text) {
    const auto first = std::find_if(text.begin(), text.end(), [](QChar c) { return c != blank; });
    return text.sliced(first - text.begin()).toString();
}

QString trimEnd(QStringView text) {
    while (text.endsWith(blank))
        text.chop(1);
    return text.toString();
}

QString trim(QStringView text) {
    return trimStart(trimEnd(text));
}

QString upper(QStringView text) {
    return withCase(text, [](QChar c) { return c == u'ÿ' ? c : c.toUpper(); });
}

QString lower(QStringView text) {
    return withCase(text, [](QChar c) { return c.toLower(); });
}

QString Recortalineas(QStringView text) {
    while (text.startsWith(lineEnd))
        text = text.sliced(lineEnd.size());
    while (text.endsWith(lineEnd))
        text.chop(lineEnd.size());
    return text.toString();
}

QString cellText(const QString &text) {
    if (std::none_of(text.begin(), text.end(), breaksCell))
        return text;
    QString result = text;
    std::replace_if(result.begin(), result.end(), breaksCell, blank);
    return result;
}
