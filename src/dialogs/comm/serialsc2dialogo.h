#pragma once

#include "dialogs/comm/serial_dialog.h"

/// Sets up the second asynchronous serial port, whose buffers and flags are the user's own.
class Serialsc2dialogo : public SerialDialog {
public:
    using SerialDialog::SerialDialog;
    bool load() override;
    void describe(Dialogo61 &dialogo) override;
    bool store() override;

private:
    void describeBuffers(DialogPage &page) override;
    void describeCharacters(DialogPage &page) override;
    void declareBuffersAndFlag();
    void declareBuffer(const QString &name, const QString &purpose);

    SecondSerialSettings m_port;
};
