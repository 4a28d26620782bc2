#pragma once

#include <QWidget>

class Terminal;
class TerminalText;
struct Workbench;

/// The stored frames, which a click sends, beside the text that comes in.
class TerminalPane : public QWidget {
    Q_OBJECT
public:
    TerminalPane(Workbench &workbench, Terminal &terminal);

    void clear();

private:
    QWidget *buildFrameList();

    Workbench &m_workbench;
    Terminal &m_terminal;
    TerminalText *Textterm;
};
