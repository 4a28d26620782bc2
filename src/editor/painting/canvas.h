#pragma once

#include "editor/painting/sheet_colours.h"

#include <QFont>
#include <QPainter>
#include <QRect>

class QWidget;

/// From the twips of a drawing to the dots of the screen or paper that shows it.
struct Zoom {
    qreal dotsPerTwip = 1;
    qreal dotsPerPixel = 1; ///< of a screen that scales its windows

    /// At which the sheet's names are as large as the window's font, and a row of the drawing grid
    /// is a whole number of dots.
    static Zoom of(const QWidget &window);

    int dots(int twips) const;
    int pixels(int twips) const;
    int twips(qreal pixels) const;
    QRect pixels(const QRect &twips) const; ///< large enough to cover them
    bool operator==(const Zoom &) const = default;
};

/// Paints in twips. Straight lines and the edges of bodies fall on whole dots.
class Canvas {
public:
    /// Takes the painter over, with its font as the family of all texts.
    Canvas(QPainter &painter, const SheetColours &colours, Zoom zoom);
    ~Canvas();
    Q_DISABLE_COPY_MOVE(Canvas)

    const SheetColours &colours() const { return m_colours; }
    void setOpacity(qreal opacity) { m_painter.setOpacity(opacity); }

    /// Draws a glyph string: four characters for each glyph, which are its symbol, its colour and
    /// its offsets from `origin` in units of `scale` twips. False: it is none.
    bool Dibuja(QStringView glyphs, QPoint origin, int scale);

    void fill(const QRect &box, const QColor &colour);
    void outline(const QRect &box, int radius, int width, const QColor &colour);
    /// Straight across or straight down.
    void line(QPoint from, QPoint to, int width, const QColor &colour);
    void dottedLine(QPoint from, int toX, const QColor &colour);
    /// A mark on a line of this width, whose middle it shares.
    enum class Mark { Dot, Ring, Square, Arrow };
    void mark(Mark mark, QPoint centre, int radius, int lineWidth, const QColor &colour);

    void setTextSize(int points);
    int textWidth(const QString &text) const;
    QString shortened(const QString &text, int width, Qt::TextElideMode where) const;
    void text(QPoint baselineStart, const QString &text, const QColor &colour);

private:
    int thickness(int twips) const;
    QRect dots(const QRect &twips) const;
    void drawBody(const QPainterPath &body, QPointF anchor, qreal unit, const QColor &colour);

    QPainter &m_painter;
    SheetColours m_colours;
    Zoom m_zoom;
};
