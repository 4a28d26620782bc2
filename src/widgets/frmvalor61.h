#pragma once

#include "dialogs/framework/value_limits.h"
#include "widgets/modal_form.h"

class QLineEdit;
class QSlider;
class ValueField;
struct ValueBox;

/// The box that asks for a number and shows it in all its forms. It writes each edit into `box`.
class frmValor61 : public ModalForm {
public:
    frmValor61(ValueBox &box, ValueBase base);
    ValueBase base() const;

    /// What was cut is shown first.
    void accept() override;

private:
    void addForms();
    void addTimeBases();
    void Actualizavalor(int value);

    ValueBox &m_box;
    bool m_isCut = false; ///< the box does not take the number as it was typed
    QSlider *m_slider;
    ValueField *m_field;
    QLineEdit *m_character, *m_bits;
};
