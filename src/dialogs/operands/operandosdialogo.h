#pragma once

#include "dialogs/framework/dialog.h"

/// "OPERANDOS" and "TABLAS": all constants, variables, vectors and tables that the program
/// declares. A click adds to them, and is stored at once.
class Operandosdialogo : public Dialog {
public:
    using Dialog::Dialog;

    static inline const QString tablesTab = u"Tablas de Memoria ROM"_s;

    void describe(Dialogo61 &dialogo) override;

private:
    void describeTables(DialogPage &page, int gridIndex);
    void nameTable(int row);
    void fillTable(Cell place);
};
