#pragma once

#include <QString>
#include <QStringList>

#include <optional>

class Prompts;
struct Workbench;

/// The text in the editor, as its keys see it: a line ends with one LF.
class EditedText {
public:
    struct Range {
        qsizetype start = 0, length = 0;
    };

    virtual ~EditedText() = default;
    virtual QString text() const = 0;
    virtual Range selection() const = 0;
    virtual void select(Range range) = 0; ///< and brings it into view
    virtual void replace(Range range, const QString &text) = 0;
};

enum class EditorKey {
    FindText,
    FindNext,
    FindWord,
    FindMain,
    FindOrigin,
    FindBlock,
    FindInProgram,
    GoToLine,
    DeleteLine,
    RestoreLine,
    Help
};

/// Nothing: the editor leaves this key to its box.
std::optional<EditorKey> editorKey(QKeyCombination pressed);

/// The editor's own commands. What they remember passes from one document to the next.
///
/// A search ignores capitals and never wraps. It starts at the caret, or behind the first character
/// of the selection, so that doing it again leads on.
class EditorKeys {
public:
    EditorKeys(Workbench &workbench, EditedText &box);

    void run(EditorKey key);
    bool canFindNext() const { return !m_searched.isEmpty(); }

private:
    void findText();
    void findNext();
    void findWord();
    void findMain();
    void findBlock();
    void findInProgram();
    void goToLine();
    void deleteLine();
    void restoreLine();

    bool selectNext(const QString &wanted);
    void reportMissing(const QString &text);
    QString ask(const QString &prompt, const QString &proposal);

    Workbench &m_workbench;
    Prompts &m_prompts;
    EditedText &m_box;
    QString m_searched, m_block;
    int m_line = 0;
    QStringList m_deleted; ///< the newest last
};
