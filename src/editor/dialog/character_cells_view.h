#pragma once

#include "dialogs/framework/control.h"

#include <QWidget>

/// The characters of a display, line by line. Those of numeric fields have a border, and one
/// underline for each group. It edits nothing itself.
class CharacterCellsView : public QWidget {
    Q_OBJECT
public:
    CharacterCellsView();
    void present(const CharacterCells &content);
    QRect placeOf(int cell) const;
    QSize sizeHint() const override;
    QSize minimumSizeHint() const override { return sizeHint(); }

signals:
    void cellPressed(int cell);
    void keyPressed(const CellKey &key);

protected:
    void paintEvent(QPaintEvent *event) override;
    void mousePressEvent(QMouseEvent *event) override;
    void keyPressEvent(QKeyEvent *event) override;

private:
    QSize cellSize() const;
    QSize pitch() const;
    bool joinsNext(int cell) const;

    CharacterCells m_content;
};
