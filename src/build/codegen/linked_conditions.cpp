#include "build/codegen/linked_conditions.h"

#include "build/codegen/block.h"
#include "build/codegen/block_level.h"
#include "platform/numbers.h"

namespace {

constexpr int chainIsOpen = Programa61::PropertyClass; ///< "1" in the gathered row while it is
constexpr int firstKind = 3;                           ///< position of the first operand's letter
constexpr int inputs = 5;

/// Role of an operand of the gathered block, counted from 1.
void setType(Programa61 &programa, int operand, const QString &type) {
    programa.Main(Programa61::OperandType + operand - 1, gatheredRow,
                  type.isEmpty() ? type : decimal(operand - 1) + type);
}

void setValue(Programa61 &programa, int operand, const QString &value) {
    programa.Main(Programa61::OperandValue + operand - 1, gatheredRow, value);
}

const QString input = u"BE"_s, output = u"AS"_s;

QString operandOf(const Programa61 &programa, int row, int index, const OperandNames &inCode) {
    return inCode.value({row, index}, programa.Main(Programa61::OperandValue + index, row));
}

void open(Programa61 &programa, const QString &kinds, int row, const OperandNames &inCode) {
    programa.Main(chainIsOpen, gatheredRow, u"1"_s);
    const QString code = u"IF"_s + kinds + u'A';
    programa.Main(Programa61::Instruction, gatheredRow, code.leftJustified(8, u'N') + u'_');
    for (int operand = 1; operand <= Programa61::operandCount; ++operand) {
        const bool isInput = operand <= kinds.size();
        setType(programa, operand,
                isInput                       ? input
                : operand == kinds.size() + 1 ? output
                                              : QString());
        setValue(programa, operand,
                 isInput ? operandOf(programa, row, operand - 1, inCode) : QString());
    }
}

/// Only the second operand of a further row is a condition of its own.
void append(Programa61 &programa, QChar kind, int row, const OperandNames &inCode) {
    QString code = programa.Main(Programa61::Instruction, gatheredRow);
    const qsizetype end = find(code, u"A", firstKind);
    const int operand = int(end) - firstKind + 1;
    if (end == 0 || operand > inputs)
        return;
    code.replace(end - 1, 2, QString(kind) + u'A');
    if (operand == 2 && kind.isLower()) // the first two share their link
        code[firstKind - 1] = code[firstKind - 1].toLower();
    programa.Main(Programa61::Instruction, gatheredRow, code);
    setType(programa, operand, input);
    setType(programa, operand + 1, output);
    setValue(programa, operand, operandOf(programa, row, 1, inCode));
}

bool hasLinkMark(const Programa61 &programa, int row) {
    return programa.Main(Programa61::OperandValue + 5, row) == u"LINKED_IF";
}

bool isPlainCondition(const QString &code) {
    return code == u"JPBANNNN_" || code == u"JPCANNNN_";
}

bool goesOn(const Programa61 &programa, int row) {
    return levelBehind(programa, row) > level::first
           && hasLinkMark(programa, blockBehind(programa, row));
}

} // namespace

bool isLinked(const Programa61 &programa, int row) {
    return hasLinkMark(programa, row)
           || (isPlainCondition(programa.Main(Programa61::Instruction, row))
               && goesOn(programa, row)
               && isFurtherCondition(programa, blockBehind(programa, row)));
}

bool isFurtherCondition(const Programa61 &programa, int row) {
    return hasLinkMark(programa, row)
           && mid(programa.Main(Programa61::Instruction, row), firstKind, 1) == u"A";
}

bool lacksFirstCondition(const Programa61 &programa, int row) {
    return isFurtherCondition(programa, row) && programa.Main(chainIsOpen, gatheredRow).isEmpty();
}

bool opensWithinLine(const Programa61 &programa, int row) {
    if (levelBehind(programa, row) <= levelOf(programa, row)
        || isFurtherCondition(programa, blockBehind(programa, row)))
        return false;
    for (int operand = 0; operand < Programa61::operandCount; ++operand)
        if (programa.Main(Programa61::OperandType + operand, row).endsWith(output))
            return true;
    return false;
}

Chain Enlazacondiciones(Programa61 &programa, int row, const OperandNames &inCode) {
    const QString code = programa.Main(Programa61::Instruction, row);
    QString kinds = mid(code, firstKind, 2).leftJustified(2, u'N');
    if (mid(code, 2, 1) == u"O")
        kinds = lower(kinds);

    if (programa.Main(chainIsOpen, gatheredRow).isEmpty())
        open(programa, isPlainCondition(code) ? kinds.first(1) : kinds, row, inCode);
    else
        append(programa, kinds[1], row, inCode);

    if (goesOn(programa, row))
        return Chain::GoesOn;
    discardOpenChain(programa);
    return Chain::Ended;
}

void discardOpenChain(Programa61 &programa) {
    programa.Main(chainIsOpen, gatheredRow, QString());
}
