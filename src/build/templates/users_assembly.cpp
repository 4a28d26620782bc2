#include "build/templates/users_assembly.h"

#include "build/templates/expression.h"
#include "build/templates/expression_operands.h"
#include "platform/text.h"

#include <QRegularExpression>

#include <algorithm>

namespace {

using Rest = QStringView; ///< what stands behind the word of a directive

/// "<TIP1>", "<$1245>": only the templates write so.
bool hasItem(QStringView text) {
    static const QRegularExpression item(uR"(<[^\s<>]+>)"_s);
    return text.contains(item);
}

bool endsLine(Rest rest) {
    rest = withoutOuterBlanks(rest);
    return rest.isEmpty() || rest.startsWith(u';');
}

/// The word stands alone on its line, and what it belongs to is missing.
Remark unopened(Rest rest) {
    return endsLine(rest) ? Remark::Unopened : Remark::LikeDirective;
}

Remark condition(Rest rest, OpenParts) {
    if (isExpression(rest))
        return Remark::Directive;
    return hasItem(rest) ? Remark::Unclear : Remark::LikeDirective;
}

Remark alternative(Rest rest, OpenParts open) {
    if (!open.condition)
        return unopened(rest);
    return endsLine(rest) ? Remark::Directive : Remark::Unclear;
}

Remark endOfCondition(Rest rest, OpenParts open) {
    return open.condition ? Remark::Directive : unopened(rest);
}

Remark loop(Rest rest, OpenParts open) {
    static const QRegularExpression numbers(uR"(^\(( *-?\d+ *,){2} *-?\d+ *\))"_s);
    if (!rest.contains(numbers))
        return Remark::LikeDirective;
    return open.loop ? Remark::Unclear : Remark::Directive; // one does not stand in another
}

Remark nextPass(Rest rest, OpenParts open) {
    if (!open.loop)
        return unopened(rest);
    return endsLine(rest) ? Remark::Directive : Remark::Unclear;
}

Remark endOfLoop(Rest, OpenParts open) {
    return open.loop ? Remark::Directive : Remark::LikeDirective;
}

Remark assignment(Rest rest, OpenParts) {
    static const QRegularExpression assigned(uR"(^ <\d{4}> = \((.+)\)$)"_s);
    if (const auto match = assigned.match(rest.toString());
        match.hasMatch() && isExpression(match.capturedView(1)))
        return Remark::Directive;
    return hasItem(rest) ? Remark::Unclear : Remark::LikeDirective;
}

Remark inclusion(Rest rest, OpenParts) {
    static const QRegularExpression text(
        u"^ (CODE_(FILE=|STORED=|ASSEMBLER|EDITABLE=<)|VECTOR=<|STRIN[GW]=)"_s);
    return rest.contains(text) ? Remark::Directive : Remark::LikeDirective;
}

Remark message(Rest rest, OpenParts open) {
    if (rest.startsWith(u':'))
        return Remark::Directive;
    return open.condition ? Remark::Unclear : Remark::LikeDirective;
}

Remark ofTheLibraries(Rest, OpenParts) {
    return Remark::LikeDirective;
}

constexpr struct {
    QStringView word;
    Remark (*remark)(Rest rest, OpenParts open);
} directives[] = {
    {u";IF", condition},
    {u";ELSE", alternative},
    {u";ELSEIF", alternative},
    {u";ENDIF", endOfCondition},
    {u";FOR", loop},
    {u";NEXT", nextPass},
    {u";EXIT FOR", endOfLoop},
    {u";SET", assignment},
    {u";INCLUDE", inclusion},
    {u";MESSAGE", message},
    {u";WHEN", ofTheLibraries},
    {u";END", ofTheLibraries},
    {u";DEVICE_", ofTheLibraries},
};

Remark remarkBeginningWithWord(QStringView line, OpenParts open) {
    for (const auto &[word, remark] : directives) {
        const QStringView rest = line.startsWith(word) ? line.sliced(word.size()) : QStringView();
        const bool isLongerWord =
            !rest.isEmpty() && word.back().isLetter() && rest.front().isLetterOrNumber();
        if (line.startsWith(word) && !isLongerWord)
            return remark(rest, open);
    }
    return Remark::Plain;
}

/// "; if <tip1> == "W"": it would be a directive with capitals, and without the blank.
bool isCarelessDirective(QStringView line, OpenParts open) {
    if (!line.startsWith(u';') || !(hasItem(line) || open.condition || open.loop))
        return false;
    const QString careful = u';' + line.sliced(1).trimmed().toString().toUpper();
    return remarkBeginningWithWord(careful, open) == Remark::Directive;
}

/// Where the brackets end that open in front of this place. A name may have brackets of its own.
qsizetype closingBracket(QStringView line, qsizetype from) {
    for (qsizetype at = from; at < line.size(); ++at) {
        if (line[at] == u']')
            return at;
        if (const qsizetype name = namedItemLength(line.sliced(at)))
            at += name - 1;
        else if (const qsizetype quote = line[at] == u'"' ? line.indexOf(u'"', at + 1) : -1;
                 quote > 0)
            at = quote;
    }
    return -1;
}

} // namespace

QStringView withoutIndent(QStringView line) {
    while (line.startsWith(u' ') || line.startsWith(u'\t'))
        line = line.sliced(1);
    return line;
}

bool hasCode(QStringView lines) {
    return std::ranges::any_of(lines.split(lineEnd), [](QStringView line) {
        return !line.trimmed().isEmpty() && !line.trimmed().startsWith(u';');
    });
}

Remark remarkOf(QStringView line, OpenParts open) {
    const QStringView text = withoutIndent(line);
    const Remark remark = remarkBeginningWithWord(text, open);
    return remark == Remark::Plain && isCarelessDirective(text, open) ? Remark::Unclear : remark;
}

Brackets expressionIn(QStringView line) {
    bool isQuoted = false, isRemark = withoutOuterBlanks(line).startsWith(u'\'');
    for (qsizetype at = 0; at < line.size(); ++at) {
        isQuoted ^= line[at] == u'"' && !isRemark;
        isRemark |= line[at] == u';' && !isQuoted;
        const qsizetype closing = line[at] == u'[' ? closingBracket(line, at + 1) : -1;
        if (closing < 0)
            continue;
        const QStringView content = line.sliced(at + 1, closing - at - 1);
        const bool isText = isQuoted || isRemark;
        if (isExpression(content) && (!isText || content.contains(u'<')))
            return {at, closing};
        if (!isText)
            return {at, closing, true};
    }
    return {};
}
