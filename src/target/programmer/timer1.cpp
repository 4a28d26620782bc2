#include "target/programmer/timer1.h"

#include <QCoreApplication>
#include <QThread>

Timer1::Time Timer1::now() const {
    return std::chrono::duration_cast<Time>(std::chrono::steady_clock::now().time_since_epoch());
}

void Timer1::pass() {
    constexpr int microseconds = 250; // about a byte at the speeds in use
    if (servesWindows)
        QCoreApplication::processEvents();
    QThread::usleep(microseconds);
}
