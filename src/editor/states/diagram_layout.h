#pragma once

#include "tasks/state_graph.h"

#include <QPolygonF>
#include <QRectF>

/// Where the boxes and arrows of a state diagram lie. Arrows run in lanes between the rows and the
/// columns of boxes, so that none passes through a box; the gaps grow with their lanes.
struct DiagramLayout {
    struct Box {
        int state = 0;
        QRectF rect;
    };
    struct Arrow {
        int from = 0, to = 0; ///< states
        bool back = false;    ///< to a state that lies no deeper
        QPolygonF points;
    };
    QList<Box> boxes;
    QList<Arrow> arrows;
    QSizeF size;
};

/// `unit` is the measure of the gaps: the height of a line of text.
DiagramLayout layOutDiagram(const StateGraph &graph, QSizeF boxSize, qreal unit);
