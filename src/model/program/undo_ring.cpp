#include "model/program/undo_ring.h"

#include <algorithm>
#include <utility>

void ProgramSnapshot::returnTo(Programa61 &programa) const {
    programa.Arrmapa(segments);
    programa.Arrmain(rows);
    programa.ownersUsed = ownersUsed;
}

void UndoRing::stage(const ProgramSnapshot &state) {
    m_staged = state;
}

void UndoRing::commit() {
    if (m_staged)
        push(*std::exchange(m_staged, {}));
}

void UndoRing::commitIfLeft(const Programa61 &programa) {
    if (m_staged && m_staged->rows == programa.Arrmain())
        dropStaged();
    commit();
}

void UndoRing::rename(const QString &oldName, const QString &newName) {
    m_newNames.append({oldName, newName});
    changeOperands([&](const QString &value) { return withOtherName(value, oldName, newName); });
}

void UndoRing::changeOperands(const ValueChange &change) {
    changeStates([&](Programa61 &programa) { ::changeOperands(programa, change); });
}

void UndoRing::changeStates(const std::function<void(Programa61 &)> &change) {
    const auto changeIn = [&](ProgramSnapshot &state) {
        Programa61 programa;
        state.returnTo(programa);
        change(programa);
        state = {programa, state.treeKey};
    };
    std::ranges::for_each(m_states, changeIn);
    if (m_staged)
        changeIn(*m_staged);
}

void UndoRing::push(const ProgramSnapshot &state) {
    m_staged.reset();
    if (state.empty())
        return;
    if (m_states.size() == depth)
        m_states.pop_front();
    m_states.push_back(state);
}

std::optional<ProgramSnapshot> UndoRing::undo() {
    m_staged.reset();
    if (m_states.empty())
        return {};
    const ProgramSnapshot state = m_states.back();
    m_states.pop_back();
    return state;
}

std::optional<QString> Deshacer(Programa61 &programa, UndoRing &undo) {
    const std::optional<ProgramSnapshot> state = undo.undo();
    if (!state)
        return {};
    state->returnTo(programa);
    Actualizable(programa.marks, u"MEC");
    return state->treeKey;
}
