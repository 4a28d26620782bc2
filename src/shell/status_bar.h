#pragma once

#include <QDeadlineTimer>
#include <QStatusBar>

#include <array>

class QLabel;
class QProgressBar;
struct Desk;

/// Says how the program stands: what is still to be done with it, its size, the last message. Shows
/// how far a long command is.
class StatusBar : public QStatusBar {
    Q_OBJECT
public:
    explicit StatusBar(QWidget *parent);

    void refresh(const Desk &desk);
    void keepMessage();                   ///< long enough to be read
    void showFrame(const QString &bytes); ///< of the trace, in the place of an older message
    void showProgress(int done, int total);
    void endProgress();

private:
    std::array<QLabel *, 5> m_panels{};
    QProgressBar *m_progress;
    bool m_showsFrames = false;
    QDeadlineTimer m_reading{0}; ///< of a message that came between frames
};
