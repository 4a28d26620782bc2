#pragma once

#include "documents/document.h"
#include "documents/editor_keys.h"

#include <QStackedWidget>

class FormattedBox;
class QPlainTextEdit;
class QTextCursor;
class QTextDocument;

/// The box of the document editor. Plain texts have a control of their own in it, which stays quick
/// however long they are.
class TextBox : public QStackedWidget, public EditedText {
    Q_OBJECT
public:
    TextBox();

    void setContent(const RichText &text, const Document::Look &look); ///< silently
    void updateContent(const RichText &text); ///< the same, and the view stays where it is
    RichText content() const;
    void selectLine(int line); ///< counted from 0
    /// The right button on a plain text tells `menuRequested` and opens no menu of the box.
    void leaveMenuToOwner(bool leave);

    QString text() const override;
    Range selection() const override;
    void select(Range range) override;
    void replace(Range range, const QString &text) override;

signals:
    void changed();
    void keyPressed(EditorKey key);
    void menuRequested();

protected:
    bool eventFilter(QObject *watched, QEvent *event) override;

private:
    bool isFormatted() const;
    void fill(const RichText &text);
    QTextDocument *document() const;
    QTextCursor cursorOn(Range range) const;

    QPlainTextEdit *m_plain;
    FormattedBox *m_formatted;
};
