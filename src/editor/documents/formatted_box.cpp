#include "editor/documents/formatted_box.h"

#include "editor/documents/formatted_text.h"
#include "platform/text.h"

#include <QColorDialog>
#include <QContextMenuEvent>
#include <QFontDialog>
#include <QMenu>
#include <QMimeData>
#include <QTextDocumentFragment>

#include <memory>

namespace {

/// What word processors call RTF on the clipboard, here and on Windows.
const QString rtfFormats[]{u"text/rtf"_s, u"text/richtext"_s,
                           u"application/x-qt-windows-mime;value=\"Rich Text Format\""_s};

RichText formattedFragment(const QTextDocumentFragment &fragment) {
    QTextDocument document;
    QTextCursor(&document).insertFragment(fragment);
    return formattedText(document);
}

std::optional<RichText> formattedIn(const QMimeData &source) {
    for (const QString &format : rtfFormats)
        if (const std::optional<RichText> text = RichText::fromRtf(source.data(format)))
            return text;
    if (!source.hasHtml())
        return {};
    QTextDocument document;
    document.setHtml(source.html());
    return formattedText(document);
}

} // namespace

FormattedBox::FormattedBox(const QString &name, const QString &spokenName) {
    constexpr qreal margin = 10, halfInch = 48;
    setObjectName(name);
    setAccessibleName(spokenName);
    setFrameShape(QFrame::NoFrame);
    document()->setDocumentMargin(margin);
    setTabStopDistance(halfInch); // as in word processors
}

void FormattedBox::setContent(const RichText &text) {
    const QSignalBlocker silent(this);
    setUndoRedoEnabled(false);
    setCurrentCharFormat({});
    clear();
    insertFormatted(textCursor(), text);
    setUndoRedoEnabled(true);
    setTextCursor(QTextCursor(document()));
}

RichText FormattedBox::content() const {
    return formattedText(*document());
}

bool FormattedBox::canInsertFromMimeData(const QMimeData *source) const {
    return QTextEdit::canInsertFromMimeData(source) || formattedIn(*source);
}

void FormattedBox::insertFromMimeData(const QMimeData *source) {
    if (const std::optional<RichText> text = formattedIn(*source))
        insertFormatted(textCursor(), *text);
    else
        insertPlainText(source->text());
    ensureCursorVisible();
}

QMimeData *FormattedBox::createMimeDataFromSelection() const {
    const QTextDocumentFragment selected = textCursor().selection();
    auto *copy = new QMimeData;
    copy->setText(selected.toPlainText());
    copy->setHtml(selected.toHtml());
    const QByteArray rtf = formattedFragment(selected).toRtf();
    for (const QString &format : rtfFormats)
        copy->setData(format, rtf);
    return copy;
}

void FormattedBox::contextMenuEvent(QContextMenuEvent *event) {
    const std::unique_ptr<QMenu> menu(createStandardContextMenu());
    menu->addSeparator();
    menu->addAction(u"Fuente ..."_s, this, &FormattedBox::chooseFont);
    menu->addAction(u"Color ..."_s, this, &FormattedBox::chooseColor);
    menu->exec(event->globalPos());
}

void FormattedBox::chooseFont() {
    bool chosen = false;
    const QFont wanted = QFontDialog::getFont(&chosen, currentFont().resolve(font()), this);
    if (!chosen)
        return;
    QTextCharFormat format;
    format.setFont(wanted);
    mergeCurrentCharFormat(format);
}

void FormattedBox::chooseColor() {
    if (const QColor color = QColorDialog::getColor(textColor(), this); color.isValid())
        setTextColor(color);
}
