#pragma once

#include "widgets/modal_form.h"

struct OptionsBox;

/// Shows a box of options, and writes each click into it. "Salir" accepts, Esc does not.
class OptionsForm : public ModalForm {
public:
    explicit OptionsForm(OptionsBox &box);
};
