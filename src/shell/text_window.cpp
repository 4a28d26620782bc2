#include "shell/text_window.h"

#include "shell/help_window.h"
#include "workbench/edited.h"
#include "workbench/workbench.h"

#include <QFontDatabase>
#include <QTextBlock>

namespace {

void prepare(QPlainTextEdit &window, const QString &title, HelpWindow::Context help,
             const QString &text) {
    constexpr int tabCharacters = 8;
    window.setObjectName(u"frmDoc61"_s);
    window.setWindowTitle(title);
    window.setAccessibleName(title);
    window.setProperty("helpContext", help);
    window.setFont(QFontDatabase::systemFont(QFontDatabase::FixedFont));
    window.setTabStopDistance(tabCharacters * window.fontMetrics().horizontalAdvance(u'0'));
    window.setLineWrapMode(QPlainTextEdit::NoWrap);
    window.setFrameShape(QFrame::NoFrame);
    window.setPlainText(text);
}

} // namespace

AssemblyEditor::AssemblyEditor(Workbench &workbench) : m_workbench(workbench) {
    prepare(*this, u"Assembler"_s, HelpWindow::assemblerText, workbench.servicios.assemblyText);
    connect(this, &QPlainTextEdit::textChanged, this, &AssemblyEditor::markChanged);
    connect(&workbench.servicios, &Servicios61::aboutToRead, this, &AssemblyEditor::store);
    connect(&workbench.servicios, &Servicios61::showRoutine, this, &AssemblyEditor::showPlace);
}

/// A closed window lives on for a moment, when another text is the program's already.
void AssemblyEditor::closeEvent(QCloseEvent *event) {
    disconnect(&m_workbench.servicios, nullptr, this, nullptr);
    QPlainTextEdit::closeEvent(event);
}

void AssemblyEditor::markChanged() {
    edited(m_workbench, Edit::AssemblyText);
}

/// A text that nobody typed in stays as its file has it, line ends and all.
void AssemblyEditor::store() {
    if (!document()->isModified())
        return;
    // Unlike toPlainText(), the raw text keeps its hard blanks.
    QString text = document()->toRawText();
    text.replace(QChar::ParagraphSeparator, u"\r\n"_s);
    m_workbench.servicios.assemblyText = text;
}

/// Selects the line in which a build has found an error.
void AssemblyEditor::showPlace(qsizetype position) {
    const int line = int(m_workbench.servicios.assemblyText.first(position - 1).count(u'\n'));
    QTextCursor cursor(document()->findBlockByNumber(line));
    cursor.movePosition(QTextCursor::EndOfBlock, QTextCursor::KeepAnchor);
    setTextCursor(cursor);
    setFocus();
}

GeneratedText::GeneratedText(const QString &text) : m_text(text) {
    prepare(*this, u"Archivo_Asm"_s, HelpWindow::building, text);
    setReadOnly(true);
    setTextInteractionFlags(Qt::TextSelectableByMouse | Qt::TextSelectableByKeyboard);
}
