#pragma once

#include "editor/painting/canvas.h"
#include "editor/painting/planilla61.h"
#include "model/program/alambrado61.h"

#include <QAbstractScrollArea>
#include <QPixmap>
#include <QTimer>

struct Workbench;

/// Shows the sheet of a segment, and scrolls it by whole lines. The drawing is kept as a picture;
/// cursor, selection and traced values are painted over it.
class SheetView : public QAbstractScrollArea {
    Q_OBJECT
public:
    SheetView(Workbench &workbench, int segment, QWidget *parent = nullptr);

    int segment() const { return m_segment; }
    /// Between the pixels of the viewport and the twips of the sheet.
    QPoint toSheet(QPointF place) const;
    QPoint toViewport(QPoint place) const;

    /// Lays the sheet out from the program as it is now, and paints it.
    void Pintaform();
    void showCursor();
    void showTracedValues();
    void scrollLines(int count);
    void scrollPages(int count); ///< 1 or -1

protected:
    bool isCurrent() const; ///< it is the sheet that the user works on
    const Alambrado61 &alambrado();
    QRect cursorPlace() const; ///< of its block in the viewport; null when that is not in view

    void paintEvent(QPaintEvent *event) override;
    void resizeEvent(QResizeEvent *event) override;
    void changeEvent(QEvent *event) override;
    void wheelEvent(QWheelEvent *event) override;
    void scrollContentsBy(int, int) override;

    Workbench &m_workbench;

private:
    int visibleRows() const;
    int sheetWidth() const;
    void scrollTo(int row);
    void stepScrollBar(int action);
    void layOut();
    int leastWidth() const;
    void setScrollRanges();
    void paintPicture();
    void paintOverlay(QPainter &painter, const QRegion &region);
    QRect placeOf(const TraceBox &value) const; ///< in the viewport

    const int m_segment;
    Zoom m_zoom;
    Alambrado61 m_alambrado;
    bool m_laidOut = false; ///< sheets that nobody looks at wait for that
    QPixmap m_picture;      ///< null: to be painted anew
    QList<TraceBox> m_values;
    QTimer m_valuesDue;
    bool m_adjusting = false; ///< the scroll bars, to the program
    int m_wheelTurn = 0;      ///< what is left of it, too little for a line
};
