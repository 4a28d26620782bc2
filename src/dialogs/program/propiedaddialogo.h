#pragma once

#include "dialogs/framework/dialog.h"
#include "model/program/pin_options.h"

class Programa61;

/// The properties of the cursor's block: which operands are negated or indirect, and its clock.
class Propiedaddialogo : public Dialog {
public:
    using Dialog::Dialog;
    static bool hasProperties(const Programa61 &programa, int row);

    bool load() override;
    void describe(Dialogo61 &dialogo) override;
    bool store() override;

private:
    struct Option {
        PinBox box;
        bool ticked;
    };
    static void describeOptions(DialogPage &page, QList<Option> &options);
    void describeClocks(DialogPage &page);
    void Asignapropiedades(Programa61 &programa) const;

    int Orden = 0;       ///< the block's row
    QStringList m_block; ///< what that row held
    QList<Option> m_negations, m_indirections;
    int m_clock = 0;
};
