#include "editor/plot/terminal_text.h"

#include "platform/text.h"

#include <QFontDatabase>
#include <QScrollBar>
#include <QTextBlock>

#include <optional>

namespace {

/// Letters go as capitals.
std::optional<char> byteOfKey(int key) {
    constexpr std::pair<Qt::Key, char> namedKeys[] = {
        {Qt::Key_Return, '\r'}, {Qt::Key_Enter, '\r'},    {Qt::Key_Backspace, '\b'},
        {Qt::Key_Delete, '.'},  {Qt::Key_Escape, '\x1B'},
    };
    for (const auto &[named, byte] : namedKeys)
        if (key == named)
            return byte;
    return key >= Qt::Key_Space && key <= Qt::Key_ydiaeresis ? std::optional(char(key))
                                                             : std::nullopt;
}

} // namespace

TerminalText::TerminalText() {
    setObjectName(u"Textterm"_s);
    setAccessibleName(u"Texto recibido"_s);
    QFont fixed = font();
    fixed.setFamily(QFontDatabase::systemFont(QFontDatabase::FixedFont).family());
    fixed.setStyleHint(QFont::Monospace);
    setFont(fixed);
    setReadOnly(true);
    setUndoRedoEnabled(false);
    setLineWrapMode(NoWrap);
    setVerticalScrollBarPolicy(Qt::ScrollBarAlwaysOn);
    setContextMenuPolicy(Qt::CustomContextMenu);
}

void TerminalText::add(const QString &text) {
    QScrollBar &bar = *verticalScrollBar();
    const bool follows = bar.value() == bar.maximum();
    QTextCursor cursor(document());
    cursor.movePosition(QTextCursor::End);
    cursor.insertText(wrapped(text));
    if (const int surplus = document()->characterCount() - longest; surplus > 0) {
        cursor.setPosition(0);
        cursor.setPosition(surplus, QTextCursor::KeepAnchor);
        cursor.movePosition(QTextCursor::NextBlock, QTextCursor::KeepAnchor);
        cursor.removeSelectedText();
    }
    if (follows)
        bar.setValue(bar.maximum());
}

/// Bytes in hexadecimal make one endless line, which Qt would lay out anew for each that comes.
QString TerminalText::wrapped(const QString &text) const {
    constexpr int wholeBytes = 20; // characters, in every view
    const double room = viewport()->width() - 2 * document()->documentMargin();
    const int fitting = int(room / QFontMetricsF(font()).horizontalAdvance(u'0'));
    const int columns = std::max(1, fitting / wholeBytes) * wholeBytes;
    int column = document()->lastBlock().length() - 1;
    QString lines;
    for (const QChar character : text) {
        if (character == u'\r')
            continue;
        if (character != u'\n' && column >= columns) {
            lines += u'\n';
            column = 0;
        }
        lines += character;
        column = character == u'\n' ? 0 : column + 1;
    }
    return lines;
}

void TerminalText::keyPressEvent(QKeyEvent *event) {
    if (event->modifiers() & ~Qt::KeypadModifier || !byteOfKey(event->key()))
        return QPlainTextEdit::keyPressEvent(event);
    m_keysDown.insert(event->key());
}

void TerminalText::keyReleaseEvent(QKeyEvent *event) {
    const int key = event->key();
    if (!m_keysDown.remove(key))
        return;
    if ((key == Qt::Key_Delete || key == Qt::Key_Backspace) && textCursor().hasSelection())
        textCursor().removeSelectedText();
    else
        emit typed(*byteOfKey(key));
}
