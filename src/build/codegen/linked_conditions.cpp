#include "build/codegen/linked_conditions.h"

#include "build/codegen/block_level.h"
#include "platform/numbers.h"

namespace {

constexpr int scratch = 0;
constexpr int chainIsOpen = Programa61::PropertyClass; ///< "1" in the scratch row while it is
constexpr int firstKind = 3;                           ///< position of the first operand's letter
constexpr int inputs = 5;

/// Role of an operand of the scratch row, counted from 1.
void setType(Programa61 &programa, int operand, const QString &type) {
    programa.Main(Programa61::OperandType + operand - 1, scratch,
                  type.isEmpty() ? type : decimal(operand - 1) + type);
}

void setValue(Programa61 &programa, int operand, const QString &value) {
    programa.Main(Programa61::OperandValue + operand - 1, scratch, value);
}

const QString input = u"BE"_s, output = u"AS"_s;

void open(Programa61 &programa, const QString &kinds, int row) {
    programa.Main(chainIsOpen, scratch, u"1"_s);
    programa.Main(Programa61::Instruction, scratch, u"IF"_s + kinds + u"ANNN_"_s);
    const QString types[] = {input, input, output, {}, {}, {}};
    for (int operand = 1; operand <= 6; ++operand) {
        setType(programa, operand, types[operand - 1]);
        setValue(programa, operand,
                 operand <= 2 ? programa.Main(Programa61::OperandValue + operand - 1, row)
                              : QString());
    }
}

/// Only the second operand of a further row is a condition of its own.
void append(Programa61 &programa, QChar kind, int row) {
    QString code = programa.Main(Programa61::Instruction, scratch);
    const qsizetype end = find(code, u"A", firstKind);
    const int operand = int(end) - firstKind + 1;
    if (end == 0 || operand > inputs)
        return;
    code.replace(end - 1, 2, QString(kind) + u'A');
    programa.Main(Programa61::Instruction, scratch, code);
    setType(programa, operand, input);
    setType(programa, operand + 1, output);
    setValue(programa, operand, programa.Main(Programa61::OperandValue + 1, row));
}

} // namespace

bool isLinked(const Programa61 &programa, int row) {
    return programa.Main(Programa61::OperandValue + 5, row) == u"LINKED_IF";
}

Chain Enlazacondiciones(Programa61 &programa, int row) {
    const QString code = programa.Main(Programa61::Instruction, row);
    QString kinds = mid(code, firstKind, 2).leftJustified(2, u'N');
    if (mid(code, 2, 1) == u"O")
        kinds = lower(kinds);

    if (programa.Main(chainIsOpen, scratch).isEmpty())
        open(programa, kinds, row);
    else
        append(programa, kinds[1], row);

    const int next = blockBehind(programa, row);
    if (next > 0 && isLinked(programa, next) && levelOf(programa, next) > level::first)
        return Chain::GoesOn;
    discardOpenChain(programa);
    return Chain::Ended;
}

void discardOpenChain(Programa61 &programa) {
    programa.Main(chainIsOpen, scratch, QString());
}
