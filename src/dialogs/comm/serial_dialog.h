#pragma once

#include "dialogs/framework/dialog.h"
#include "peripherals/serial_settings.h"

/// The two pages that the dialogs of both serial ports have. Each port adds its own rows.
class SerialDialog : public Dialog {
public:
    using Dialog::Dialog;

protected:
    /// What tells the two apart in the rows that they share.
    struct Twin {
        QString caption;
        Cell rateRegister;
        int errorNote, exchangeBox, sharedPinBox; ///< indices of controls
    };

    void describePages(SerialSettings &port, const Twin &twin);
    virtual void describeBuffers(DialogPage &page) = 0;
    /// What follows the protocol's characters, with the range of those that are received.
    virtual void describeCharacters(DialogPage &page) = 0;

    static void describeCharacterRange(DialogPage &page, SerialSettings &port);
    static Control &characterRow(DialogPage &page, int index, const QString &label, int &code);

private:
    void describeOperation(DialogPage &page, SerialSettings &port, const Twin &twin);
    void describeLine(DialogPage &page, SerialSettings &port, const Twin &twin);
    void rateRow(DialogPage &page, SerialSettings &port, const Twin &twin);
};
