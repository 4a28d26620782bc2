#include "build/codegen/operand_tokens.h"

#include "build/codegen/instructions.h"
#include "build/codegen/macro_language.h"
#include "platform/numbers.h"

#include <QStringBuilder>

namespace {

constexpr qsizetype tokenLength = 5; ///< "<.2.>": slot 2, modifier "."

int leadingDigits(const QString &operand) {
    qsizetype count = 0;
    while (count < operand.size() && operand[count].isDigit())
        ++count;
    return wholeNumber(left(operand, count));
}

/// A bit or a byte of a number, or one of the fields of an operand that holds several.
QString partOfNumber(const QString &operand, QChar modifier) {
    const int value = wholeNumber(operand);
    switch (modifier.unicode()) {
    case u'&':
        return mid(operand, 13, 4);
    case u'/':
        return mid(operand, 8, 4);
    case u'^':
        return mid(operand, 3, 4);
    case u'}':
        return mid(operand, 3);
    case u']':
        return decimal(1 << (value & 7));
    case u',':
        return decimal(value & 7);
    case u'+':
        return decimal(leadingDigits(operand) + 1);
    case u'-':
        return decimal(leadingDigits(operand) - 1);
    case u':':
        return decimal(wholePart(number(operand) / 256) & 255);
    case u';':
    case u'%':
        return decimal(value & 255);
    case u'!':
    case u'|':
        return decimal(value);
    default:
        return operand;
    }
}

/// The same of a name or an expression, left to the assembler. Empty: the modifier takes no part.
QString partOfSymbol(const QString &symbol, QChar modifier) {
    switch (modifier.unicode()) {
    case u']':
        return u"{1 << ("_s + symbol + u" & 7)}"_s;
    case u',':
        return u"{"_s + symbol + u" & 7}"_s;
    case u'+':
        return u"{"_s + symbol + u" + 1}"_s;
    case u'-':
        return u"{"_s + symbol + u" - 1}"_s;
    case u':':
        return u"{("_s + symbol + u" / !256) & !255}"_s;
    case u';':
    case u'%':
        return u"{("_s + symbol + u" % !256) & !255}"_s;
    default:
        return {};
    }
}

/// An operand that a row hands on to the next one may carry a mark in its highest bits. The
/// modifiers "%" and "!" take it off, and from then on so do ";" and "|".
QString partOfExpression(QString operand, QChar modifier, GeneratorState &state) {
    if (state.Modificadorpendiente && modifier == u';')
        modifier = u'%';
    if (state.Modificadorpendiente && modifier == u'|')
        modifier = u'!';
    if (modifier == u'%' || modifier == u'!') {
        state.Modificadorpendiente |= !state.Operandopendiente.isEmpty();
        const QString mark = modifier == u'%' ? u" | $40}"_s : u" | $4000}"_s;
        if (operand.endsWith(mark) && operand.size() > mark.size() + 1)
            operand.replace(operand.size() - mark.size(), mark.size(), u"}"_s);
    }
    const QString part =
        partOfSymbol(u"("_s + mid(operand, 2, operand.size() - 2) + u")"_s, modifier);
    return part.isEmpty() ? operand : part;
}

/// The low byte of a byte constant is all of it. An expression stays whole, so that the assembler
/// refuses what does not fit; numbers were checked before.
bool mustFitByte(const QString &operand, int slot, const GeneratorState &state) {
    return operandKind(state.Argumento, slot) == u'K' && !isNumber(operand)
           && !state.Modificadorpendiente;
}

} // namespace

void replaceOperandTokens(QString &line, GeneratorState &state) {
    for (qsizetype end = line.indexOf(u'>'); end >= 0; end = line.indexOf(u'>', end)) {
        qsizetype start = end + 1 - tokenLength;
        if (start < 0 || line[start] != u'<') {
            ++end;
            continue;
        }
        const int slot = wholeNumber(line.sliced(start + 2, 1));
        const QString &operand = state.Argumento[std::size_t(slot)];
        QChar modifier = line[start + 3];
        if (modifier == u';' && mustFitByte(operand, slot, state))
            modifier = u'.';

        QString text;
        if (isNumeric(operand)) {
            text = partOfNumber(operand, modifier);
        } else {
            text = operand.startsWith(u'{') ? partOfExpression(operand, modifier, state)
                                            : partOfSymbol(operand, modifier);
            if (text.isEmpty())
                text = operand;
            // The mark of a number does not suit a name.
            if (start > 0 && (line[start - 1] == u'!' || line[start - 1] == u'$'))
                --start;
        }
        line.replace(start, end + 1 - start, text);
        nestBraces(line);
        end = start + text.size();
    }
}
