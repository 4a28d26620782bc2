#include "build/codegen/nesting.h"
#include "build/codegen/operand_use.h"
#include "build/remarks/finders.h"
#include "model/program/pin_options.h"
#include "model/program/rows.h"
#include "model/program/structure_check.h"
#include "names/pins.h"

#include <QHash>
#include <QSet>

#include <algorithm>

namespace {

/// A block of a task, or of a routine that only one task calls.
struct TaskBlock {
    ProgramSurvey::Block block;
    QList<int> branches;    ///< the rows by which it works or rests, the outermost first
    QStringList conditions; ///< the operands that decide over them
};

/// The result of the block before.
bool isWire(const QString &operand) {
    return operand.isEmpty() || operand.startsWith(u"[[");
}

/// The operands on the line of a condition, which an alternative shares.
QStringList operandsDeciding(const Programa61 &programa, int row) {
    const int segment = segmentOfRow(programa, row);
    if (structureOf(programa, row) == Structure::Alternative) {
        const int end = endOfBlock(programa, row, segment);
        while (isInSegment(programa, row - 1, segment)
               && (structureOf(programa, row) != Structure::Condition
                   || endOfBlock(programa, row, segment) != end))
            --row;
    }
    QStringList operands;
    for (int block = lineStart(programa, row, segment); block <= row; ++block)
        for (int operand = 0; operand < Programa61::operandCount; ++operand)
            operands += programa.Main(Programa61::OperandValue + operand, block);
    return operands;
}

/// Those of the routine that is called there.
QList<int> branchesAroundCall(const Programa61 &programa, const SegmentCall &call) {
    Nesting nesting;
    for (const int row : blocksIn(programa, call.from))
        if (row < call.row)
            nesting.goOn(programa, row);
    return hasEnabler(programa, call.row) ? nesting.branches + QList{call.row} : nesting.branches;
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

/// How the branches of two blocks part.
enum class Parting {
    None,    ///< whenever one of them works, so may the other
    Other,   ///< they have conditions of their own
    Opposite ///< one of them rests while the other works
};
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

enum class Effects { SwitchedOn, Any };

/// The bits and variables that follow from the output of a timer, and itself.
QSet<QString> effectsOf(const ProgramSurvey &survey, const QList<TaskBlock> &all,
                        const ProgramSurvey::Block &timer, Effects which) {
    QSet<QString> effects{timer.operands.value(timerOutput)};
    effects.removeIf(isWire);
    const auto isEffect = [&effects](const QString &operand) { return effects.contains(operand); };
    for (qsizetype before = -1; before != effects.size();) {
        before = effects.size();
        bool followsOnLine = false;
        for (const TaskBlock &other : all) {
            const auto &[row, operation, operands] = other.block;
            bool follows = followsOnLine && levelOf(survey.programa, row) != level::first;
            for (int operand = 0; operand < operands.size(); ++operand)
                follows |= effects.contains(operands[operand])
                           && !survey.writes(other.block, operands[operand])
                           && (which == Effects::Any || !isNegated(survey.programa, row, operand));
            if (which == Effects::SwitchedOn)
                follows = follows && QStringView(u"ST MB AN OR").contains(operation);
            else
                follows = follows || std::ranges::any_of(other.conditions, isEffect);
            followsOnLine = follows || row == timer.row;
            for (const QString &name : operands)
                if (follows && !isWire(name) && survey.writes(other.block, name))
                    effects += name;
        }
    }
    return effects;
}

/// A timer that rests with its conditional block, and the output that it switches on when that
/// works again.
class Resumption {
public:
    Resumption(const ProgramSurvey &survey, const QList<TaskBlock> &all, const TaskBlock &timer)
        : m_survey(survey),
          m_all(all),
          m_timer(timer),
          m_bits(effectsOf(survey, all, timer.block, Effects::SwitchedOn)) {}

    /// Empty: it does not, or somebody means it to.
    QString output() const {
        const QStringList pins = Listasalidas(m_survey.sistema);
        const auto pin = std::ranges::find_if(
            pins, [this](const QString &name) { return m_bits.contains(name); });
        const bool mayResume =
            pin != pins.end() && !isCountKnown()
            && !(isDelay(m_timer.block.operation) && isInputRenewed()) && !endsItsBlock()
            && std::ranges::any_of(m_all,
                                   [this](const TaskBlock &other) { return takesOver(other); });
        return mayResume ? *pin : QString();
    }

private:
    /// While the timer rests, the other block gives the output a value. Who only switches it off
    /// may have paused it, and a pulse goes on then; but a delay is there to be waited for.
    bool takesOver(const TaskBlock &other) const {
        const auto &[row, operation, operands] = other.block;
        const Parting parting = partingOf(m_survey.programa, m_timer, other);
        const bool isLatched = operation == u"ST" || operation == u"RS";
        return parting != Parting::None && !hasClock(m_survey.programa, row)
               && (!isLatched || parting == Parting::Opposite)
               && (operation != u"RS" || isDelay(m_timer.block.operation))
               && (operation != u"ST" || hasEnabler(m_survey.programa, row))
               && std::ranges::any_of(
                   m_bits, [&](const QString &bit) { return m_survey.writes(other.block, bit); });
    }

    /// Another block sets the count back.
    bool isCountKnown() const {
        const QString &count =
            m_timer.block.operands.value(memoryOperand(m_survey.programa, m_timer.block.row));
        return m_survey.writesElsewhere(m_timer.block, count);
    }

    /// It falls while the delay rests, or is always on, which another remark tells.
    bool isInputRenewed() const {
        const QString &input = m_timer.block.operands.first();
        return input == u"[VERDADERO]"
               || std::ranges::any_of(
                   m_timer.branches,
                   [&](int row) {
                       return structureOf(m_survey.programa, row) != Structure::Alternative
                              && operandsDeciding(m_survey.programa, row).contains(input);
                   })
               || std::ranges::any_of(m_all, [&](const TaskBlock &other) {
                      return m_survey.writes(other.block, input)
                             && (partingOf(m_survey.programa, m_timer, other) != Parting::None
                                 || (other.block.operation == u"RS" && followsMode(other.block)));
                  });
    }

    /// Its line looks at what the timer works by, as for a change of the mode.
    bool followsMode(const ProgramSurvey::Block &other) const {
        return std::ranges::any_of(
            operandsDeciding(m_survey.programa, other.row), [this](const QString &operand) {
                return !isWire(operand) && m_timer.conditions.contains(operand);
            });
    }

    /// The block rests because the timer is over.
    bool endsItsBlock() const {
        const QSet<QString> effects = effectsOf(m_survey, m_all, m_timer.block, Effects::Any);
        return std::ranges::any_of(
            m_timer.conditions, [&](const QString &operand) { return effects.contains(operand); });
    }

    const ProgramSurvey &m_survey;
    const QList<TaskBlock> &m_all;
    const TaskBlock &m_timer;
    const QSet<QString> m_bits;
};

} // namespace

std::optional<BuildRemark> findResumedTimer(const ProgramSurvey &survey) {
    const QList<TaskBlock> all = taskBlocks(survey);
    for (const TaskBlock &timer : all) {
        const QString &operation = timer.block.operation;
        if (timer.branches.isEmpty()
            || (!isDelay(operation) && operation != u"FD" && operation != u"NR"))
            continue;
        if (const QString output = Resumption(survey, all, timer).output(); !output.isEmpty())
            return BuildRemark{
                u"Mientras no Trabaja, Este Temporizador Conserva su Cuenta: Cuando su Bloque de "
                "EJECUCION Vuelve a Trabajar, Puede Activar %1 Enseguida. Ponga %2 en 0 Mientras "
                "Tanto"_s.arg(output, timer.block.operands.value(
                                          memoryOperand(survey.programa, timer.block.row))),
                timer.block.row};
    }
    return {};
}
