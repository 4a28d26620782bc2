#pragma once

#include "widgets/modal_form.h"

#include <array>

class QLineEdit;
class QSlider;
struct ValueBox;

/// One number on a slider, in decimal, hexadecimal and binary, and as a character. It can be set in
/// each of the first four, and each edit goes into `box`.
class ValueConverter : public ModalForm {
public:
    explicit ValueConverter(ValueBox &box);

    /// What was cut is shown first.
    void accept() override;

private:
    enum Form { Decimal, Hexadecimal, Binary, FormCount };

    QLayout *makeForms();
    QWidget *makeClocks();
    void takeTyped(Form form);
    /// Shows the slider's value in all forms but the one that is being typed.
    void Actualizaconversor(Form typed = FormCount);

    ValueBox &m_box;
    QLineEdit *m_cut = nullptr; ///< the form whose number was not taken as it was typed
    QSlider *Slider1;
    std::array<QLineEdit *, FormCount> m_forms{};
    QLineEdit *Textoascii;
};
