#include "model/program/operand_expression.h"

#include "platform/prompts.h"
#include "platform/text.h"

#include <algorithm>

namespace {

const QString symbolStart = u"{:"_s, symbolEnd = u":}"_s;
const QString indexed = u",X"_s;

struct Expression {
    QString formula; ///< empty for a bare symbol
    QString symbol;
};

Expression taken(const QString &value) {
    const qsizetype start = value.indexOf(symbolStart), end = value.indexOf(symbolEnd);
    if (start < 0 || end <= start)
        return {{}, value};
    QString formula = trim(value.first(start) + u'#' + value.sliced(end + symbolEnd.size()));
    if (formula.startsWith(u'{'))
        formula = trim(formula.sliced(1));
    if (formula.endsWith(u'}'))
        formula = upper(trim(formula.chopped(1)));
    if (const qsizetype gap = formula.indexOf(u" ,X"); gap >= 0)
        formula.remove(gap, 1);
    const qsizetype symbol = start + symbolStart.size();
    return {formula, trim(value.sliced(symbol, std::max<qsizetype>(end - symbol, 0)))};
}

/// The assembler reads a number behind "!" as a decimal one. Numbers are those that begin the
/// formula or stand behind a blank, with a parenthesis before them or without.
QString withMarkedNumbers(const QString &formula) {
    const auto isDigit = [](QChar c) { return c >= u'0' && c <= u'9'; };
    QString marked;
    bool wordStarts = true;
    for (const QChar c : formula) {
        if (isDigit(c) && wordStarts)
            marked += u'!';
        marked += c;
        const bool opensWord = c == u'(' && wordStarts;
        wordStarts = c == u' ' || opensWord;
    }
    return marked;
}

/// Of a symbol that is an expression of its own, what stands in its braces.
QString innermost(const QString &symbol) {
    const qsizetype start = symbol.indexOf(u"{{") + 2, end = symbol.indexOf(u"}}");
    return start >= 2 && end >= start ? symbol.sliced(start, end - start) : symbol;
}

QString built(QString formula, const QString &symbol) {
    if (formula.contains(indexed))
        formula = u'#' + indexed;
    else if (!formula.contains(u'#'))
        formula.prepend(u"# ");
    const QString operand = symbolStart + innermost(symbol) + symbolEnd;
    return u'{' + formula.replace(formula.indexOf(u'#'), 1, operand) + u'}';
}

} // namespace

std::optional<QString> Crearexpresion(const QString &value, Prompts &prompts) {
    if (value.isEmpty() || value.startsWith(u"LB[") || value.startsWith(u"[["))
        return {};
    const Expression present = taken(value);
    const std::optional<QString> answer =
        prompts.input({.prompt = u"Digite la Expresión de Ensamble"_s,
                       .proposal = present.formula,
                       .caption = Aplicacion::Aplicacion});
    if (!answer || answer->isEmpty())
        return {};
    if (trim(*answer).isEmpty())
        return present.symbol;
    return built(withMarkedNumbers(upper(*answer)), present.symbol);
}
