#include "editor/documents/text_box.h"

#include "editor/documents/formatted_box.h"
#include "platform/text.h"
#include "widgets/plain_text_box.h"

#include <QFontDatabase>
#include <QKeyEvent>
#include <QScrollBar>
#include <QTextBlock>

#include <algorithm>

TextBox::TextBox()
    : m_plain(new PlainTextBox),
      m_formatted(new FormattedBox(u"RichTextedit"_s, u"Texto del documento"_s)) {
    m_plain->setObjectName(m_formatted->objectName());
    m_plain->setAccessibleName(m_formatted->accessibleName());
    m_plain->setFrameShape(QFrame::NoFrame);
    for (QWidget *box : std::initializer_list<QWidget *>{m_plain, m_formatted}) {
        addWidget(box);
        box->installEventFilter(this);
    }
    connect(m_plain, &QPlainTextEdit::textChanged, this, &TextBox::changed);
    connect(m_formatted, &QTextEdit::textChanged, this, &TextBox::changed);
    connect(m_plain, &QWidget::customContextMenuRequested, this, &TextBox::menuRequested);
}

void TextBox::setContent(const RichText &text, const Document::Look &look) {
    constexpr int tabCharacters = 8;
    const QSignalBlocker silent(this);
    fill({}); // or the text before would be laid out in the new look
    if (look.kind == Document::Kind::Formatted)
        setCurrentWidget(m_formatted);
    else
        setCurrentWidget(m_plain);
    setFocusProxy(currentWidget());

    const bool isCode = look.kind == Document::Kind::Code;
    QFont shown = isCode ? QFontDatabase::systemFont(QFontDatabase::FixedFont) : font();
    shown.setPointSize(std::max(look.points, font().pointSize()));
    currentWidget()->setFont(shown);
    m_plain->setTabStopDistance(tabCharacters * QFontMetricsF(shown).horizontalAdvance(u'0'));
    m_plain->setLineWrapMode(isCode ? QPlainTextEdit::NoWrap : QPlainTextEdit::WidgetWidth);
    m_plain->setPlaceholderText(look.whenEmpty);
    fill(text);
}

void TextBox::updateContent(const RichText &text) {
    const QSignalBlocker silent(this);
    QScrollBar *bar = static_cast<QAbstractScrollArea *>(currentWidget())->verticalScrollBar();
    const int scrolled = bar->value();
    const qsizetype caret = selection().start;
    fill(text);
    select({caret});
    bar->setValue(scrolled);
}

void TextBox::fill(const RichText &text) {
    if (isFormatted())
        m_formatted->setContent(text);
    else
        m_plain->setPlainText(text.text());
}

RichText TextBox::content() const {
    return isFormatted() ? m_formatted->content() : RichText(text());
}

void TextBox::selectLine(int line) {
    const QTextBlock block = document()->findBlockByNumber(line);
    select({block.position(), block.text().size()});
}

void TextBox::leaveMenuToOwner(bool leave) {
    m_plain->setContextMenuPolicy(leave ? Qt::CustomContextMenu : Qt::DefaultContextMenu);
}

// --- For the keys

QString TextBox::text() const {
    // Unlike toPlainText(), the raw text keeps its hard blanks.
    QString raw = document()->toRawText();
    return raw.replace(QChar::ParagraphSeparator, u'\n').replace(QChar::LineSeparator, u'\n');
}

EditedText::Range TextBox::selection() const {
    const QTextCursor cursor = isFormatted() ? m_formatted->textCursor() : m_plain->textCursor();
    return {cursor.selectionStart(), cursor.selectionEnd() - cursor.selectionStart()};
}

void TextBox::select(Range range) {
    if (isFormatted())
        m_formatted->setTextCursor(cursorOn(range));
    else
        m_plain->setTextCursor(cursorOn(range));
}

void TextBox::replace(Range range, const QString &text) {
    if (range.length > 0 || !text.isEmpty())
        cursorOn(range).insertText(text);
}

/// Some of the editor's keys are also those of menu items, or of the controls themselves.
bool TextBox::eventFilter(QObject *, QEvent *event) {
    if (event->type() != QEvent::KeyPress && event->type() != QEvent::ShortcutOverride)
        return false;
    const std::optional<EditorKey> key =
        editorKey(static_cast<QKeyEvent *>(event)->keyCombination());
    if (!key)
        return false;
    event->accept();
    if (event->type() == QEvent::KeyPress)
        emit keyPressed(*key);
    return true;
}

bool TextBox::isFormatted() const {
    return currentWidget() == m_formatted;
}

QTextDocument *TextBox::document() const {
    return isFormatted() ? m_formatted->document() : m_plain->document();
}

QTextCursor TextBox::cursorOn(Range range) const {
    const qsizetype last = document()->characterCount() - 1;
    QTextCursor cursor(document());
    cursor.setPosition(int(std::min(range.start, last)));
    cursor.setPosition(int(std::min(range.start + range.length, last)), QTextCursor::KeepAnchor);
    return cursor;
}
