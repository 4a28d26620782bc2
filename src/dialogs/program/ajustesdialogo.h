#pragma once

#include "dialogs/framework/dialog.h"

struct Registroajuste;

/// The production adjustments, to be changed in place. Only the general settings hide them.
class Ajustesdialogo : public Dialog {
public:
    inline static const QString dialogCode = u"AJUSTES"_s;

    using Dialog::Dialog;
    void describe(Dialogo61 &dialogo) override;
    bool mayClose() override;
    bool coversWork() const override { return true; }

private:
    void edit(const Registroajuste &record);
    void editValue(const Registroajuste &record);
};
