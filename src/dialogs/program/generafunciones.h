#pragma once

#include "dialogs/framework/dialog.h"
#include "grid/function_table.h"

#include <tuple>

/// Fills the current cell of the configuration grid with the values of a function.
class Generafunciones : public Dialog {
public:
    using Dialog::Dialog;
    bool load() override;
    void describe(Dialogo61 &dialogo) override;
    bool store() override;

private:
    using GridCell = std::tuple<QString, int, int>; ///< page, row, column
    GridCell currentCell() const;

    GridCell m_cell; ///< on which it was opened
    TableFunction m_function = TableFunction::Sine;
    QString m_count = u"180"_s, m_start = u"0"_s, m_step = u"1"_s, m_factor = u"255"_s;
    int m_bytes = 1;
};
