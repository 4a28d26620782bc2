#include "build/remarks/task_blocks.h"

#include "build/codegen/nesting.h"
#include "build/codegen/operand_use.h"
#include "model/program/pin_options.h"
#include "model/program/rows.h"
#include "model/program/structure_check.h"

#include <QHash>

#include <algorithm>

namespace {

/// By which the routine that is called there works or rests.
QList<int> branchesAroundCall(const Programa61 &programa, const SegmentCall &call) {
    Nesting nesting;
    for (const int row : blocksIn(programa, call.from))
        if (row < call.row)
            nesting.goOn(programa, row);
    return hasEnabler(programa, call.row) ? nesting.branches + QList{call.row} : nesting.branches;
}

} // namespace

bool isWire(const QString &operand) {
    return operand.isEmpty() || operand.startsWith(u"[[");
}

QStringList operandsDeciding(const Programa61 &programa, int row) {
    const int segment = segmentOfRow(programa, row);
    if (structureOf(programa, row) == Structure::Alternative) {
        const int end = endOfBlock(programa, row, segment);
        while (isInSegment(programa, row - 1, segment)
               && (structureOf(programa, row) != Structure::Condition
                   || endOfBlock(programa, row, segment) != end))
            --row;
    }
    constexpr QChar label = u'A'; // of its end
    QStringList operands;
    for (int block = lineStart(programa, row, segment); block <= row; ++block)
        for (int operand = 0; operand < Programa61::operandCount; ++operand)
            if (const QString &name = programa.Main(Programa61::OperandValue + operand, block);
                !name.isEmpty() && OperandUse::of(programa, block, operand).kind != label)
                operands += name;
    return operands;
}

QList<TaskBlock> taskBlocks(const ProgramSurvey &survey) {
    QList<TaskBlock> blocks;
    QHash<int, QStringList> deciding; // by the rows of branches, which many blocks share
    for (const auto &sheet : survey.sheets) {
        QList<SegmentCall> calls = survey.calls;
        calls.removeIf([&](const SegmentCall &call) { return call.to != sheet.segment; });
        const bool isCalled =
            sheet.sequence < 0 && calls.size() == 1 && isScanTask(calls.first().from);
        if (sheet.runners == 0 || (!isCalled && !isScanTask(sheet.segment)))
            continue;
        const QList<int> around =
            isCalled ? branchesAroundCall(survey.programa, calls.first()) : QList<int>();
        Nesting nesting;
        for (const auto &block : sheet.blocks) {
            nesting.goOn(survey.programa, block.row);
            QList<int> branches = around + nesting.branches;
            if (hasEnabler(survey.programa, block.row))
                branches += block.row;
            QStringList conditions;
            for (const int row : std::as_const(branches)) {
                if (!deciding.contains(row))
                    deciding[row] = operandsDeciding(survey.programa, row);
                conditions += deciding[row];
            }
            blocks.append({block, branches, conditions});
        }
    }
    return blocks;
}

Parting partingOf(const Programa61 &programa, const TaskBlock &one, const TaskBlock &other) {
    const auto [first, second] = std::ranges::mismatch(one.branches, other.branches);
    if (first == one.branches.end() || second == other.branches.end())
        return Parting::None;
    const auto endOf = [&](int row) {
        return opensBlock(programa, row) ? endOfBlock(programa, row, segmentOfRow(programa, row))
                                         : row;
    };
    const QString &bit = programa.Main(Programa61::OperandValue, *first);
    const bool areOpposite = !isWire(bit) && bit == programa.Main(Programa61::OperandValue, *second)
                             && isNegated(programa, *first, 0) != isNegated(programa, *second, 0);
    return areOpposite || endOf(*first) == endOf(*second) ? Parting::Opposite
           : *second == other.block.row                   ? Parting::None
                                                          : Parting::Other;
}

QSet<QString> lastingBits(const ProgramSurvey &survey) {
    QSet<QString> lasting{u"[VERDADERO]"_s};
    const auto staysOn = [&](const ProgramSurvey::Block &block, const QString &output) {
        const auto &[row, operation, operands] = block;
        const bool follows = operation == u"MB"
                             || (isDelay(operation)
                                 && !survey.writesElsewhere(
                                     block, operands.value(memoryOperand(survey.programa, row))));
        return operation == u"ST"
               || (follows && lasting.contains(operands.first())
                   && !isNegated(survey.programa, row, 0)
                   && !isNegated(survey.programa, row, int(operands.indexOf(output))));
    };
    const auto eachOutput = [&](const auto &look) {
        for (const auto &sheet : survey.sheets)
            for (const auto &block : sheet.blocks)
                for (const QString &operand : block.operands)
                    if (!isWire(operand) && survey.writes(block, operand))
                        look(block, operand);
    };
    eachOutput([&](const auto &, const QString &output) { lasting += output; });
    for (qsizetype before = -1; before != lasting.size();) {
        before = lasting.size();
        eachOutput([&](const auto &block, const QString &output) {
            if (lasting.contains(output) && !staysOn(block, output))
                lasting.remove(output);
        });
    }
    return lasting;
}

bool changesOnce(const QStringList &conditions, const QSet<QString> &lasting) {
    return std::ranges::all_of(conditions,
                               [&](const QString &operand) { return lasting.contains(operand); });
}
