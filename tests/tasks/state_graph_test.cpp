#include "support/blocks.h"
#include "support/printers.h"
#include "tasks/sequences.h"
#include "tasks/state_graph.h"

#include <gtest/gtest.h>

TEST(StateGraph, TransitionsAreReadFromTheBlocksByWholeNames) {
    Sistema61 sistema;
    Programa61 programa;
    appendSequence(sistema, u"OTRA"_s);
    appendSequence(sistema, u"MOTOR"_s);
    for (const QString &state : {u"PARADA"_s, u"ON"_s, u"PARA"_s})
        appendState(sistema, 1, state);
    const auto change = [&programa](int segment, const QString &state) {
        addBlock(programa, segment, {.instruction = u"CEMMNNNN_"_s, .values = {u"[M]"_s, state}});
    };
    const int first = segment::firstState(1);
    change(segment::initialization, u"PARA"_s);
    change(first, u"PARA"_s);
    change(first, u"AJENO"_s);
    change(first, u"PARA"_s);
    addBlock(programa, first,
             {.instruction = u"CEBMMNNN_"_s,
              .types = {u"0BH"_s},
              .values = {u"LISTO"_s, u"[M]"_s, u"ON"_s}});
    addBlock(programa, first + 1, {.instruction = u"EQGKB"_s, .values = {u"[M]"_s, u"PARA"_s}});
    addBlock(programa, first + 1,
             {.instruction = u"CEMMNNNN_"_s, .values = {u"[M]"_s, u"PARA"_s}, .comment = u";"_s});

    const StateGraph graph = Recogeestados(sistema, programa, 1);
    ASSERT_EQ(graph.states.size(), 3);
    EXPECT_EQ(graph.states[0].targets, (QList{2, 1}));
    EXPECT_TRUE(graph.states[1].targets.isEmpty());
    EXPECT_EQ(graph.initial, 2);

    change(segment::coldStart, u"ON"_s);
    EXPECT_EQ(Recogeestados(sistema, programa, 1).initial, 1);
}

TEST(StateGraph, AStateLiesBelowAllThatLeadToIt) {
    const struct {
        const char *name;
        QList<QList<int>> targets;
        QList<PlacedState> placed; ///< state, level, column
    } cases[] = {
        {"no states", {}, {}},
        {"unreachable", {{}, {0}}, {{0, 1, 0}}},
        {"short cut", {{1, 2}, {2}, {}}, {{0, 1, 0}, {1, 2, 0}, {2, 3, 0}}},
        {"cycle", {{1}, {0}}, {{0, 1, 0}, {1, 2, 0}}},
        {"to itself", {{1, 0}, {1}}, {{0, 1, 0}, {1, 2, 0}}},
        {"branches",
         {{1, 2, 3}, {4}, {}, {}, {0}},
         {{0, 1, 0}, {1, 2, 0}, {4, 3, 0}, {3, 2, 1}, {2, 2, 2}}},
        {"moved with its followers",
         {{1, 2}, {2}, {3}, {}},
         {{0, 1, 0}, {1, 2, 0}, {2, 3, 0}, {3, 4, 0}}},
    };
    for (const auto &c : cases) {
        StateGraph graph;
        for (const QList<int> &targets : c.targets)
            graph.states.append({{}, targets});
        EXPECT_EQ(Ubicabloques(Ordenaniveles(graph)), c.placed) << c.name;
    }
}
