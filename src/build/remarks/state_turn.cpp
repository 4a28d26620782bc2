#include "build/remarks/state_turn.h"

#include "build/codegen/operand_use.h"
#include "build/remarks/sequence_course.h"
#include "build/remarks/task_blocks.h"
#include "build/resources/state_machines.h"
#include "model/program/pin_options.h"
#include "model/program/structure_check.h"
#include "model/program/wires.h"
#include "tasks/sequences.h"

#include <algorithm>

namespace {

/// What a bit is in a turn: that may hang on the end of the timer. An "and" is the least of its
/// inputs.
enum class Value { Off, UntilEnd, SinceEnd, Open, On };

Value opposite(Value value) {
    constexpr Value opposites[] = {Value::On, Value::SinceEnd, Value::UntilEnd, Value::Open,
                                   Value::Off};
    return opposites[int(value)];
}
Value eitherOf(Value one, Value other) {
    return opposite(std::min(opposite(one), opposite(other)));
}

/// By a block that may not work, and then leaves it as it was.
Value changed(Value before, Value given, Value works) {
    if (works == Value::On)
        return given;
    return given == Value::Off ? std::min(before, opposite(works))
                               : eitherOf(before, std::min(works, given));
}

/// Goes through the blocks in the order of their work.
class StateTurn {
public:
    StateTurn(const ProgramSurvey &survey, const ProgramSurvey::Sheet &state, const QString &output,
              TimerTurn turn)
        : m_survey(survey), m_state(state), m_output(output), m_turn(turn) {
        m_values[u"[VERDADERO]"_s] = Value::On;
        m_values[stateFlagsOf(survey.sistema, state.sequence).value(0)] =
            turn == TimerTurn::First ? Value::On : Value::Off;
        m_values[output] = Value::SinceEnd;
        for (const auto &block : state.blocks)
            if (survey.writes(block, output) && isNegated(survey.programa, block.row, timerOutput))
                m_values[output] = Value::UntilEnd;
    }
    /// Without a timer.
    StateTurn(const ProgramSurvey &survey, const ProgramSurvey::Sheet &state,
              const QList<BitState> &given)
        : m_survey(survey), m_state(state) {
        m_values[u"[VERDADERO]"_s] = Value::On;
        for (const auto &[bit, isOn] : given)
            m_values[bit] = isOn ? Value::On : Value::Off;
    }

    QSet<QString> nextStates() {
        go(m_state);
        return m_next;
    }

    bool leavesAbove(int row) {
        for (const auto &block : m_state.blocks)
            if (block.row < row)
                work(block);
        return m_hasLeft;
    }

private:
    void go(const ProgramSurvey::Sheet &sheet) {
        for (const auto &block : sheet.blocks)
            work(block);
    }

    void work(const ProgramSurvey::Block &block) {
        const Structure structure = structureOf(m_survey.programa, block.row);
        if (structure == Structure::End && !m_branches.isEmpty())
            m_branches.removeLast();
        if (structure == Structure::Alternative && !m_branches.isEmpty())
            m_branches.last() = opposite(m_branches.last());

        Value works = mayBeDisabled(m_survey.programa, block.row) ? valueOf(block, 0) : Value::On;
        for (const Value branch : std::as_const(m_branches))
            works = std::min(works, branch);
        if (works == Value::SinceEnd && changesSequence(m_survey, block, m_state.sequence))
            m_next += targetStateIn(m_survey.programa, block.row);
        m_hasLeft |= works == Value::On && leavesState(m_survey, block, m_state);
        callFrom(block, works);

        giveResult(block, works);
        if (structure == Structure::Condition || structure == Structure::Selector)
            m_branches += m_wire;
    }

    /// A routine, not the state of another sequence.
    void callFrom(const ProgramSurvey::Block &block, Value works) {
        for (const SegmentCall &call : m_survey.calls) {
            if (call.row != block.row || m_calls.contains({call.to, works}))
                continue;
            for (const auto &sheet : m_survey.sheets)
                if (call.to == sheet.segment && sheet.sequence < 0) {
                    m_calls += {call.to, works};
                    m_branches += works;
                    go(sheet);
                    m_branches.removeLast();
                }
        }
    }

    Value valueOf(const ProgramSurvey::Block &reader, int operand) const {
        const QString &bit = reader.operands[operand];
        // A button is hardly ever pressed in just that turn.
        const bool isEdge = m_turn == TimerTurn::First && m_survey.real(bit).contains(u",FL"_s);
        const Value value = isWire(bit) ? m_wire
                            : isEdge    ? Value::Off
                                        : m_values.value(bit, Value::Open);
        return isNegated(m_survey.programa, reader.row, operand) ? opposite(value) : value;
    }

    /// Before its output may negate it. A block without one hands on what it was enabled by.
    Value resultOf(const ProgramSurvey::Block &block) const {
        const QString &operation = block.operation;
        if (beginsWithState(m_survey, m_state, block) && m_turn == TimerTurn::First)
            return Value::Off;
        if (!m_output.isEmpty() && m_survey.writes(block, m_output))
            return Value::SinceEnd;
        if (isLatch(block))
            return operation == u"ST" ? Value::On : Value::Off;
        if (operation == u"TG")
            return std::min(valueOf(block, 0), Value::Open);
        if (operation == u"AN" || operation == u"LA")
            return std::min(valueOf(block, 0), valueOf(block, 1));
        if (operation == u"OR" || operation == u"LO")
            return eitherOf(valueOf(block, 0), valueOf(block, 1));
        const bool asksBit = OperandUse::of(m_survey.programa, block.row, 0).kind == u'B';
        return operation == u"MB" || (operation == u"JP" && asksBit)
                       || mayBeDisabled(m_survey.programa, block.row)
                   ? valueOf(block, 0)
                   : Value::Open;
    }

    void giveResult(const ProgramSurvey::Block &block, Value works) {
        const Value result = resultOf(block);
        m_wire = result;
        for (int operand = 0; operand < block.operands.size(); ++operand) {
            const OperandUse use = OperandUse::of(m_survey.programa, block.row, operand);
            if (!use.writes || use.kind != u'B')
                continue;
            const QString &bit = block.operands[operand];
            m_wire = isNegated(m_survey.programa, block.row, operand) ? opposite(result) : result;
            m_values[bit] = beginsWithState(m_survey, m_state, block)
                                ? m_wire
                                : changed(m_values.value(bit, Value::Open), m_wire, works);
        }
    }

    const ProgramSurvey &m_survey;
    const ProgramSurvey::Sheet &m_state;
    const QString m_output;
    const TimerTurn m_turn = TimerTurn::Last;
    QHash<QString, Value> m_values; ///< of bits; others are open
    Value m_wire = Value::Open;
    QList<Value> m_branches;              ///< whether the conditional blocks around work
    QList<std::pair<int, Value>> m_calls; ///< of segments, which need no second look
    QSet<QString> m_next;
    bool m_hasLeft = false; ///< whatever else is open
};

} // namespace

bool beginsWithState(const ProgramSurvey &survey, const ProgramSurvey::Sheet &state,
                     const ProgramSurvey::Block &timer) {
    return hasClock(survey.programa, timer.row)
           && timer.operands.first() == stateFlagsOf(survey.sistema, state.sequence).value(0);
}

QSet<QString> statesBehindTimer(const ProgramSurvey &survey, const ProgramSurvey::Sheet &state,
                                const QString &output, TimerTurn turn) {
    return StateTurn(survey, state, output, turn).nextStates();
}

bool endsAbove(const ProgramSurvey &survey, const ProgramSurvey::Sheet &state, int row,
               const QList<BitState> &given) {
    return StateTurn(survey, state, given).leavesAbove(row);
}
