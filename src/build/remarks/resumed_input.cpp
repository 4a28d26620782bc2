#include "build/remarks/resumed_input.h"

#include "model/program/pin_options.h"
#include "model/program/wires.h"

#include <algorithm>
#include <ranges>

namespace {

/// Goes back from the input of a delay to the bits that it follows in the first turn.
class InputTrace {
public:
    InputTrace(const TimerRest &rest) : m_rest(rest), m_tasks(rest.tasks) {}

    /// What a block finds there, if it needs that to be on, or off.
    ResumedInput operand(const TaskBlock &reader, int operand, bool isOn) {
        const auto &[bit, isPlain] = reader.states[operand];
        return trace({bit, isOn == isPlain}, reader);
    }

private:
    /// From a bit that a block needs to the one that gives it its value, and on to its inputs.
    ResumedInput trace(const BitState &needed, const TaskBlock &reader) {
        const std::pair place(needed.bit, reader.block.row);
        if (m_rest.timer.known.contains(needed))
            return {.needsMode = !m_tasks.lasting.contains(needed.bit)};
        if (m_traced.contains(place))
            return {};
        m_traced += place;
        const TaskBlock *maker = makerOf(needed.bit, reader);
        ResumedInput found =
            maker ? follow(needed, *maker)
                  : ResumedInput{isTakenBack(needed) ? ResumedInput::Off : ResumedInput::Unsure,
                                 !needed.isOn};
        if (!isWire(needed.bit))
            found.bits += needed.bit;
        return found;
    }

    ResumedInput follow(const BitState &needed, const TaskBlock &maker) {
        if (isLatch(maker.block))
            return followLatch(needed, maker);
        if (isDelay(maker.block.operation))
            return followDelay(needed, maker);
        const int output = outputOfJoint(maker.block);
        if (output == 0)
            return {ResumedInput::Unsure, !needed.isOn};
        ResumedInput found{.isCaused = isTakenBack(needed)};
        for (int input = 0; input < output; ++input) {
            const ResumedInput one =
                operand(maker, input, needed.isOn == maker.states[output].isOn);
            found.level = std::max(found.level, one.level);
            found.isCaused |= one.isCaused;
            found.needsMode |= one.needsMode;
            found.bits += one.bits;
        }
        return found;
    }

    /// A measure gives its order anew by itself, unlike a button.
    ResumedInput followLatch(const BitState &needed, const TaskBlock &latch) {
        const BitState &order = latch.states.first();
        const bool isMeant = latch.block.operation == (needed.isOn ? u"ST" : u"RS");
        if (isMeant && m_rest.timer.known.contains(order))
            return {};
        const TaskBlock *cause = makerOf(order.bit, latch);
        ResumedInput found;
        if (!isMeant || !cause || !isComparison(cause->block.operation))
            found = trace(needed, latch);
        found.level = std::max(found.level, ResumedInput::Unsure);
        if (!isWire(order.bit) && !m_rest.includes(latch))
            found.bits += order.bit;
        return found;
    }

    /// It begins anew, too, if its count is set back, or if it saw its input off during the rest.
    ResumedInput followDelay(const BitState &needed, const TaskBlock &delay) {
        const bool isOn = needed.isOn == delay.states[timerOutput].isOn;
        ResumedInput found = operand(delay, 0, isOn);
        const bool isOnlyMode = m_rest.timer.branches.size() == 1; // no master switch
        const bool sawRest = found.needsMode && isOnlyMode && !m_rest.includes(delay);
        found.level =
            std::max(found.level, sawRest || m_rest.changesCount(delay) ? ResumedInput::Off
                                                                        : ResumedInput::Unsure);
        return found;
    }

    /// A state or somebody else switches the bit while the timer rests, and not only if a button
    /// orders it.
    bool isTakenBack(const BitState &needed) {
        const std::pair asked(needed.bit, needed.isOn);
        if (const auto known = m_takenBack.constFind(asked); known != m_takenBack.cend())
            return *known;
        return m_takenBack[asked] = m_rest.changes(needed.bit, [&](const TaskBlock &other) {
            return other.block.operation != (needed.isOn ? u"ST" : u"RS")
                   && m_rest.goesOnWithout(other);
        });
    }

    /// What gives the bit its value above that block, whenever the timer works.
    const TaskBlock *makerOf(const QString &bit, const TaskBlock &reader) const {
        if (isWire(bit))
            return &reader == &m_tasks.blocks.first() ? nullptr : &reader - 1;
        for (const TaskBlock *other : m_tasks.writers.value(bit) | std::views::reverse)
            if (other->block.row < reader.block.row && !m_rest.isApart(*other))
                return other;
        return nullptr;
    }

    const TimerRest &m_rest;
    const Tasks &m_tasks;
    QSet<std::pair<QString, int>> m_traced;            ///< bits, as they are in a row
    QHash<std::pair<QString, bool>, bool> m_takenBack; ///< by bits, and whether they are needed on
};

} // namespace

ResumedInput inputAfter(const TimerRest &rest) {
    return InputTrace(rest).operand(rest.timer, 0, true);
}
