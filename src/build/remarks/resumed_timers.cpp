#include "build/codegen/operand_use.h"
#include "build/remarks/finders.h"
#include "build/remarks/timer_rest.h"
#include "model/program/pin_options.h"
#include "model/program/rows.h"
#include "model/program/structure_check.h"
#include "names/pins.h"

#include <QSet>

#include <algorithm>

namespace {

enum class Effects { SwitchedOn, Any };

/// The bits and variables that follow from the output of a timer, and itself.
QSet<QString> effectsOf(const ProgramSurvey &survey, const QList<TaskBlock> &all,
                        const ProgramSurvey::Block &timer, Effects which) {
    const auto switchesOn = [&](int row, int operand) {
        return which == Effects::Any || !isNegated(survey.programa, row, operand);
    };
    QSet<QString> effects;
    if (const QString &output = timer.operands.value(timerOutput);
        !isWire(output) && switchesOn(timer.row, timerOutput))
        effects += output;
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
                           && switchesOn(row, operand);
            if (which == Effects::SwitchedOn)
                follows = follows && QStringView(u"ST MB AN OR").contains(operation);
            else
                follows = follows || std::ranges::any_of(other.conditions, isEffect);
            followsOnLine = follows || row == timer.row;
            for (int operand = 0; operand < operands.size(); ++operand)
                if (follows && !isWire(operands[operand]) && switchesOn(row, operand)
                    && survey.writes(other.block, operands[operand]))
                    effects += operands[operand];
        }
    }
    return effects;
}

/// A timer that rests with its conditional block, and the output that it switches on when that
/// works again.
class Resumption {
public:
    Resumption(const ProgramSurvey &survey, const QList<TaskBlock> &all, const BriefBits &edges,
               const TaskBlock &timer)
        : m_survey(survey),
          m_all(all),
          m_timer(timer),
          m_rest(survey, all, edges, timer),
          m_bits(effectsOf(survey, all, timer.block, Effects::SwitchedOn)) {}

    /// What it does then as soon as that works, "Activar BOMBA". Empty: nothing, or somebody means
    /// it to.
    QString surprise() const {
        const bool isWaited = isDelay(m_timer.block.operation);
        if (isCountKnown() || (isWaited && !m_rest.endsWithInputOn()))
            return {};
        if (endsItsBlock())
            return isWaited && m_rest.causesInput() ? u"Terminar"_s : QString();
        const QStringList outputs = Listasalidas(m_survey.sistema) + m_timer.conditions;
        const auto output = std::ranges::find_if(
            outputs, [this](const QString &name) { return m_bits.contains(name); });
        const auto isTakenOver = [this](const TaskBlock &other) { return takesOver(other); };
        return output != outputs.end() && std::ranges::any_of(m_all, isTakenOver)
                   ? u"Activar "_s + *output
                   : QString();
    }

private:
    /// While the timer rests, the other block gives the output a value. Who only switches it off
    /// may have paused it, and a pulse goes on then; but a delay is there to be waited for.
    bool takesOver(const TaskBlock &other) const {
        const auto &[row, operation, operands] = other.block;
        const auto isWritten = [&](const QString &bit) {
            return m_survey.writes(other.block, bit);
        };
        if (std::ranges::none_of(m_bits, isWritten)
            || (operation == u"RS" && !isDelay(m_timer.block.operation))
            || (operation == u"ST" && !hasEnabler(m_survey.programa, row)))
            return false;
        const Parting parting = partingOf(m_survey.programa, m_timer, other);
        const bool isLatch = operation == u"ST" || operation == u"RS";
        return parting == Parting::Opposite || (parting == Parting::Other && !isLatch)
               || (!other.branches.contains(m_timer.branches.last())
                   && m_rest.followsMode(other.block));
    }

    /// Another block sets the count back, or counts in it meanwhile.
    bool isCountKnown() const {
        const auto countOf = [this](const ProgramSurvey::Block &block) {
            return block.operands.value(memoryOperand(m_survey.programa, block.row));
        };
        const QString count = countOf(m_timer.block);
        return m_survey.hasBlock([&](const ProgramSurvey::Block &other) {
            return other.row != m_timer.block.row
                   && (m_survey.writes(other, count) || countOf(other) == count);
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
    const TimerRest m_rest;
    const QSet<QString> m_bits;
};

} // namespace

QList<BuildRemark> findResumedTimer(const ProgramSurvey &survey) {
    QList<BuildRemark> remarks;
    const QList<TaskBlock> all = taskBlocks(survey);
    const BriefBits edges = briefBits(survey);
    const QSet<QString> lasting = lastingBits(survey);
    const QList<BuildRemark> spent = findSpentDelay(survey);
    for (const TaskBlock &timer : all) {
        const QString &operation = timer.block.operation;
        const bool isTold = std::ranges::any_of(
            spent, [&timer](const BuildRemark &told) { return told.row == timer.block.row; });
        if (isTold || changesOnce(timer.conditions, lasting)
            || (!isDelay(operation) && operation != u"FD" && operation != u"NR"))
            continue;
        if (const QString surprise = Resumption(survey, all, edges, timer).surprise();
            !surprise.isEmpty())
            remarks += BuildRemark{
                u"Mientras no Trabaja, Este Temporizador Conserva su Cuenta: Cuando su Bloque de "
                "EJECUCION Vuelve a Trabajar, Puede %1 Enseguida. Ponga %2 en 0 Mientras "
                "Tanto"_s.arg(surprise, timer.block.operands.value(
                                            memoryOperand(survey.programa, timer.block.row))),
                timer.block.row};
    }
    return remarks;
}
