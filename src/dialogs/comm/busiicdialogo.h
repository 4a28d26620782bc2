#pragma once

#include "dialogs/framework/dialog.h"
#include "dialogs/operands/flash_entry_fields.h"
#include "peripherals/i2c_settings.h"
#include "platform/numbers.h"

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

    I2cSettings m_bus;
    struct AddressFields : FlashEntryFields {
        using FlashEntryFields::FlashEntryFields;
        bool hasData() const override { return value != 0; }
        bool mayLackData() const override { return false; } // 0 is an address, too
        QString data() const override { return externalAddressData(value); }
        void show(const FlashEntry &entry) override { value = wholeNumber(entry.length); }

        int value = 0;
    } m_address{workbench(), MemoryListed::ExternalAddresses,
                u"Digite el Nombre de la Nueva Dirección Externa"_s};
};
