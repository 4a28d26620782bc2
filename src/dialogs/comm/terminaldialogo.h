#pragma once

#include "dialogs/framework/dialog.h"

/// Port, speed, view and modem lines of the serial terminal. They hold at once.
class Terminaldialogo : public Dialog {
public:
    using Dialog::Dialog;

    bool load() override;
    void describe(Dialogo61 &dialogo) override;
    bool store() override;

private:
    void reopenPort();

    int m_port = 0; ///< 0: none
    QString m_baud, m_view;
    bool m_rts = false, m_dtr = false;
};
