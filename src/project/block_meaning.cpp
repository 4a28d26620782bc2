#include "project/block_meaning.h"

#include "build/resources/display.h"
#include "model/program/comments.h"
#include "platform/numbers.h"
#include "platform/text.h"

namespace {

QStringList meaningOfRow(const TextTable &rows, int row) {
    const QString instruction = rows(Programa61::Instruction, row);
    QStringList meaning{instruction, right(rows(Programa61::Position, row), 2)};
    if (RowComment::parse(rows(Programa61::RowComment, row)).off)
        meaning += u"off"_s;
    for (int operand = 0; operand < Programa61::operandCount; ++operand) {
        const QString value = rows(Programa61::OperandValue + operand, row);
        if (mid(rows(Programa61::OperandType + operand, row), 2, 1) != u"A")
            meaning += callsFormat(instruction, value) ? decimal(formatOfOperand(value)) : value;
    }
    return meaning;
}

} // namespace

QList<QStringList> meaningOf(const TextTable &rows, int first, int count) {
    QList<QStringList> meaning;
    for (int row = first; row < first + count; ++row)
        meaning += meaningOfRow(rows, row);
    return meaning;
}

QList<QStringList> meaningOf(const Programa61 &programa, int segment) {
    return meaningOf(programa.Arrmain(), programa.Mapa(Programa61::FirstRow, segment),
                     programa.Mapa(Programa61::RowCount, segment));
}
