#pragma once

#include "dialogs/framework/dialog.h"
#include "dialogs/operands/flash_entry_fields.h"
#include "peripherals/flash_settings.h"

/// Lets the program keep data in the flash, and edits the arrays that hold them. "Aplicar" stores
/// the page that is shown; the other one keeps what was typed there.
class Almacenadialogo : public Dialog {
public:
    using Dialog::Dialog;
    bool load() override;
    void describe(Dialogo61 &dialogo) override;
    bool store() override;

private:
    void describeService(DialogPage &page);
    void describeReserve(DialogPage &page);
    void storeService();
    void describeArrays(DialogPage &page);

    FlashSettings m_flash;
    struct ArrayFields : FlashEntryFields {
        using FlashEntryFields::FlashEntryFields;
        bool hasData() const override;
        QString data() const override;
        void show(const FlashEntry &entry) override;

        QString content;
        int length = 0;
    } m_array{workbench(), MemoryListed::FlashVectors, u"Digite el Nombre del Nuevo Arreglo"_s};
};
