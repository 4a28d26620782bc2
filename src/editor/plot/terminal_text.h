#pragma once

#include <QPlainTextEdit>
#include <QSet>

/// What the terminal has received lately. Keys do not write in it: they are sent.
class TerminalText : public QPlainTextEdit {
    Q_OBJECT
public:
    static constexpr int longest = 200'000; ///< characters

    TerminalText();

    void add(const QString &text);

signals:
    void typed(char byte);

protected:
    void keyPressEvent(QKeyEvent *event) override;
    void keyReleaseEvent(QKeyEvent *event) override;

private:
    QString wrapped(const QString &text) const;

    QSet<int> m_keysDown; ///< that were pressed here, and alone
};
