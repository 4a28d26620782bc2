#pragma once

#include "components/record_editing.h"
#include "dialogs/framework/dialog.h"

/// One record of the component that is being edited, field by field.
class Registrodialogo : public Dialog {
public:
    using Dialog::Dialog;

    static inline const QString dialogCode = u"OBJPROPIEDADES"_s;

    bool load() override;
    void describe(Dialogo61 &dialogo) override;
    bool store() override;

private:
    Registroconfiguracion m_before;
    RecordChoices m_choices;
    QString m_name, m_comment, m_type, m_mode, m_kind, m_reference, m_field;
};
