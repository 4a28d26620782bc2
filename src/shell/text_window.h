#pragma once

#include <QPlainTextEdit>

struct Workbench;

/// The user's assembler text, which he works on in assembly mode. What he types reaches the program
/// whenever somebody is about to read it.
class AssemblyEditor : public QPlainTextEdit {
    Q_OBJECT
public:
    explicit AssemblyEditor(Workbench &workbench);

protected:
    void closeEvent(QCloseEvent *event) override;

private:
    void markChanged();
    void store();
    void showPlace(qsizetype position);

    Workbench &m_workbench;
};

/// A generated text, to be read.
class GeneratedText : public QPlainTextEdit {
    Q_OBJECT
public:
    explicit GeneratedText(const QString &text);
    QString text() const { return m_text; } ///< as it was generated

private:
    QString m_text;
};
