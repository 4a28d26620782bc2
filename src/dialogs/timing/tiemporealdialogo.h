#pragma once

#include "dialogs/framework/dialog.h"
#include "peripherals/time_base_settings.h"

/// Chains the clocks that timing blocks count, and names them, the pulses and the ticks.
class Tiemporealdialogo : public Dialog {
public:
    using Dialog::Dialog;
    bool load() override;
    void describe(Dialogo61 &dialogo) override;
    bool store() override;

private:
    void describeClocks(DialogPage &page);
    Control &describeDivisor(DialogPage &page, int at);
    void describePulses(DialogPage &page);
    void describeSource(DialogPage &page);

    TimeBaseSettings m_timeBase;
    // Of what is stored: they follow the edits at "Aplicar".
    TimeBaseRates m_rates;
    QStringList m_sources;
    bool m_runs = false;
};
