#pragma once

#include "drawing/sheet_commands.h"
#include "drawing/sheet_mouse.h"
#include "editor/sheet/sheet_view.h"

class CommentBox;

/// The sheet under the user's hands: turns mouse and keys into its commands.
class Picturetsk : public SheetView {
    Q_OBJECT
public:
    Picturetsk(Workbench &workbench, int segment, OperandChooser &chooser);

    QVariant inputMethodQuery(Qt::InputMethodQuery query) const override;

protected:
    void mousePressEvent(QMouseEvent *event) override;
    void mouseMoveEvent(QMouseEvent *event) override;
    void mouseReleaseEvent(QMouseEvent *event) override;
    void mouseDoubleClickEvent(QMouseEvent *event) override;
    void contextMenuEvent(QContextMenuEvent *event) override;
    void keyPressEvent(QKeyEvent *event) override;
    bool viewportEvent(QEvent *event) override;
    bool focusNextPrevChild(bool) override { return false; } ///< Tab walks the operands

private:
    bool takesInput() const;
    bool takeKey(int key);
    void editComment(CommentKind kind);
    QString hintAt(QPoint place);
    void showPointer();

    OperandChooser &m_chooser;
    CommentBox *m_comment;
    bool m_pressed = false; ///< the left button went down here, and not for a double click
};
