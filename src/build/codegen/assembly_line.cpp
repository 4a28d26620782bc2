#include "build/codegen/assembly_line.h"

#include "build/templates/users_assembly.h"
#include "platform/numbers.h"
#include "platform/text.h"

#include <algorithm>

namespace {

bool isSpace(QChar character) {
    return character == u' ' || character == u'\t';
}

QStringView withoutSpace(QStringView text) {
    while (!text.isEmpty() && isSpace(text.front()))
        text = text.sliced(1);
    while (!text.isEmpty() && isSpace(text.back()))
        text.chop(1);
    return text;
}

/// Takes a word off the front of the text.
QStringView takeWord(QStringView &text) {
    const auto end = std::find_if(text.begin(), text.end(), isSpace);
    const QStringView word = text.first(end - text.begin());
    text = withoutSpace(text.sliced(word.size()));
    return word;
}

/// Where the comment begins; a ";" within quotes is none.
qsizetype commentStart(QStringView text) {
    bool quoted = false;
    for (qsizetype at = 0; at < text.size(); ++at) {
        if (text[at] == u'"')
            quoted = !quoted;
        else if (text[at] == u';' && !quoted)
            return at;
    }
    return text.size();
}

} // namespace

AssemblyLine AssemblyLine::parse(QStringView text) {
    AssemblyLine line;
    line.text = text;
    const qsizetype end = text.startsWith(u'\'') ? 0 : commentStart(text);
    line.comment = text.sliced(end);
    QStringView rest = text.first(end);
    if (!rest.isEmpty() && !isSpace(rest.front()))
        line.label = takeWord(rest);
    rest = withoutSpace(rest);
    line.mnemonic = takeWord(rest);
    line.operand = rest;
    return line;
}

QString AssemblyLine::withOperand(const QString &other) const {
    const qsizetype start = operand.data() - text.data();
    return text.first(start).toString() + other + text.sliced(start + operand.size()).toString();
}

int AssemblyLine::size() const {
    const auto is = [this](std::initializer_list<const char *> names) {
        return std::any_of(names.begin(), names.end(), [this](const char *name) {
            return mnemonic.compare(QLatin1StringView(name), Qt::CaseInsensitive) == 0;
        });
    };
    if (mnemonic.isEmpty())
        return 0;
    if (mnemonic.contains(u'.') || is({"ORG", "EQU"}))
        return -1;
    if (operand.isEmpty())
        return 1;
    if (is({"BRSET", "BRCLR", "CBEQA", "CBEQX"}))
        return 3;
    const bool byIndex = operand.startsWith(u'X') && operand.contains(u',');
    if (is({"CBEQ", "DBNZ"}))
        return operand.startsWith(u"X,") || operand.startsWith(u"X+,") || operand.startsWith(u',')
                   ? 2
                   : 3;
    if (is({"MOV"}))
        return byIndex || operand.endsWith(u"X+") ? 2 : 3;
    if (operand == u",X")
        return 1;
    if (is({"JMP", "JSR"}))
        return operand.endsWith(u",X") ? 2 : 3;
    if (operand.endsWith(u",SP") || (operand.startsWith(u'#') && is({"LDHX", "CPHX"})))
        return 3;
    return 2;
}

int AssemblyLine::bytesPushed() const {
    if (mnemonic.startsWith(u"PSH", Qt::CaseInsensitive))
        return 1;
    if (mnemonic.startsWith(u"PUL", Qt::CaseInsensitive))
        return -1;
    const bool movesPointer = mnemonic.compare(u"AIS", Qt::CaseInsensitive) == 0;
    return movesPointer ? -wholeNumber(operand.toString().remove(u'#').remove(u'!')) : 0;
}

std::optional<int> AssemblyLine::relativeTarget() const {
    const QStringView target = withoutSpace(operand.sliced(operand.lastIndexOf(u',') + 1));
    if (!target.startsWith(u'*') && !target.startsWith(u'$'))
        return std::nullopt;
    const QString distance = target.sliced(1).toString().remove(u' ');
    if (distance.isEmpty())
        return 0;
    if (!distance.startsWith(u'+') && !distance.startsWith(u'-'))
        return std::nullopt;
    return wholeNumber(distance);
}

QStringList workingLines(QStringView assembly) {
    constexpr OpenParts anyOpen{true, true};
    QStringList lines;
    for (const QStringView line : assembly.split(lineEnd)) {
        const QStringView remark = AssemblyLine::parse(line).comment;
        const bool isDirective = remark.size() == withoutIndent(line).size()
                                 && remarkOf(line, anyOpen) >= Remark::Directive;
        const QStringView code = isDirective ? line : line.chopped(remark.size());
        if (!code.trimmed().isEmpty())
            lines += trimEnd(code.toString());
    }
    return lines;
}
