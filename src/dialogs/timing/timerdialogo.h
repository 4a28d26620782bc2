#pragma once

#include "dialogs/framework/dialog.h"
#include "peripherals/timer_settings.h"

/// Sets the chip's timers up: a page for each, and one for each of its channels.
class Timerdialogo : public Dialog {
public:
    using Dialog::Dialog;
    bool load() override;
    void describe(Dialogo61 &dialogo) override;
    bool store() override;

private:
    void completeDividers();
    void proposeLimit(TimerSettings &timer);
    DialogPage &pageOf(TimerSettings &timer, const QString &tab);
    void describeTimer(TimerSettings &timer);
    void describeChannel(TimerSettings &timer, int number);

    QList<TimerSettings> m_timers;
};
