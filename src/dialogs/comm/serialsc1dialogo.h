#pragma once

#include "dialogs/comm/serial_dialog.h"

/// Sets up the first asynchronous serial port.
class Serialsc1dialogo : public SerialDialog {
public:
    using SerialDialog::SerialDialog;
    bool load() override;
    void describe(Dialogo61 &dialogo) override;
    bool store() override;

private:
    void describeBuffers(DialogPage &page) override;
    void describeCharacters(DialogPage &page) override;

    FirstSerialSettings m_port;
    bool m_hasTables = false; ///< to choose between them and free frames
};
