#pragma once

#include "dialogs/framework/dialog.h"
#include "peripherals/converter_settings.h"

/// Sets the converter up: a page for each channel, under what all of them share.
class Analogodialogo : public Dialog {
public:
    using Dialog::Dialog;
    bool load() override;
    void describe(Dialogo61 &dialogo) override;
    bool store() override;

private:
    void describeCommon(DialogPage &page);
    void describeChannel(DialogPage &page, int number);

    ConverterSettings m_converter;
};
