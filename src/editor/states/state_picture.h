#pragma once

#include "editor/states/diagram_layout.h"

#include <QWidget>

/// The drawing of a sequence: its name, a box for each state that can be reached, and an arrow for
/// each transition. The other states are named below it.
class StatePicture : public QWidget {
public:
    explicit StatePicture(QWidget *parent = nullptr);

    void setSequence(const QString &name, const StateGraph &graph);
    /// On white, and fine enough for paper.
    QImage image() const;

    QSize sizeHint() const override;
    QSize minimumSizeHint() const override { return sizeHint(); }

protected:
    void paintEvent(QPaintEvent *) override;
    void changeEvent(QEvent *event) override;

private:
    void layOut();
    void paint(QPainter &painter, const QPalette &colors) const;
    void paintBox(QPainter &painter, const DiagramLayout::Box &box) const;
    void paintStart(QPainter &painter, const QRectF &box, const QColor &color) const;
    QSizeF noteSize() const;
    qreal unit() const;

    QString m_name;
    StateGraph m_graph;
    DiagramLayout m_layout;
    QString m_note; ///< names the states without a box
};
