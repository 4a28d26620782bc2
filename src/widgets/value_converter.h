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

private:
    enum Form { Decimal, Hexadecimal, Binary, FormCount };

    QLayout *makeForms();
    QWidget *makeClocks();
    void takeTyped(Form form);
    /// Shows the slider's value in all forms but the one that is being typed.
    void Actualizaconversor(Form typed = FormCount);

    ValueBox &m_box;
    QSlider *Slider1;
    std::array<QLineEdit *, FormCount> m_forms{};
    QLineEdit *Textoascii;
};
