#pragma once

#include "drawing/sheet_commands.h"

#include <QLineEdit>

struct Workbench;

/// The field on the sheet in which a comment is typed. Enter and a click elsewhere store it, Escape
/// drops it.
class CommentBox : public QLineEdit {
    Q_OBJECT
public:
    CommentBox(Workbench &workbench, QWidget *sheet);

    /// For the cursor's block, with its left end at `left` and its middle at that height.
    void open(CommentKind kind, QPoint left, int width);
    void accept(); ///< nothing happens unless it is open
    bool hasUnstoredText() const { return m_row > 0 && text() != m_opened; }

protected:
    void keyPressEvent(QKeyEvent *event) override;
    void mouseDoubleClickEvent(QMouseEvent *event) override;
    void focusOutEvent(QFocusEvent *event) override;

private:
    void leave();

    Workbench &m_workbench;
    CommentKind m_kind = CommentKind::Line;
    QString m_opened;          ///< what it held at first
    int m_row = 0;             ///< 0: it is not open
    bool m_isUnstored = false; ///< as the windows know it
};
