#include "build/remarks/finders.h"
#include "build/remarks/task_blocks.h"
#include "model/program/pin_options.h"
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
        const bool mayResume = pin != pins.end() && !isCountKnown()
                               && !(isDelay(m_timer.block.operation)
                                    && isRenewed(m_timer.block.operands.first(), m_timer.block.row))
                               && !endsItsBlock()
                               && std::ranges::any_of(m_all, [this](const TaskBlock &other) {
                                      return takesOver(other);
                                  });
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

    /// What the timer looks at falls while that rests, or another remark tells of it. A bit that is
    /// made of others in each turn falls when one of them does.
    bool isRenewed(const QString &bit, int row) const {
        if (const TaskBlock *maker = makerOf(bit, row)) {
            const auto &[makerRow, operation, operands] = maker->block;
            if (!QStringView(u"AN MB OR").contains(operation))
                return false;
            int inputs = 0, renewed = 0;
            for (int operand = 0; operand < operands.size(); ++operand) {
                if (operands[operand].isEmpty() || m_survey.writes(maker->block, operands[operand]))
                    continue;
                ++inputs;
                renewed += !isNegated(m_survey.programa, makerRow, operand)
                           && isRenewed(operands[operand], makerRow);
            }
            return operation == u"OR" ? renewed == inputs : renewed > 0;
        }
        return (row == m_timer.block.row && isToldOtherwise(bit))
               || std::ranges::any_of(
                   m_all, [&](const TaskBlock &other) { return takesBack(other, bit); });
    }

    /// An input that is always on, or that decides over the timer's block, too.
    bool isToldOtherwise(const QString &input) const {
        return input == u"[VERDADERO]" || std::ranges::any_of(m_timer.branches, [&](int branch) {
                   return structureOf(m_survey.programa, branch) != Structure::Alternative
                          && operandsDeciding(m_survey.programa, branch).contains(input);
               });
    }

    /// The other block changes the bit while the timer rests, and not only if somebody orders it.
    bool takesBack(const TaskBlock &other, const QString &bit) const {
        const auto &[row, operation, operands] = other.block;
        const bool waitsForOrder =
            (operation == u"ST" || operation == u"RS") && hasEnabler(m_survey.programa, row);
        return m_survey.writes(other.block, bit)
               && ((!waitsForOrder && partingOf(m_survey.programa, m_timer, other) != Parting::None)
                   || (operation == u"RS" && followsMode(other.block)));
    }

    /// The last block above that row which gives the bit its value whenever the timer works. Null:
    /// it keeps what others have left there.
    const TaskBlock *makerOf(const QString &bit, int row) const {
        const TaskBlock *maker = nullptr;
        for (const TaskBlock &other : m_all) {
            const auto &[otherRow, operation, operands] = other.block;
            const bool makes = isWire(bit)
                                   ? otherRow == row - 1
                                   : otherRow < row && operation != u"ST" && operation != u"RS"
                                         && m_survey.writes(other.block, bit);
            if (makes && other.branches.size() <= m_timer.branches.size()
                && std::equal(other.branches.begin(), other.branches.end(),
                              m_timer.branches.begin()))
                maker = &other;
        }
        return maker;
    }

    /// Its line looks at what the timer works by, as for a change of the mode, or at what changes
    /// that.
    bool followsMode(const ProgramSurvey::Block &other) const {
        const QStringList deciding = operandsDeciding(m_survey.programa, other.row);
        const auto isDeciding = [&deciding](const QString &operand) {
            return !isWire(operand) && deciding.contains(operand);
        };
        const auto isMode = [this](const QString &operand) {
            return !isWire(operand) && m_timer.conditions.contains(operand);
        };
        return std::ranges::any_of(deciding, isMode)
               || std::ranges::any_of(m_all, [&](const TaskBlock &changer) {
                      const QStringList &operands = changer.block.operands;
                      return isDeciding(operands.first())
                             && std::ranges::any_of(operands, [&](const QString &operand) {
                                    return isMode(operand)
                                           && m_survey.writes(changer.block, operand);
                                });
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
