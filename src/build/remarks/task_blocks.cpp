#include "build/remarks/task_blocks.h"

#include "build/codegen/nesting.h"
#include "build/codegen/operand_use.h"
#include "model/program/pin_options.h"
#include "model/program/rows.h"
#include "model/program/structure_check.h"
#include "model/program/wires.h"

#include <QHash>

#include <algorithm>

namespace {

constexpr QChar endLabel = u'A'; ///< the kind of the operand that holds the end of a structure

/// By which the routine that is called there works or rests.
QList<int> branchesAroundCall(const Programa61 &programa, const SegmentCall &call) {
    Nesting nesting;
    for (const int row : blocksIn(programa, call.from))
        if (row <= call.row)
            nesting.goOn(programa, row);
    return mayBeDisabled(programa, call.row) ? nesting.branches + QList{call.row}
                                             : nesting.branches;
}

/// An alternative works by the condition in front of it.
int conditionOf(const Programa61 &programa, int row) {
    if (structureOf(programa, row) == Structure::Alternative) {
        const int segment = segmentOfRow(programa, row), end = endOfBlock(programa, row, segment);
        while (isInSegment(programa, row - 1, segment)
               && (structureOf(programa, row) != Structure::Condition
                   || endOfBlock(programa, row, segment) != end))
            --row;
    }
    return row;
}

/// Of all operands of a block.
QList<BitState> statesIn(const Programa61 &programa, int row) {
    QList<BitState> states;
    for (int operand = 0; operand < Programa61::operandCount; ++operand)
        states += stateOf(programa, row, operand);
    return states;
}

/// What decides over a conditional block, its alternative or a block with an enabler.
struct Deciding {
    QStringList operands;  ///< on its line
    QList<BitState> known; ///< as in a TaskBlock. "#12" is the whole condition, for the alternative
};

/// Where the line begins, or one above it whose result it takes.
int decidingStart(const Programa61 &programa, int row, int segment) {
    int start = lineStart(programa, row, segment);
    while (programa.Main(Programa61::OperandValue, start) == lastBitName
           && isInSegment(programa, start - 1, segment))
        start = lineStart(programa, start - 1, segment);
    return start;
}

Deciding decidingIn(const Programa61 &programa, int row) {
    const int segment = segmentOfRow(programa, row), condition = conditionOf(programa, row);
    const bool opens = opensBlock(programa, row);
    Deciding deciding;
    auto &[operands, known] = deciding;
    for (int block = decidingStart(programa, condition, segment); block <= condition; ++block) {
        const QList<BitState> asked = statesIn(programa, block);
        for (int operand = 0; operand < asked.size(); ++operand) {
            const QString &name = asked[operand].bit;
            const OperandUse use = OperandUse::of(programa, block, operand);
            const bool isOwnResult = block == row && use.writes;
            if (!name.isEmpty() && use.kind != endLabel && !isOwnResult)
                operands += name;
        }
        const QString operation = operationOf(programa, block);
        if (operation == u"LA") // one more condition
            known += asked.first(2);
        else
            known = operation == u"JP" || !opens ? asked.first(1) : QList<BitState>();
    }
    if (opens)
        known += {u"#"_s + decimal(endOfBlock(programa, row, segment)), true};
    if (condition != row) {
        if (known.size() > 2) // any of them may be the reason
            known = {known.last()};
        for (BitState &state : known)
            state = state.opposite();
    }
    known.removeIf([](const BitState &state) { return isWire(state.bit); });
    return deciding;
}

QList<TaskBlock> taskBlocks(const ProgramSurvey &survey) {
    const Programa61 &programa = survey.programa;
    QList<TaskBlock> blocks;
    QHash<int, Deciding> byBranch; // which many blocks share
    for (const auto &sheet : survey.sheets) {
        if (sheet.runners == 0 || sheet.sequence >= 0 || runsOnce(sheet.segment))
            continue;
        QList<SegmentCall> calls = survey.calls;
        calls.removeIf([&](const SegmentCall &call) { return call.to != sheet.segment; });
        const QList<int> around = calls.size() == 1 && isScanTask(calls.first().from)
                                      ? branchesAroundCall(programa, calls.first())
                                      : QList<int>();
        Nesting nesting;
        QStringList line;
        for (const auto &block : sheet.blocks) {
            nesting.goOn(programa, block.row);
            if (levelOf(programa, block.row) == level::first)
                line.clear();
            line += block.operands;
            TaskBlock &task = blocks.emplaceBack(
                TaskBlock{block, line, around + nesting.branches, statesIn(programa, block.row)});
            for (int operand = 0; operand < block.operands.size(); ++operand)
                if (const QString &name = block.operands[operand];
                    survey.writes(block, name) && !task.outputs.contains(name)
                    && OperandUse::of(programa, block.row, operand).kind != endLabel)
                    task.outputs += name;
            if (mayBeDisabled(programa, block.row))
                task.branches += block.row;
            for (const int row : std::as_const(task.branches)) {
                if (!byBranch.contains(row))
                    byBranch[row] = decidingIn(programa, row);
                task.conditions += byBranch[row].operands;
                task.known += byBranch[row].known;
            }
            for (const int row : std::as_const(nesting.branches))
                byBranch[row].known.removeIf(
                    [&](const BitState &state) { return task.outputs.contains(state.bit); });
        }
    }
    return blocks;
}

} // namespace

BitState stateOf(const Programa61 &programa, int row, int operand) {
    return {programa.Main(Programa61::OperandValue + operand, row),
            !isNegated(programa, row, operand)};
}

bool runsOnce(int segment) {
    using namespace segment;
    return segment == initialization || segment == preconfiguration || segment == postconfiguration
           || segment == coldStart;
}

QString countOf(const ProgramSurvey &survey, const ProgramSurvey::Block &block) {
    return block.operands.value(memoryOperand(survey.programa, block.row));
}

int outputOfJoint(const ProgramSurvey::Block &block) {
    if (block.operation == u"MB")
        return 1;
    return block.operation == u"AN" || block.operation == u"OR" ? 2 : 0;
}

bool isLatch(const ProgramSurvey::Block &block) {
    return block.operation == u"ST" || block.operation == u"RS";
}

Tasks::Tasks(const ProgramSurvey &survey)
    : survey(survey),
      blocks(taskBlocks(survey)),
      edges(briefBits(survey)),
      lasting(lastingBits(survey)) {
    for (const TaskBlock &block : blocks)
        for (const QString &output : block.outputs) {
            writers[output] += &block;
            writersOfLabel[survey.real(output)] += &block;
        }
}

const TaskBlock *Tasks::blockIn(int row) const {
    const auto found = std::ranges::find_if(
        blocks, [row](const TaskBlock &task) { return task.block.row == row; });
    return found == blocks.end() ? nullptr : &*found;
}

bool areOpposite(const TaskBlock &one, const TaskBlock &other) {
    return std::ranges::any_of(one.known, [&other](const BitState &state) {
        return other.known.contains(state.opposite());
    });
}

QSet<QString> lastingBits(const ProgramSurvey &survey) {
    QSet<QString> lasting{u"[VERDADERO]"_s};
    QList<std::pair<QString, QString>> mayEnd; // outputs, each with the input that keeps it on
    for (const auto &sheet : survey.sheets)
        for (const auto &block : sheet.blocks) {
            const auto &[row, operation, operands] = block;
            const bool follows =
                operation == u"MB"
                || (isDelay(operation) && !survey.writesElsewhere(block, countOf(survey, block)));
            for (int operand = 0; operand < operands.size(); ++operand) {
                const QString &output = operands[operand];
                if (isWire(output) || !survey.writes(block, output))
                    continue;
                lasting += output;
                const bool isKept = follows && !isNegated(survey.programa, row, 0)
                                    && !isNegated(survey.programa, row, operand);
                if (operation != u"ST")
                    mayEnd += {output, isKept ? operands.first() : QString()};
            }
        }
    for (qsizetype before = -1; before != lasting.size();) {
        before = lasting.size();
        for (const auto &[output, input] : mayEnd)
            if (!lasting.contains(input))
                lasting.remove(output);
    }
    return lasting;
}
