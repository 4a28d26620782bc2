#include "build/codegen/nesting.h"
#include "build/remarks/finders.h"
#include "build/remarks/task_blocks.h"
#include "build/resources/state_machines.h"
#include "model/program/pin_options.h"
#include "model/program/wires.h"
#include "names/pins.h"
#include "names/sequences.h"
#include "tasks/sequences.h"

#include <algorithm>
#include <optional>

namespace {

bool isSystemBit(const QString &operand) {
    return operand.startsWith(u'[') && !isWire(operand);
}

/// The sheets that run in the first turn, and in all others: the tasks, and the routines that these
/// call without a condition.
QSet<int> steadySheets(const Tasks &tasks) {
    QSet<int> steady;
    for (const auto &sheet : tasks.survey.sheets)
        if (isScanTask(sheet.segment))
            steady += sheet.segment;
    for (const SegmentCall &call : tasks.survey.calls)
        if (const TaskBlock *calling = tasks.blockIn(call.row);
            calling && calling->branches.isEmpty() && isScanTask(call.from)
            && segment::sequenceOf(call.to) < 0)
            steady += call.to;
    return steady;
}

/// What bits are in the first turn, in which nobody has asked for anything yet.
class FirstTurn {
public:
    /// Open: the inputs decide. Unknown: a measure, a count or what a state has done.
    enum Value { Off, Open, Unknown, On };

    FirstTurn(const ProgramSurvey &survey, const QSet<int> &steady)
        : m_survey(survey), m_steady(steady) {
        const QString &start = survey.sistema[cell::coldStartFlag];
        for (const QString &bit : {u"VERDADERO"_s, start, u"FRIO_"_s + start})
            m_known[u'[' + bit + u']'] = On;
    }

    /// What the block finds there, with its own negation.
    Value valueOf(const ProgramSurvey::Block &reader, int operand) {
        const QString &bit = reader.operands[operand];
        return negated(reader, operand, isWire(bit) ? valueBefore(reader) : valueOf(bit));
    }

private:
    Value valueOf(const QString &bit) {
        if (const auto known = m_known.constFind(bit); known != m_known.cend())
            return *known;
        m_known[bit] = Off; // while it holds itself
        std::optional<Value> value;
        for (const auto &sheet : m_survey.sheets)
            for (const auto &block : sheet.blocks)
                if (m_survey.writes(block, bit))
                    value = std::max(value.value_or(Off), m_steady.contains(sheet.segment)
                                                              ? resultOf(block)
                                                          : runsOnce(sheet.segment) ? On
                                                                                    : Unknown);
        return m_known[bit] = value.value_or(Open);
    }

    Value valueBefore(const ProgramSurvey::Block &reader) {
        for (const auto &sheet : m_survey.sheets)
            for (qsizetype next = 1; next < sheet.blocks.size(); ++next)
                if (sheet.blocks[next].row == reader.row)
                    return resultOf(sheet.blocks[next - 1]);
        return Open;
    }

    Value resultOf(const ProgramSurvey::Block &block) {
        if (block.operation == u"RS")
            return Off;
        if (block.operation == u"ST") {
            const Value order = valueOf(block, 0);
            return order != Open ? order : isSystemBit(block.operands.first()) ? On : Off;
        }
        if (hasClock(m_survey.programa, block.row))
            return negated(block, timerOutput, Off);
        const int output = outputOfJoint(block);
        if (output == 0)
            return Unknown;
        const Value first = valueOf(block, 0), last = valueOf(block, output - 1);
        return negated(block, output,
                       block.operation == u"AN" ? std::min(first, last) : std::max(first, last));
    }

    Value negated(const ProgramSurvey::Block &block, int operand, Value value) const {
        const bool isKnown = value == Off || value == On;
        return isKnown && isNegated(m_survey.programa, block.row, operand) ? Value(On - value)
                                                                           : value;
    }

    const ProgramSurvey &m_survey;
    const QSet<int> &m_steady;
    QHash<QString, Value> m_known;
};

/// A block further down, or a state, or a task if a routine switches it on, does not let it stay on
/// without an order.
bool isHeldBack(const ProgramSurvey &survey, const ProgramSurvey::Sheet &starting, int row,
                const QString &output) {
    const auto holdsBack = [&](const ProgramSurvey::Block &block) {
        return survey.writes(block, output)
               && (block.operation != u"RS" || isSystemBit(block.operands.first())
                   || isNegated(survey.programa, block.row, 0));
    };
    return std::ranges::any_of(survey.sheets, [&](const ProgramSurvey::Sheet &sheet) {
        return std::ranges::any_of(sheet.blocks, [&](const ProgramSurvey::Block &block) {
            const bool isLater =
                sheet.segment == starting.segment ? block.row > row : !isScanTask(starting.segment);
            return (isLater || sheet.sequence >= 0) && holdsBack(block);
        });
    });
}

/// The sequence begins there by itself.
bool isFirstState(const ProgramSurvey &survey, const ProgramSurvey::Block &change) {
    const int sequence = sequenceNamedIn(survey.sistema, survey.programa, change.row);
    return sequence < 0
           || Listaestados(survey.sistema, countingSequence(survey.sistema, sequence)).value(0)
                  == targetStateIn(survey.programa, change.row);
}

/// What the block leaves on when the edge is gone.
QString keptOnBy(const ProgramSurvey &survey, const ProgramSurvey::Block &block) {
    const bool isPulse = block.operation == u"NR" || block.operation == u"FD";
    if (isPulse && !isNegated(survey.programa, block.row, timerOutput))
        return block.operands[timerOutput];
    return QStringView(u"ST QT TG").contains(block.operation) ? block.operands[1] : QString();
}

/// Follows through a sheet what its blocks take for the end of something that has not begun.
class FalseEnds {
public:
    FalseEnds(const ProgramSurvey &survey, const ProgramSurvey::Sheet &sheet,
              const QSet<QString> &lasting, FirstTurn &firstTurn)
        : m_survey(survey), m_sheet(sheet), m_lasting(lasting), m_firstTurn(firstTurn) {}

    /// The block that has found the end by which this one begins to work; null: there is none.
    const ProgramSurvey::Block *endFor(const ProgramSurvey::Block &block) {
        m_nesting.goOn(m_survey.programa, block.row);
        const QList<int> &branches = m_nesting.branches;
        if (!branches.isEmpty() && branches != QList{block.row})
            return branches.size() == 1 && letsPass(block, 0)
                       ? m_endsByBranch.value(branches.first())
                       : nullptr;
        const ProgramSurvey::Block *end = findsEnd(block) ? &block : passedTo(block, m_ends);
        if (block.operation == u"JP")
            m_endsByBranch[block.row] = end;
        m_ends.remove(lastBitName);
        for (const QString &operand : block.operands)
            if (m_survey.writes(block, operand))
                m_ends.remove(operand);
        const int output = block.operation == u"FL" ? edgeOutput : outputOfJoint(block);
        if (end && output > 0 && !isNegated(m_survey.programa, block.row, output))
            m_ends[block.operands[output]] = m_ends[lastBitName] = end;
        return end;
    }

    /// What the block switches on, as far as the machine shows it: a state, or an output, perhaps
    /// by a flag that is copied there.
    QString startedBy(const ProgramSurvey::Block &block) {
        if (block.operation == u"CE")
            return isFirstState(m_survey, block) ? QString()
                                                 : targetStateIn(m_survey.programa, block.row);
        const QStringList pins = Listasalidas(m_survey.sistema);
        const QString bit = keptOnBy(m_survey, block);
        const bool isWired = isWire(bit);
        if (bit.isEmpty() || (!isWired && isHeldBack(m_survey, m_sheet, block.row, bit)))
            return {};
        if (pins.contains(bit))
            return bit;
        if (block.operation == u"TG") // it may tell whose turn is next
            return {};
        for (const auto &joint : m_sheet.blocks)
            if (const int output = outputOfJoint(joint);
                output > 0 && pins.contains(joint.operands[output])
                && (!isWired || joint.row == block.row + 1) && passedTo(joint, {{bit, &block}}))
                return joint.operands[output];
        return {};
    }

private:
    using Ends = QHash<QString, const ProgramSurvey::Block *>; ///< by the bits that are on by them
    static constexpr int edgeMemory = 1, edgeOutput = 2;

    bool findsEnd(const ProgramSurvey::Block &block) {
        const bool isEdge = block.operation == u"FL"
                            && !m_survey.writesElsewhere(block, block.operands[edgeMemory]);
        const QString &bit = block.operands.first();
        if ((!isEdge && block.operation != u"NR") || !isNegated(m_survey.programa, block.row, 0)
            || m_lasting.contains(bit)) // that never ends, so the start is meant
            return false;
        const FirstTurn::Value value = m_firstTurn.valueOf(block, 0);
        return value == FirstTurn::On
               || (value == FirstTurn::Open && Listasalidas(m_survey.sistema).contains(bit));
    }

    /// As "[VERDADERO]" does, or a thermal relay that has not tripped.
    bool letsPass(const ProgramSurvey::Block &block, int condition) {
        const FirstTurn::Value value = m_firstTurn.valueOf(block, condition);
        return value == FirstTurn::On
               || (value == FirstTurn::Open
                   && (isSystemBit(block.operands[condition])
                       || isNegated(m_survey.programa, block.row, condition)));
    }

    const ProgramSurvey::Block *passedTo(const ProgramSurvey::Block &block, const Ends &ends) {
        const int inputs = std::max(1, outputOfJoint(block));
        for (int input = 0; input < inputs; ++input)
            if (const auto *end = ends.value(block.operands[input]);
                end && !isNegated(m_survey.programa, block.row, input)
                && (block.operation != u"AN" || letsPass(block, 1 - input)))
                return end;
        return nullptr;
    }

    const ProgramSurvey &m_survey;
    const ProgramSurvey::Sheet &m_sheet;
    const QSet<QString> &m_lasting;
    FirstTurn &m_firstTurn;
    Nesting m_nesting;
    Ends m_ends;
    QHash<int, const ProgramSurvey::Block *> m_endsByBranch;
};

} // namespace

QList<BuildRemark> findEdgeAtStart(const ProgramSurvey &survey) {
    QList<BuildRemark> remarks;
    const Tasks tasks(survey);
    const QSet<int> steady = steadySheets(tasks);
    FirstTurn firstTurn(survey, steady);
    for (const auto &sheet : survey.sheets) {
        if (!steady.contains(sheet.segment) || sheet.runners == 0)
            continue;
        FalseEnds ends(survey, sheet, tasks.lasting, firstTurn);
        for (const auto &block : sheet.blocks) {
            const ProgramSurvey::Block *end = ends.endFor(block);
            const QString started = end ? ends.startedBy(block) : QString();
            if (started.isEmpty())
                continue;
            const QString &ended = end->operands.first();
            remarks += BuildRemark{
                u"Al Encender, %1 Vale 0, y el %2 lo Toma por su Final: %3 se Activa Sin que Nadie "
                "lo Pida. Déjelo Así si Debe Activarse También al Encender, como un Freno. Si No, "
                "Únalo con una Bandera que Diga que %1 ya Estuvo Activa"_s.arg(
                    isWire(ended) ? u"su Entrada"_s : ended,
                    end->operation == u"FL" ? u"FLANCO"_s : u"MONOESTABLE"_s, started),
                block.row};
        }
    }
    return remarks;
}
