#include "build/codegen/operand_use.h"
#include "build/remarks/brief_bits.h"
#include "build/remarks/finders.h"
#include "build/remarks/task_blocks.h"
#include "build/resources/state_exits.h"
#include "model/program/pin_options.h"
#include "model/program/rows.h"
#include "names/pins.h"

#include <QSet>

#include <algorithm>
#include <ranges>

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

/// The blocks of the tasks that give a bit or a variable its value, in their order.
using Writers = QHash<QString, QList<const TaskBlock *>>;
Writers writersIn(const ProgramSurvey &survey, const QList<TaskBlock> &all) {
    Writers writers;
    for (const TaskBlock &block : all)
        for (const QString &operand : block.block.operands)
            if (survey.writes(block.block, operand) && !writers[operand].endsWith(&block))
                writers[operand] += &block;
    return writers;
}

/// A timer keeps its count while it rests with its conditional block. When that works again, a
/// delay that finds its input off begins anew. One whose input is always on then has waited its
/// only time. Any other may be over at once: that surprises if it ends its block again, or if
/// somebody else had the output meanwhile.
class RestingTimer {
public:
    RestingTimer(const ProgramSurvey &survey, const QList<TaskBlock> &all, const Writers &writers,
                 const BriefBits &edges, const QSet<QString> &lasting, const TaskBlock &timer)
        : m_survey(survey),
          m_all(all),
          m_writers(writers),
          m_edges(edges),
          m_lasting(lasting),
          m_timer(timer),
          m_isDelay(isDelay(timer.block.operation)),
          m_modes(modesOf(timer)) {
        if (m_isDelay)
            traceInput(timer, 0, false);
    }

    QString remark() const {
        if (isCountKnown(m_timer))
            return {};
        if (m_isDelay && m_isInputSure)
            return u"Este RETARDO Solo Espera la Primera Vez: Mientras su Bloque de EJECUCION no "
                   "Trabaja, no Ve Apagarse su Entrada. Ponga %1 en 0 Mientras Tanto"_s.arg(
                       countOf(m_survey, m_timer.block));
        const QString act = surprise();
        return act.isEmpty()
                   ? QString()
                   : u"Mientras no Trabaja, Este Temporizador Conserva su Cuenta: Cuando su Bloque "
                     "de EJECUCION Vuelve a Trabajar, Puede %1 Enseguida. Ponga %2 en 0 Siempre "
                     "que no Trabaje"_s.arg(act, countOf(m_survey, m_timer.block));
    }

private:
    /// What it does as soon as its block works again, "Activar BOMBA". Empty: nothing, or somebody
    /// means it to.
    QString surprise() const {
        if (m_isDelay && (m_isInputGone || changesWithInput()))
            return {};
        if (endsItsBlock())
            return m_isDelay && m_isInputCaused ? u"Terminar"_s : QString();
        const QSet<QString> bits = effectsOf(m_survey, m_all, m_timer.block, Effects::SwitchedOn);
        const auto isTakenOver = [&](const TaskBlock &other) { return takesOver(other, bits); };
        for (const QString &output : Listasalidas(m_survey.sistema))
            if (bits.contains(output))
                return std::ranges::any_of(m_all, isTakenOver) ? u"Activar "_s + output : QString();
        return {};
    }

    /// Goes back from an operand to the bits that it follows in the first turn after the rest.
    void traceInput(const TaskBlock &reader, int operand, bool isInverted) {
        const QString &bit = reader.block.operands[operand];
        isInverted ^= isNegated(m_survey.programa, reader.block.row, operand);
        traceBit(bit, isInverted, reader);
    }

    void traceBit(const QString &bit, bool isInverted, const TaskBlock &reader) {
        const bool isOn = isKnown(bit, isInverted);
        m_isModeAsked |= isOn && !m_lasting.contains(bit);
        if (isOn || m_traced.contains({bit, reader.block.row}))
            return;
        m_traced += {bit, reader.block.row};
        if (!isWire(bit))
            m_inputs += bit;
        const TaskBlock *maker = makerOf(bit, reader);
        const QString operation = maker ? maker->block.operation : QString();
        if (operation == u"ST" || operation == u"RS") {
            const bool isKept = operation == (isInverted ? u"RS" : u"ST");
            if (isKept && isEnablerKnown(*maker))
                return;
            m_isInputSure = false;
            if (!isKept || !isOrderedByMeasure(*maker))
                traceBit(bit, isInverted, *maker);
        } else if (isDelay(operation)) {
            isInverted ^= isNegated(m_survey.programa, maker->block.row, timerOutput);
            m_isModeAsked = false;
            traceInput(*maker, 0, isInverted);
            const bool seesRest = // a master switch may also make it rest
                m_isModeAsked && !isWithin(*maker) && m_timer.branches.size() == 1;
            m_isInputGone |= (seesRest || isCountKnown(*maker)) && !isInverted;
            m_isInputSure = false;
        } else if (const int output = maker ? outputOfJoint(maker->block) : 0) {
            m_isInputCaused |= isTakenBack(bit, isInverted);
            isInverted ^= isNegated(m_survey.programa, maker->block.row, output);
            for (int operand = 0; operand < output; ++operand)
                traceInput(*maker, operand, isInverted);
        } else {
            const bool isBrief =
                maker ? makesEdge(m_survey.programa, maker->block, m_edges) : m_edges.contains(bit);
            m_isInputSure = false;
            m_isInputCaused |= isInverted;
            m_isInputGone |= (isBrief && !isInverted) || (!maker && isTakenBack(bit, isInverted));
        }
    }

    bool isEnablerKnown(const TaskBlock &block) const {
        return isKnown(block.block.operands.first(),
                       isNegated(m_survey.programa, block.block.row, 0));
    }
    bool isKnown(const QString &bit, bool isInverted) const {
        return m_timer.known.contains((isInverted ? u'C' : u'B') + bit);
    }

    /// Unlike a button, that gives its order anew by itself.
    bool isOrderedByMeasure(const TaskBlock &latch) const {
        const TaskBlock *cause = makerOf(latch.block.operands.first(), latch);
        return cause && isComparison(cause->block.operation);
    }

    /// What gives the bit its value above that block, whenever the timer works.
    const TaskBlock *makerOf(const QString &bit, const TaskBlock &reader) const {
        if (isWire(bit))
            return &reader == &m_all.first() ? nullptr : &reader - 1;
        for (const TaskBlock *other : m_writers.value(bit) | std::views::reverse)
            if (other->block.row < reader.block.row && !isBeside(*other))
                return other;
        return nullptr;
    }

    /// It has a conditional block of its own, so it may also rest while the timer works.
    bool isBeside(const TaskBlock &other) const {
        const qsizetype around =
            other.branches.size() - hasEnabler(m_survey.programa, other.block.row);
        return std::ranges::any_of(other.branches.first(around), [this](int branch) {
            return !m_timer.branches.contains(branch);
        });
    }
    bool isWithin(const TaskBlock &other) const {
        return other.branches.contains(m_timer.branches.last());
    }

    /// What the timer's block works by, and what changes that.
    QSet<QString> modesOf(const TaskBlock &timer) const {
        QSet<QString> modes;
        for (const QString &mode : timer.conditions) {
            if (isWire(mode))
                continue;
            modes += mode;
            for (const TaskBlock *changer : m_writers.value(mode))
                modes += changer->block.operands.first();
        }
        modes.removeIf([](const QString &name) { return isWire(name) || name == u"[VERDADERO]"; });
        return modes;
    }

    /// A mode decides over it, or a bit that tells whether one of several is on.
    bool followsMode(const TaskBlock &other) const {
        const auto isMode = [this](const QString &operand) { return m_modes.contains(operand); };
        const QStringList deciding = isWithin(other) ? other.line : other.line + other.conditions;
        return std::ranges::any_of(deciding, [&](const QString &operand) {
            return isMode(operand)
                   || std::ranges::any_of(m_writers.value(operand), [&](const TaskBlock *maker) {
                          return QStringView(u"AN OR").contains(maker->block.operation)
                                 && std::ranges::any_of(maker->line, isMode);
                      });
        });
    }

    /// Such a block works while the timer rests, whichever of the conditions around it is the
    /// reason: a master switch is another one than a mode.
    template<typename Predicate>
    bool isDoneMeanwhile(const Predicate &isMeant) const {
        const TaskBlock *outer = nullptr;
        const auto worksWithout = [&](const TaskBlock &condition) {
            return std::ranges::any_of(m_all, [&](const TaskBlock &other) {
                return isMeant(other) && (!outer || !areOpposite(*outer, other))
                       && (isWithin(other) || !other.branches.contains(condition.block.row));
            });
        };
        for (const TaskBlock &condition : m_all)
            if (m_timer.branches.contains(condition.block.row)) {
                if (!changesOnce(condition.conditions, m_lasting) && !worksWithout(condition))
                    return false;
                outer = &condition;
            }
        return true;
    }
    template<typename Predicate>
    bool isDoneInState(const Predicate &isMeant) const {
        return std::ranges::any_of(m_survey.sheets, [&](const ProgramSurvey::Sheet &sheet) {
            return sheet.sequence >= 0 && std::ranges::any_of(sheet.blocks, isMeant);
        });
    }

    /// A state or somebody else switches the bit while the timer rests, and not only if a button
    /// orders it.
    bool isTakenBack(const QString &bit, bool isInverted) const {
        const QStringView kept = isInverted ? u"RS" : u"ST";
        const auto writes = [&](const ProgramSurvey::Block &other) {
            return m_survey.writes(other, bit);
        };
        return isDoneInState(writes) || isDoneMeanwhile([&](const TaskBlock &other) {
                   const bool waitsForOrder =
                       isLatch(other.block) && hasEnabler(m_survey.programa, other.block.row);
                   return writes(other.block) && other.block.operation != kept
                          && (followsMode(other)
                              || (!waitsForOrder && !isWithin(other) && isBeside(other)));
               });
    }

    /// While the timer rests, the other block gives the output a value. Who only switches it off
    /// may have paused it, and a pulse goes on then; but a delay is there to be waited for.
    bool takesOver(const TaskBlock &other, const QSet<QString> &bits) const {
        const QString &operation = other.block.operation;
        if (std::ranges::none_of(
                bits, [&](const QString &bit) { return m_survey.writes(other.block, bit); })
            || (operation == u"RS" && (!m_isDelay || isInnerLevel()))
            || (operation == u"ST" && !hasEnabler(m_survey.programa, other.block.row))
            || obeysInput(other))
            return false;
        return areOpposite(m_timer, other)
               || (!isWithin(other)
                   && (followsMode(other) || (isBeside(other) && !isLatch(other.block))));
    }

    /// By what gives the timer its order, or by the same button: the output is on already.
    bool obeysInput(const TaskBlock &other) const {
        const QString &order = other.block.operands.first();
        return std::ranges::any_of(m_inputs, [&](const QString &input) {
            return (input == order && !isNegated(m_survey.programa, other.block.row, 0))
                   || std::ranges::any_of(m_writers.value(input), [&](const TaskBlock *latch) {
                          return latch->block.operation == other.block.operation
                                 && latch->block.operands.first() == order && !isWithin(*latch)
                                 && !isBeside(*latch);
                      });
        });
    }

    /// A low level starts a pump, and a very low one another, some time later: that one is off
    /// before the block rests.
    bool isInnerLevel() const {
        const auto isEdge = [this](const QString &bit) { return m_edges.contains(bit); };
        const auto isOrder = [this](const QString &bit) {
            return std::ranges::any_of(m_writers.value(bit), [](const TaskBlock *writer) {
                return isLatch(writer->block);
            });
        };
        const auto startsWithBlock = [this](const QString &output) {
            return isKnown(output, false)
                   || std::ranges::any_of(m_all, [&](const TaskBlock &other) {
                          return m_survey.writes(other.block, output) && isEnablerKnown(other)
                                 && other.block.operation != u"RS"
                                 && (isWithin(other)
                                     || m_modes.contains(other.block.operands.first()));
                      });
        };
        return !m_isInputCaused && std::ranges::none_of(m_modes, isEdge)
               && std::ranges::none_of(m_inputs, isOrder)
               && std::ranges::any_of(Listasalidas(m_survey.sistema), startsWithBlock);
    }

    /// What it works by only changes by its input, as pumps take turns with each call.
    bool changesWithInput() const {
        const auto isInput = [this](const QString &name) {
            return m_inputs.contains(name) || m_inputs.contains(m_edges.value(name).input);
        };
        return std::ranges::any_of(m_timer.conditions, [&](const QString &mode) {
            const QList<const TaskBlock *> changers = m_writers.value(mode);
            return !changers.isEmpty()
                   && std::ranges::all_of(changers, [&](const TaskBlock *changer) {
                          return std::ranges::any_of(changer->conditions, isInput);
                      });
        });
    }

    /// Another block sets the count back, or counts in it meanwhile.
    bool isCountKnown(const TaskBlock &timer) const {
        const QString count = countOf(m_survey, timer.block);
        const auto sets = [&](const ProgramSurvey::Block &other) {
            return other.row != timer.block.row
                   && (m_survey.writes(other, count) || countOf(m_survey, other) == count);
        };
        return isDoneInState(sets)
               || isDoneMeanwhile([&](const TaskBlock &other) { return sets(other.block); });
    }

    /// The block rests because the timer is over.
    bool endsItsBlock() const {
        const QSet<QString> effects = effectsOf(m_survey, m_all, m_timer.block, Effects::Any);
        return std::ranges::any_of(
            m_timer.conditions, [&](const QString &operand) { return effects.contains(operand); });
    }

    static bool isLatch(const ProgramSurvey::Block &block) {
        return block.operation == u"ST" || block.operation == u"RS";
    }

    const ProgramSurvey &m_survey;
    const QList<TaskBlock> &m_all;
    const Writers &m_writers;
    const BriefBits &m_edges;
    const QSet<QString> &m_lasting;
    const TaskBlock &m_timer;
    const bool m_isDelay;
    const QSet<QString> m_modes;
    QSet<std::pair<QString, int>> m_traced; ///< bits, as they are in a row
    QSet<QString> m_inputs;                 ///< those that it comes from
    bool m_isInputSure = true;              ///< it is on whenever the timer works
    bool m_isModeAsked = false;             ///< what it comes from is off while the timer rests
    bool m_isInputGone = false;             ///< the timer sees it off first
    bool m_isInputCaused = false; ///< by the rest: a pump that rests has no flow, or gets its order
                                  ///< anew. An overload comes from outside
};

} // namespace

QList<BuildRemark> findResumedTimer(const ProgramSurvey &survey) {
    QList<BuildRemark> remarks;
    const QList<TaskBlock> all = taskBlocks(survey);
    const Writers writers = writersIn(survey, all);
    const BriefBits edges = briefBits(survey);
    const QSet<QString> lasting = lastingBits(survey);
    for (const TaskBlock &timer : all) {
        const QString &operation = timer.block.operation;
        const bool isBrief = std::ranges::any_of( // it never gets to an end
            timer.conditions, [&edges](const QString &name) { return edges.contains(name); });
        if (isBrief || changesOnce(timer.conditions, lasting)
            || (!isDelay(operation) && operation != u"FD" && operation != u"NR")
            || stateEndedBy(survey.sistema, survey.programa, timer.block.row, timerOutput))
            continue;
        if (const QString remark =
                RestingTimer(survey, all, writers, edges, lasting, timer).remark();
            !remark.isEmpty())
            remarks += BuildRemark{remark, timer.block.row};
    }
    return remarks;
}
