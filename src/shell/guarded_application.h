#pragma once

#include <QApplication>

class Prompts;

/// Turns an exception that no event handler expected into a message and goes on running.
class GuardedApplication : public QApplication {
public:
    using QApplication::QApplication;

    void report(Prompts *prompts) { m_prompts = prompts; } ///< who shows the message
    bool notify(QObject *receiver, QEvent *event) override;

private:
    Prompts *m_prompts = nullptr;
};
