#pragma once

#include "dialogs/framework/control.h"

#include <QTableWidget>

/// A grid of a dialog. Its columns fill it by their shares, and none is narrower than its heading.
class DialogGrid : public QTableWidget {
    Q_OBJECT
public:
    DialogGrid();
    void present(const GridContent &content);
    QSize sizeHint() const override;
    QSize minimumSizeHint() const override;

signals:
    void chosen(int row, int column); ///< by the left button, or the space bar

protected:
    void keyPressEvent(QKeyEvent *event) override;
    void mouseReleaseEvent(QMouseEvent *event) override;
    void resizeEvent(QResizeEvent *event) override;

private:
    void fill();
    void shareWidth();
    int leastWidth() const;

    GridContent m_content;
    QList<int> m_leastWidths;
};
