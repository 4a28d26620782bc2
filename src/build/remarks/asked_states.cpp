#include "build/remarks/asked_states.h"

#include "build/codegen/operand_use.h"
#include "build/remarks/task_blocks.h"
#include "build/resources/state_machines.h"
#include "model/program/pin_options.h"
#include "model/program/state_owner.h"
#include "model/program/structure_check.h"
#include "model/program/wires.h"

#include <algorithm>

namespace {

StateQuestions opposite(StateQuestions asked) {
    for (StateQuestion &question : asked)
        if (!question.state.isEmpty())
            question.isOn = !question.isOn;
    return asked;
}

void add(StateQuestions &asked, const StateQuestions &more) {
    for (const StateQuestion &question : more)
        if (!asked.contains(question))
            asked += question;
}

QString keyOf(const QString &operand) {
    return isWire(operand) ? QString() : operand;
}

} // namespace

bool mayWorkIn(int sequence, const QString &state, const StateQuestions &asked) {
    const auto asksForOne = [sequence](const StateQuestion &question) {
        return question.sequence == sequence && question.isOn;
    };
    return std::ranges::any_of(asked, asksForOne)
               ? asked.contains(StateQuestion{sequence, state, true})
               : !asked.contains(StateQuestion{sequence, state, false});
}

StateQuestions AskedStates::goOn(const ProgramSurvey::Block &block) {
    const Structure structure = structureOf(m_survey.programa, block.row);
    if (structure == Structure::End && !m_around.isEmpty())
        m_around.removeLast();
    if (structure == Structure::Alternative && !m_around.isEmpty())
        m_around.last() = opposite(m_around.last());
    StateQuestions asked = askedIn(block);
    for (const StateQuestions &around : std::as_const(m_around))
        add(asked, around);
    keep(block, asked);
    if (structure == Structure::Condition || structure == Structure::Selector)
        m_around += asked;
    return asked;
}

StateQuestions AskedStates::askedIn(const ProgramSurvey::Block &block) const {
    const Programa61 &programa = m_survey.programa;
    const QString presentState = u'[' + m_survey.sistema[cell::stateRegisterPrefix] + u'_';
    constexpr QChar label = u'A'; // of a conditional block
    StateQuestions asked;
    bool hasOther = false;
    for (int operand = 0; operand < block.operands.size(); ++operand) {
        const QString &name = block.operands[operand];
        const OperandUse use = OperandUse::of(programa, block.row, operand);
        if (name.startsWith(presentState) && !use.writes) {
            const Sistema61 &sistema = m_survey.sistema;
            const bool isCompared = block.operation == u"EQ" && operand == 0;
            return {{countingSequence(sistema, sequenceNamedBy(sistema, name).value_or(0)),
                     isCompared ? block.operands[1] : QString(), true}};
        }
        if (use.kind.isNull() || use.kind == label || use.writes)
            continue;
        const StateQuestions byBit = m_byBit.value(keyOf(name));
        hasOther |= byBit.isEmpty();
        add(asked, isNegated(programa, block.row, operand) ? opposite(byBit) : byBit);
    }
    return hasOther && block.operation == u"OR" ? StateQuestions() : asked;
}

void AskedStates::keep(const ProgramSurvey::Block &block, const StateQuestions &asked) {
    const bool tellsStates =
        block.operation == u"EQ" || isDelay(block.operation) || outputOfJoint(block) > 0;
    StateQuestions result = asked;
    for (int operand = 0; operand < block.operands.size(); ++operand) {
        if (!OperandUse::of(m_survey.programa, block.row, operand).writes)
            continue;
        StateQuestions &kept = m_byBit[keyOf(block.operands[operand])];
        if (tellsStates)
            kept = isNegated(m_survey.programa, block.row, operand) ? opposite(asked) : asked;
        else // a latch keeps what other blocks have given it
            for (const StateQuestion &question : asked)
                add(kept, {{question.sequence, QString(), true}});
        result = kept;
    }
    m_byBit[QString()] = result;
}
