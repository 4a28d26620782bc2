#pragma once

#include "dialogs/framework/dialog.h"
#include "model/configuration/supervision.h"

/// The settings that belong to no device: the user's profile, the production adjustments, and how
/// the chip starts and watches its supply.
class Generaldialogo : public Dialog {
public:
    using Dialog::Dialog;
    bool load() override;
    void describe(Dialogo61 &dialogo) override;
    bool store() override;

private:
    void describeGeneral(DialogPage &page);
    void describeHardware(DialogPage &page);
    void storeAdjustments();

    int m_profile = 0;
    QString m_adjustments; ///< whether they are shown, until the user chooses what to do with them
    bool m_unifiedMemory = false;

    int m_startDelay = 0;
    QString m_startFlag;
    StartChecks m_checks;
    int m_lowVoltageGroup = 0;
    QString m_lowVoltagePin, m_lowVoltageFlag;
};
