#include "tasks/state_graph.h"

#include "model/program/comments.h"
#include "model/program/programa61.h"
#include "names/sequences.h"
#include "tasks/sequences.h"

#include <algorithm>

namespace {

/// The states that the blocks of a segment change to, but for those that are switched off.
QList<int> targetsOfSegment(const Programa61 &programa, int segment, const QStringList &states) {
    QList<int> targets;
    for (int row = programa.Mapa(Programa61::FirstRow, segment);
         row <= programa.Mapa(Programa61::LastRow, segment); ++row) {
        const int target = int(states.indexOf(targetStateIn(programa, row)));
        if (target >= 0 && !targets.contains(target) && !RowComment::of(programa, row).off)
            targets.append(target);
    }
    return targets;
}

struct ReachedState {
    StateChain chain;
    QList<int> pending; ///< transitions that have not been followed from this level yet
};

/// Follows the last pending transition of a state. Answers its target when that was found or moved
/// down by it, else -1.
qsizetype followTransition(const StateGraph &graph, QList<ReachedState> &reached, qsizetype from) {
    const int target = reached[from].pending.takeLast();
    if (reached[from].chain.contains(target))
        return -1;
    const ReachedState deeper{reached[from].chain + StateChain{target},
                              graph.states[target].targets};
    const auto known = std::ranges::find(
        reached, target, [](const ReachedState &state) { return state.chain.last(); });
    if (known == reached.end()) {
        reached.append(deeper);
        return reached.size() - 1;
    }
    if (known->chain.size() >= deeper.chain.size())
        return -1;
    *known = deeper;
    return known - reached.begin();
}

} // namespace

StateGraph Recogeestados(const Sistema61 &sistema, const Programa61 &programa, int sequence) {
    const QStringList names = Listaestados(sistema, sequence);
    StateGraph graph;
    for (int state = 0; state < names.size(); ++state)
        graph.states.append(
            {names[state],
             targetsOfSegment(programa, segment::firstState(sequence) + state, names)});
    graph.initial = (targetsOfSegment(programa, segment::coldStart, names)
                     + targetsOfSegment(programa, segment::initialization, names))
                        .value(0);
    return graph;
}

QList<StateChain> Ordenaniveles(const StateGraph &graph) {
    if (graph.states.isEmpty())
        return {};
    // It ends, since a state only moves down and no way holds a state twice.
    QList<ReachedState> reached{{{graph.initial}, graph.states[graph.initial].targets}};
    const auto hasPending = [](const ReachedState &state) { return !state.pending.isEmpty(); };
    for (qsizetype current = 0;; current = followTransition(graph, reached, current)) {
        if (current < 0 || !hasPending(reached[current]))
            current = std::ranges::find_if(reached, hasPending) - reached.begin();
        if (current == reached.size())
            break;
    }

    QList<StateChain> chains;
    for (const ReachedState &state : reached)
        chains.append(state.chain);
    return chains;
}

QList<PlacedState> Ubicabloques(const QList<StateChain> &chains) {
    if (chains.isEmpty())
        return {};
    QList<PlacedState> placed;
    const auto place = [&placed](const StateChain &chain, int column) {
        const int level = int(chain.size());
        while (std::ranges::any_of(placed, [&](const PlacedState &other) {
            return other.level == level && other.column == column;
        }))
            ++column;
        placed.append({chain.last(), level, column});
    };

    const StateChain longest = *std::ranges::max_element(chains, {}, &StateChain::size);
    for (const int state : longest)
        place(*std::ranges::find(chains, state, [](const auto &chain) { return chain.last(); }), 0);
    for (const StateChain &chain : chains)
        if (!longest.contains(chain.last()))
            place(chain, 1);
    return placed;
}
