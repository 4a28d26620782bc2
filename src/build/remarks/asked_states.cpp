#include "build/remarks/asked_states.h"

#include "build/codegen/operand_use.h"
#include "model/program/pin_options.h"
#include "model/program/structure_check.h"
#include "model/program/wires.h"

#include <algorithm>

namespace {

const BitState unknown{QString(), true};

StateQuestions opposite(StateQuestions asked) {
    for (BitState &state : asked)
        if (state != unknown)
            state = state.opposite();
    return asked;
}

void add(StateQuestions &asked, const StateQuestions &more) {
    for (const BitState &state : more)
        if (!asked.contains(state))
            asked += state;
}

QString keyOf(const QString &operand) {
    return isWire(operand) ? QString() : operand;
}

} // namespace

bool mayWorkIn(const QString &state, const StateQuestions &asked) {
    return std::ranges::any_of(asked, &BitState::isOn) ? asked.contains(BitState{state, true})
                                                       : !asked.contains(BitState{state, false});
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
    for (int operand = 0; operand < block.operands.size(); ++operand) {
        const QString &name = block.operands[operand];
        const OperandUse use = OperandUse::of(programa, block.row, operand);
        if (name.startsWith(presentState))
            return {block.operation == u"EQ" && operand == 0 ? BitState{block.operands[1], true}
                                                             : unknown};
        if (use.kind.isNull() || use.kind == label || use.writes)
            continue;
        const StateQuestions byBit = m_byBit.value(keyOf(name));
        add(asked, isNegated(programa, block.row, operand) ? opposite(byBit) : byBit);
    }
    return asked;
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
        else if (!asked.isEmpty())
            add(kept, {unknown}); // a latch keeps what other blocks have given it
        result = kept;
    }
    m_byBit[QString()] = result;
}
