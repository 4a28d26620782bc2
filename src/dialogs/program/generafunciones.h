#pragma once

#include "dialogs/framework/dialog.h"
#include "grid/function_table.h"

/// Fills the current cell of the configuration grid with the values of a function.
class Generafunciones : public Dialog {
public:
    using Dialog::Dialog;
    void describe(Dialogo61 &dialogo) override;
    bool store() override;

private:
    TableFunction m_function = TableFunction::Sine;
    QString m_count = u"180"_s, m_start = u"0"_s, m_step = u"1"_s, m_factor = u"255"_s;
    int m_bytes = 1;
};
