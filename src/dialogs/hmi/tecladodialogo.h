#pragma once

#include "dialogs/framework/dialog.h"
#include "peripherals/keypad_settings.h"

/// Sets the keypad up: its type and pins, the variables that hold its keys, and their codes.
class Tecladodialogo : public Dialog {
public:
    using Dialog::Dialog;
    bool load() override;
    void describe(Dialogo61 &dialogo) override;
    bool store() override;

private:
    void describeGeneral(DialogPage &page);
    void describeRegisters(DialogPage &page, int kind, const QString &caption);
    void describePins(DialogPage &page);
    void describeResources(DialogPage &page);
    void describeAdvanced(DialogPage &page);

    void apply();
    void followPanel();
    void addRegisters();
    void resetArray(QString &array, const QString &plain);
    void calibrate();

    KeypadSettings m_keypad;
    std::array<int, 3> m_shownRegisters = {}; ///< the number that each field shows
};
