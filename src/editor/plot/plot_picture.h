#pragma once

#include "target/trace/plot_scale.h"

#include <QWidget>

class Plot;

/// The colour of a channel's curve, and of its mark beside the plot.
QColor Colorcanal(int channel, const QPalette &theme);
QColor channelMark(int channel, const QPalette &theme);

/// Grid, labels and curves of a plot.
class PlotPicture : public QWidget {
    Q_OBJECT
public:
    explicit PlotPicture(const Plot &plot);

    // Both take the scale that the plot has now.
    void Dibujamalla(); ///< the grid alone
    void Dibujacurvas();

    QPointF toWidget(double x, double y) const;

protected:
    void paintEvent(QPaintEvent *event) override;

private:
    QRect area() const; ///< within the labels
    void paintGrid(QPainter &painter) const;
    void paintCurves(QPainter &painter) const;

    const Plot &m_plot;
    PlotScale m_scale;
    bool m_showsCurves = false;
};
