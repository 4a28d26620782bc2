#pragma once

#include "dialogs/framework/dialog.h"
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

    void showListedArray();
    bool isStored(const QString &name);
    QString askForName();
    void changeName();
    void beginArray();
    bool storeArray();

    FlashSettings m_flash;
    struct {
        QString listed, name, content;
        int length = 0;
    } m_array;
};
