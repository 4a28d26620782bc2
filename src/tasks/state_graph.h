#pragma once

#include <QList>
#include <QString>

class Programa61;
class Sistema61;

// The diagram of a sequence, in three steps: which state leads to which, how deep each lies, and
// where it stands among those of its level. States are known by their number in the sequence.

struct StateGraph {
    struct State {
        QString name;
        QList<int> targets = {}; ///< each once, in the order of the blocks
    };
    QList<State> states;
    int initial = 0;
};

/// The initial state is the first that the cold start or the initialisation changes to.
StateGraph Recogeestados(const Sistema61 &sistema, const Programa61 &programa, int sequence);

/// The states on a way from the initial one, both ends included.
using StateChain = QList<int>;

/// For each state that can be reached, in the order in which they are found, the way that puts it
/// below the states that lead to it. Its length is the state's level.
QList<StateChain> Ordenaniveles(const StateGraph &graph);

struct PlacedState {
    int state = 0;
    int level = 0;  ///< from 1
    int column = 0; ///< 0 is kept for the longest way
    bool operator==(const PlacedState &) const = default;
};
QList<PlacedState> Ubicabloques(const QList<StateChain> &chains);
