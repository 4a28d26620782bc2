#pragma once

#include "dialogs/framework/dialog.h"
#include "peripherals/serial_settings.h"

/// The rows that the dialogs of both serial ports have.
class SerialDialog : public Dialog {
public:
    using Dialog::Dialog;

protected:
    /// What tells the two apart in those rows.
    struct Twin {
        Cell rateRegister;
        int errorNote, exchangeBox, sharedPinBox; ///< indices of controls
    };

    void describeOperation(DialogPage &page, SerialSettings &port, const Twin &twin);
    /// The frames of the line and of the protocol's characters.
    void describeLine(DialogPage &page, SerialSettings &port, const Twin &twin);
    static void describeCharacterRange(DialogPage &page, SerialSettings &port);
    static Control &characterRow(DialogPage &page, int index, const QString &label, int &code);

private:
    void rateRow(DialogPage &page, SerialSettings &port, const Twin &twin);
};
