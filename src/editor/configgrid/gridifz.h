#pragma once

#include <QTableView>

class PageModel;
class Sistema61;
struct GridPage;

/// The table of the configuration window. It shows the page and its cursor, and tells of clicks.
class Gridifz : public QTableView {
    Q_OBJECT
public:
    Gridifz(const Sistema61 &sistema, const GridPage &page);

    void showPage();
    QRect currentCellRect() const; ///< in the viewport

signals:
    /// Pressed in one cell and let go in `lastRow`, which may be another.
    void cellClicked(int row, int column, int lastRow, Qt::KeyboardModifiers modifiers);
    void cellsMoved(); ///< scrolled, or given other widths

protected:
    void mousePressEvent(QMouseEvent *event) override;
    void mouseMoveEvent(QMouseEvent *event) override;
    void mouseReleaseEvent(QMouseEvent *event) override;
    void mouseDoubleClickEvent(QMouseEvent *) override {} // the first click has done the work
    void resizeEvent(QResizeEvent *event) override;
    void scrollContentsBy(int dx, int dy) override;

private:
    void measureColumns();
    void fitColumns();
    void selectRows(int first, int last, int column);
    int draggedRow(const QMouseEvent &event) const;

    const GridPage &m_page;
    PageModel *m_model;
    QList<int> m_leastWidths;
    QModelIndex m_pressed;
};
