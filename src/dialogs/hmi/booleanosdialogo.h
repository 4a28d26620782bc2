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
    bool mayClose() override;

private:
    void Banderasopcion(DialogPage &page);
    void Entradasopcion(DialogPage &page);
    void Salidasopcion(DialogPage &page);
    void describeScan(DialogPage &page, int pin, PortScan &scan, int firstBox, int unsharedBox);
    GridContent summary() const;

    void showFlagByte(const QString &name);
    void leaveFlagByte();
    void storeFlagByte();
    void chooseFlagByte();
    bool mayHoldFlags(const QString &variable) const;
    /// Another one has been chosen in the page of the edited pin. Answers which.
    template<class Pin>
    int leavePin(Pin &edited, const Pin &shown, void (Booleanosdialogo::*store)());
    void storeInput();
    void storeOutput();
    void showInput(int pin);
    void showOutput(int pin);
    /// Whoever goes on to another pin or byte may have forgotten to store what he has typed.
    bool maySave(const QString &name) const;

    QString m_addedByte;
    /// What the pages edit, and what they showed at first.
    struct FlagByte {
        QString name;
        QStringList flags; ///< eight
        bool operator==(const FlagByte &) const = default;
    } m_byte, m_shownByte;
    InputPin m_input, m_shownInput;
    OutputPin m_output, m_shownOutput;
    /// By pin: what was stored of those without names, which the program does not keep. It comes
    /// back when they are shown again, to be named.
    QMap<int, InputPin> m_unnamedInputs;
    QMap<int, OutputPin> m_unnamedOutputs;
};
