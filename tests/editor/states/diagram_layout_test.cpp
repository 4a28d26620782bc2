#include "editor/states/diagram_layout.h"

#include <gtest/gtest.h>
#include <random>

namespace {

StateGraph randomStateGraph(std::mt19937 &random, int states) {
    StateGraph graph;
    for (int state = 0; state < states; ++state) {
        QList<int> targets;
        for (auto count = random() % 5; count > 0; --count)
            if (const int target = int(random() % unsigned(states)); !targets.contains(target))
                targets.append(target);
        graph.states.append({{}, targets});
    }
    return graph;
}

bool liesOnEdge(const QRectF &box, QPointF point) {
    return box.adjusted(-1, -1, 1, 1).contains(point)
           && !box.adjusted(1, 1, -1, -1).contains(point);
}

} // namespace

TEST(DiagramLayout, ArrowsJoinTheirStatesAtRightAnglesAndCrossNoBox) {
    std::mt19937 random(1);
    for (int states = 1; states <= 32; ++states) {
        SCOPED_TRACE(states);
        const StateGraph graph = randomStateGraph(random, states);
        const DiagramLayout layout = layOutDiagram(graph, {160, 48}, 16);
        QHash<int, QRectF> boxes;
        qsizetype transitions = 0;
        for (const DiagramLayout::Box &box : layout.boxes) {
            boxes[box.state] = box.rect;
            transitions += graph.states[box.state].targets.size();
        }
        ASSERT_EQ(layout.arrows.size(), transitions);

        for (const DiagramLayout::Arrow &arrow : layout.arrows) {
            ASSERT_TRUE(liesOnEdge(boxes[arrow.from], arrow.points.first()));
            ASSERT_TRUE(liesOnEdge(boxes[arrow.to], arrow.points.last()));
            for (qsizetype i = 1; i < arrow.points.size(); ++i) {
                const QRectF run = QRectF(arrow.points[i - 1], arrow.points[i]).normalized();
                ASSERT_LT(std::min(run.width(), run.height()), 0.01);
                ASSERT_TRUE(QRectF({}, layout.size).contains(arrow.points[i]));
                for (const QRectF &box : std::as_const(boxes))
                    ASSERT_FALSE(run.adjusted(-1, -1, 1, 1).intersects(box.adjusted(2, 2, -2, -2)));
            }
        }
    }
}
