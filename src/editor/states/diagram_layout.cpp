#include "editor/states/diagram_layout.h"

#include <QHash>
#include <QMap>
#include <QSet>

#include <algorithm>
#include <cmath>

namespace {

/// The rows, or the columns, of boxes. Gap n lies before box n, and one more behind the last.
class DiagramAxis {
public:
    DiagramAxis(int boxes, qreal boxLength, qreal unit)
        : m_lanes(boxes + 1), m_boxLength(boxLength), m_unit(unit) {}

    /// The first lane of a gap that is free between two boxes of the other axis.
    int takeLane(int gap, int from, int to) {
        const Span span{std::min(from, to), std::max(from, to)};
        QList<QList<Span>> &lanes = m_lanes[gap];
        const auto overlaps = [&span](const Span &other) {
            return span.first <= other.last && other.first <= span.last;
        };
        int lane = 0;
        while (lane < lanes.size() && std::ranges::any_of(lanes[lane], overlaps))
            ++lane;
        if (lane == lanes.size())
            lanes.append(QList<Span>());
        lanes[lane].append(span);
        return lane;
    }

    qreal boxAt(int box) const { return gapAt(box) + gapLength(box); }
    /// Lanes are counted from the start of the gap, or from its end.
    qreal laneAt(int gap, int lane, bool fromEnd) const {
        const qreal offset = (clearance + lane * laneWidth) * m_unit;
        return fromEnd ? boxAt(gap) - offset : gapAt(gap) + offset;
    }
    qreal length() const { return boxAt(int(m_lanes.size()) - 1); }
    int lanesIn(int gap) const { return int(m_lanes[gap].size()); }

private:
    struct Span {
        int first, last;
    };
    static constexpr qreal clearance = 1.3, laneWidth = 0.7; // units

    qreal gapAt(int gap) const { return gap == 0 ? 0 : boxAt(gap - 1) + m_boxLength; }
    qreal gapLength(int gap) const {
        return (2 * clearance + std::max(lanesIn(gap) - 1, 0) * laneWidth) * m_unit;
    }

    QList<QList<QList<Span>>> m_lanes; ///< of each gap
    qreal m_boxLength, m_unit;
};

/// The way of one transition. It has a lane in the gap below its source, or in a gap beside its
/// target, or both; with neither it goes straight down.
struct DiagramRoute {
    struct End {
        int state = 0;
        QPoint box; ///< column and row
        Qt::Edge side = Qt::BottomEdge;
        qreal offset = 0; ///< from the middle of the side, in parts of its length
    };
    End from, to;
    int rowGap = -1, rowLane = 0;
    int columnGap = -1, columnLane = 0;

    int distance() const { return (to.box - from.box).manhattanLength(); }
};

void chooseWay(DiagramRoute &route) {
    const QPoint from = route.from.box, to = route.to.box, step = to - from;
    if (step.y() == 1) {
        route.to.side = Qt::TopEdge;
        route.rowGap = step.x() == 0 ? -1 : to.y();
        return;
    }
    // In one column, the ways back are on the left and the short cuts on the right.
    const bool entersLeft = step.x() == 0 ? step.y() <= 0 : step.x() > 0;
    route.to.side = entersLeft ? Qt::LeftEdge : Qt::RightEdge;
    route.columnGap = entersLeft ? to.x() : to.x() + 1;
    if (route.columnGap == from.x())
        route.from.side = Qt::LeftEdge;
    else if (route.columnGap == from.x() + 1)
        route.from.side = Qt::RightEdge;
    else
        route.rowGap = from.y() + 1;
}

/// Spreads the arrows that meet one side of a box. Those that come from before the box lie before
/// the others, and the shorter outside the longer ones, so that they do not cross there.
void spreadEnds(QList<DiagramRoute> &routes) {
    struct Port {
        DiagramRoute::End *end;
        int way; ///< along the side, to the other end
    };
    QMap<std::pair<int, Qt::Edge>, QList<Port>> sides;
    for (DiagramRoute &route : routes)
        for (const auto &[end, other] :
             {std::pair(&route.from, &route.to), std::pair(&route.to, &route.from)}) {
            const QPoint way = other->box - end->box;
            const bool upright = end->side == Qt::LeftEdge || end->side == Qt::RightEdge;
            sides[{end->state, end->side}].append({end, upright ? way.y() : way.x()});
        }
    for (QList<Port> &ports : sides) {
        std::ranges::stable_sort(ports, {}, [](const Port &port) {
            return std::pair((port.way > 0) - (port.way < 0), -port.way);
        });
        const Qt::Edge side = ports.first().end->side;
        const auto before = std::ranges::count_if(ports, [](const Port &p) { return p.way < 0; });
        const bool straight = std::ranges::count(ports, 0, &Port::way) > 0;
        for (qsizetype i = 0; i < ports.size(); ++i) {
            qreal &offset = ports[i].end->offset;
            if (side == Qt::LeftEdge || side == Qt::RightEdge) {
                offset = qreal(i + 1) / qreal(ports.size() + 1) - 0.5;
                continue;
            }
            // The middle is kept for the arrow that goes straight down. The others leave and enter
            // half a step apart, so that two never share a line between the rows.
            const qreal step = std::min(0.12, 0.4 / qreal(ports.size() + 1));
            const qreal place = qreal(i - before + (i >= before && !straight ? 1 : 0));
            const qreal shift =
                side == Qt::BottomEdge && place != 0 ? std::copysign(0.5, place) : 0;
            offset = (place + shift) * step;
        }
    }
}

class DiagramPlan {
public:
    DiagramPlan(const QHash<int, QPoint> &places, QSize grid, QSizeF boxSize, qreal unit)
        : m_places(places),
          m_boxSize(boxSize),
          m_columns(grid.width(), boxSize.width(), unit),
          m_rows(grid.height(), boxSize.height(), unit) {}

    void takeLanes(DiagramRoute &route) {
        const QPoint from = route.from.box, to = route.to.box;
        if (route.rowGap >= 0)
            route.rowLane = m_rows.takeLane(route.rowGap, from.x(), to.x());
        if (route.columnGap >= 0) // a lane that begins below a box reaches into the next row
            route.columnLane = m_columns.takeLane(
                route.columnGap, route.rowGap >= 0 && to.y() <= from.y() ? route.rowGap : from.y(),
                to.y());
    }

    QRectF boxOf(int state) const {
        const QPoint place = m_places[state];
        return {QPointF(m_columns.boxAt(place.x()), m_rows.boxAt(place.y())), m_boxSize};
    }

    QPolygonF pointsOf(const DiagramRoute &route) const {
        const QPointF end = pointOf(route.to);
        QPolygonF points{pointOf(route.from)};
        if (route.rowGap >= 0)
            points << QPointF(points.last().x(), m_rows.laneAt(route.rowGap, route.rowLane, false));
        if (route.columnGap >= 0) {
            const qreal x =
                m_columns.laneAt(route.columnGap, route.columnLane, route.columnGap == 0);
            points << QPointF(x, points.last().y()) << QPointF(x, end.y());
        } else if (route.rowGap >= 0) {
            points << QPointF(end.x(), points.last().y());
        }
        return points << end;
    }

    QSizeF size() const { return {m_columns.length(), m_rows.length()}; }

private:
    QPointF pointOf(const DiagramRoute::End &end) const {
        const QRectF box = boxOf(end.state);
        const QPointF along = box.center() + QPointF(box.width(), box.height()) * end.offset;
        switch (end.side) {
        case Qt::TopEdge:
            return {along.x(), box.top()};
        case Qt::BottomEdge:
            return {along.x(), box.bottom()};
        case Qt::LeftEdge:
            return {box.left(), along.y()};
        default:
            return {box.right(), along.y()};
        }
    }

    QHash<int, QPoint> m_places;
    QSizeF m_boxSize;
    DiagramAxis m_columns, m_rows;
};

/// Column and row of each state. Levels and columns without a state are left out.
QHash<int, QPoint> gridPlaces(const QList<PlacedState> &placed) {
    const auto rank = [&placed](int PlacedState::*member, const PlacedState &state) {
        QSet<int> lower;
        for (const PlacedState &other : placed)
            if (other.*member < state.*member)
                lower.insert(other.*member);
        return int(lower.size());
    };
    QHash<int, QPoint> places;
    for (const PlacedState &state : placed)
        places[state.state] = {rank(&PlacedState::column, state), rank(&PlacedState::level, state)};
    return places;
}

} // namespace

DiagramLayout layOutDiagram(const StateGraph &graph, QSizeF boxSize, qreal unit) {
    const QList<PlacedState> placed = Ubicabloques(Ordenaniveles(graph));
    const QHash<int, QPoint> places = gridPlaces(placed);
    QSize grid(0, 0);
    QList<DiagramRoute> routes;
    for (const PlacedState &state : placed) {
        const QPoint place = places[state.state];
        grid = grid.expandedTo({place.x() + 1, place.y() + 1});
        for (const int target : graph.states[state.state].targets)
            routes.append({.from = {state.state, place}, .to = {target, places[target]}});
    }
    std::ranges::stable_sort(routes, {}, &DiagramRoute::distance); // short ways lie inside
    std::ranges::for_each(routes, chooseWay);
    spreadEnds(routes);

    DiagramPlan plan(places, grid, boxSize, unit);
    for (DiagramRoute &route : routes)
        plan.takeLanes(route);

    DiagramLayout layout{.boxes = {}, .arrows = {}, .size = plan.size()};
    for (const PlacedState &state : placed)
        layout.boxes.append({state.state, plan.boxOf(state.state)});
    for (const DiagramRoute &route : routes)
        layout.arrows.append({route.from.state, route.to.state,
                              route.to.box.y() <= route.from.box.y(), plan.pointsOf(route)});
    return layout;
}
