#pragma once

#include "dialogs/framework/dialog.h"
#include "peripherals/digital_pins.h"

/// Names the user's flags, and the pins as inputs and outputs.
class Booleanosdialogo : public Dialog {
public:
    using Dialog::Dialog;
    bool load() override;
    void describe(Dialogo61 &dialogo) override;
    bool store() override;

private:
    void Banderasopcion(DialogPage &page);
    void Entradasopcion(DialogPage &page);
    void Salidasopcion(DialogPage &page);
    void describeScan(DialogPage &page, int pin, PortScan &scan, int firstBox, int unsharedBox);
    GridContent summary() const;

    void loadFlagByte();
    void storeFlagByte();
    void chooseFlagByte();

    QString m_flagByte, m_addedByte;
    QStringList m_flags; ///< eight
    InputPin m_input;
    OutputPin m_output;
};
