#include "project/block_meaning.h"

#include "build/codegen/operand_use.h"
#include "build/resources/display.h"
#include "build/resources/own_clock.h"
#include "model/configuration/name_marks.h"
#include "model/program/comments.h"
#include "model/program/rows.h"
#include "model/program/segment_lists.h"
#include "model/program/structure_check.h"
#include "platform/numbers.h"
#include "platform/text.h"

#include <algorithm>
#include <numeric>
#include <utility>

namespace {

/// What an operand stands for in every program, which may have given it another number: the text of
/// a format, the time of a clock, a sequence or a state without the place of the sequence.
QString withoutNumber(const Sistema61 &sistema, const QString &instruction,
                      const QString &operand) {
    if (const int format = formatOfOperand(operand); callsFormat(instruction, operand))
        return hasFormat(sistema, format) ? sistema[formatCell(format)] : decimal(format);
    if (const auto [name, seconds] = CountedClock::in(operand, sistema); seconds > 0) {
        const double told = secondsToldBy(name); // whatever the crystal makes of it
        return QString::number(told > 0 && areAlike(told, seconds) ? told : seconds, 'g', 3);
    }
    return Quitasecuencia(operand.startsWith(u'[') ? operand.chopped(1) : operand);
}

/// By the numbers of the program's configuration, or without any.
QStringList meaningOfRow(const TextTable &rows, int row, const Sistema61 *sistema = nullptr) {
    const QString instruction = rows(Programa61::Instruction, row);
    QStringList meaning{instruction, right(rows(Programa61::Position, row), 2)};
    if (RowComment::parse(rows(Programa61::RowComment, row)).off)
        meaning += u"off"_s;
    for (int operand = 0; operand < Programa61::operandCount; ++operand) {
        const QString value = rows(Programa61::OperandValue + operand, row);
        if (mid(rows(Programa61::OperandType + operand, row), 2, 1) != u"A")
            meaning += sistema ? withoutNumber(*sistema, instruction, value)
                       : callsFormat(instruction, value) ? decimal(formatOfOperand(value))
                                                         : value;
    }
    return meaning;
}

/// Of the line above, by the wire between them.
bool takesResult(const Programa61 &programa, int row) {
    for (int operand = 0; operand < Programa61::operandCount; ++operand)
        if (programa.Main(Programa61::OperandValue + operand, row).startsWith(u"[[ ")
            && !OperandUse::of(programa, row, operand).writes)
            return true;
    return false;
}

/// The last row of a line and of those below that go on with its result.
int lastOfWork(const Programa61 &programa, int row, int segment) {
    int last = lastOfLine(programa, row, segment);
    while (isInSegment(programa, last + 1, segment)
           && structureOf(programa, last) == Structure::None && takesResult(programa, last + 1))
        last = lastOfLine(programa, last + 1, segment);
    return last;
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

QList<QList<int>> linesOf(const Programa61 &programa, int segment) {
    QList<QList<int>> lines, conditions(1);
    const int first = programa.Mapa(Programa61::FirstRow, segment);
    for (int row = first; isInSegment(programa, row, segment); ++row) {
        const int start = std::exchange(row, lastOfWork(programa, row, segment));
        QList<int> line(row - start + 1);
        std::iota(line.begin(), line.end(), start);
        const Structure structure = structureOf(programa, row);
        if (structure == Structure::Condition || structure == Structure::Selector)
            conditions += conditions.last() + line;
        else if (structure == Structure::Alternative)
            conditions.last() += line;
        else if (structure == Structure::End)
            conditions.resize(std::max<qsizetype>(conditions.size() - 1, 1));
        else if (programa.Main(Programa61::OperandValue + 1, row) != noOperation)
            lines += conditions.last() + line;
    }
    return lines;
}

QStringList meaningOfLine(const Programa61 &programa, const QList<int> &rows) {
    QStringList line;
    for (const int row : rows)
        line += meaningOfRow(programa.Arrmain(), row);
    return line;
}

QString lineAsText(const Sistema61 &sistema, const Programa61 &programa, const QList<int> &rows) {
    QStringList line;
    for (const int row : rows)
        line += meaningOfRow(programa.Arrmain(), row, &sistema);
    return line.join(u'\t');
}

QString partAsText(const Sistema61 &sistema, const Programa61 &programa, const QString &name,
                   int segment) {
    QStringList part{Quitasecuencia(upper(Propfunciones::presenta(name)))};
    if (const int sequence = segment::sequenceOf(segment);
        sequence >= 0 && segment == segment::firstState(sequence))
        part += u"begins"_s;
    for (const QList<int> &rows : linesOf(programa, segment))
        if (!RowComment::of(programa, rows.last()).off)
            part += lineAsText(sistema, programa, rows);
    return part.join(u"\t\t");
}

QStringList linesAsTexts(const Sistema61 &sistema, const Programa61 &programa) {
    QStringList texts;
    for (int segment = 0; segment < Programa61::Cantidadtareas; ++segment)
        for (const QList<int> &rows : linesOf(programa, segment))
            texts += lineAsText(sistema, programa, rows);
    for (const SheetKind kind : {SheetKind::State, SheetKind::Routine, SheetKind::Module})
        for (const SegmentList &list : segmentLists(kind))
            for (int entry = 0; entry < list.size(); ++entry)
                if (const QString name = textAt(sistema, list.name(entry)); !name.isEmpty())
                    texts += partAsText(sistema, programa, name, list.segment(entry));
    return texts;
}
