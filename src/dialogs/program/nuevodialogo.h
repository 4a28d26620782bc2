#pragma once

#include "dialogs/framework/dialog.h"

/// Asks what new work starts from.
class Nuevodialogo : public Dialog {
public:
    using Dialog::Dialog;
    void describe(Dialogo61 &dialogo) override;
    void afterAccepting() override;
    bool editsProgram() const override { return false; }

private:
    enum Start { FromTemplate, FromProgram, FromChip };
    bool start();

    Start m_start = FromTemplate;
};
