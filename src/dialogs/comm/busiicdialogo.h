#pragma once

#include "dialogs/framework/dialog.h"
#include "peripherals/i2c_settings.h"

/// Sets up the I2C bus on two port pins, and names addresses inside its devices.
class Busiicdialogo : public Dialog {
public:
    using Dialog::Dialog;
    bool load() override;
    void describe(Dialogo61 &dialogo) override;
    bool store() override;

private:
    void describeBus(DialogPage &page);
    void describeAddresses(DialogPage &page);
    bool storeBus();
    void beginAddress();
    bool storeAddress();

    I2cSettings m_bus;
    QString m_listedName, m_name;
    int m_address = 0;
};
