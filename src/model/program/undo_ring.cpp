#include "model/program/undo_ring.h"

#include <algorithm>
#include <utility>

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
    const auto changeIn = [&](ProgramSnapshot &state) {
        Programa61 programa;
        programa.Arrmapa(state.segments);
        programa.Arrmain(state.rows);
        ::changeOperands(programa, change);
        state.rows = programa.Arrmain();
    };
    std::ranges::for_each(m_states, changeIn);
    if (m_staged)
        changeIn(*m_staged);
}

void UndoRing::keepOrigin(const Sistema61 &origin) {
    const auto keepIn = [&](ProgramSnapshot &state) {
        if (!state.origin)
            state.origin = origin;
    };
    std::ranges::for_each(m_states, keepIn);
    if (m_staged)
        keepIn(*m_staged);
}

void UndoRing::push(const ProgramSnapshot &state) {
    m_staged.reset();
    if (state.empty())
        return;
    if (m_states.size() == depth)
        m_states.pop_front();
    m_states.push_back(state);
}

std::optional<Sistema61> UndoRing::origin() const {
    return m_states.empty() ? std::nullopt : m_states.back().origin;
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
    programa.Arrmapa(state->segments);
    programa.Arrmain(state->rows);
    Actualizable(programa.marks, u"MEC");
    return state->treeKey;
}
