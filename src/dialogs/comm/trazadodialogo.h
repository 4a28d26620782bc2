#pragma once

#include "dialogs/framework/dialog.h"

/// Which scan group sends the trace, on which pin, and from which variable to which.
class Trazadodialogo : public Dialog {
public:
    using Dialog::Dialog;

    bool load() override;
    void describe(Dialogo61 &dialogo) override;
    bool store() override;

private:
    bool listVariables();
    bool canTrace() const;

    QStringList m_variables;
    int m_group = 0;
    QString m_pin, m_first, m_last;
};
