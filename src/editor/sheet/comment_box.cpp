#include "editor/sheet/comment_box.h"

#include "documents/document.h"
#include "model/program/comments.h"
#include "platform/codepage.h"
#include "workbench/workbench.h"

#include <QKeyEvent>
#include <QValidator>

#include <algorithm>
#include <utility>

namespace {

/// Lets in what a program document can hold.
class CommentValidator : public QValidator {
public:
    CommentValidator(const CommentKind &kind, QLineEdit *field) : QValidator(field), m_kind(kind) {}

    State validate(QString &text, int &) const override {
        text = cellText(m_kind == CommentKind::Line ? upper(text) : text);
        return std::ranges::all_of(text, [](QChar c) { return inCodePage(c); }) ? Acceptable
                                                                                : Invalid;
    }

private:
    const CommentKind &m_kind;
};

} // namespace

CommentBox::CommentBox(Workbench &workbench, QWidget *sheet)
    : QLineEdit(sheet), m_workbench(workbench) {
    setObjectName(u"Textcomentario"_s);
    setAccessibleName(u"Comentario"_s);
    setValidator(new CommentValidator(m_kind, this));
    hide();
    connect(&workbench.servicios, &Servicios61::aboutToRead, this, &CommentBox::accept);
    connect(this, &QLineEdit::textEdited, this, [this] {
        if (m_isUnstored != hasUnstoredText()) {
            m_isUnstored = !m_isUnstored;
            emit m_workbench.servicios.changed(); // there is something to save
        }
    });
}

void CommentBox::open(CommentKind kind, QPoint left, int width) {
    constexpr int longestOfBlock = 200;
    m_kind = kind;
    m_row = m_workbench.cursor.Puntero;
    const QString comment = commentOf(m_workbench, kind, m_row);
    // One that is longer already loses nothing.
    setMaxLength(std::max(kind == CommentKind::Line ? RowComment::longest : longestOfBlock,
                          int(comment.size()) + 1));
    setText(comment);
    m_opened = text();
    setPlaceholderText(kind == CommentKind::Line ? u"Comentario de la línea"_s
                                                 : u"Comentario del dispositivo"_s);
    const int height = sizeHint().height();
    setGeometry(std::max(std::min(left.x(), parentWidget()->width() - width), 0),
                std::max(left.y() - height / 2, 0), width, height);
    show();
    setFocus();
}

void CommentBox::accept() {
    const int row = m_row;
    leave();
    if (row > 0 && text() != m_opened)
        setComment(m_workbench, m_kind, row, text());
}

void CommentBox::leave() {
    if (std::exchange(m_row, 0) > 0 && hasFocus())
        parentWidget()->setFocus();
    hide();
    if (std::exchange(m_isUnstored, false))
        emit m_workbench.servicios.changed();
}

void CommentBox::keyPressEvent(QKeyEvent *event) {
    if (event->key() == Qt::Key_Escape)
        leave();
    else if (event->key() == Qt::Key_Return || event->key() == Qt::Key_Enter)
        accept();
    else
        QLineEdit::keyPressEvent(event);
    event->accept(); // no key that is typed here reaches the sheet
}

void CommentBox::mouseDoubleClickEvent(QMouseEvent *event) {
    QLineEdit::mouseDoubleClickEvent(event);
    showCommentsOn(m_workbench, text());
}

void CommentBox::focusOutEvent(QFocusEvent *event) {
    QLineEdit::focusOutEvent(event);
    if (event->reason() != Qt::PopupFocusReason)
        accept();
}
