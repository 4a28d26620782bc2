#pragma once

#include "widgets/modal_form.h"

class Prompts;
class QFormLayout;
class QLabel;
class StepField;
struct InputBox;

/// The box that asks for a name or a short text. It writes each edit into `box`.
class frmInput61 : public ModalForm {
public:
    frmInput61(InputBox &box, Prompts &prompts, bool wide);
    void accept() override; ///< not with a number that the box cannot answer

private:
    QWidget *addAnswer(int charactersWide);
    void addOptions();
    void addNumber();
    void addLine();
    void addList(QWidget *answer);
    void countInDecimal();
    void addButtons();
    void addRow(const QString &name, const QString &caption, QWidget *field);

    InputBox &m_box;
    Prompts &m_prompts;
    QFormLayout *m_rows;
    StepField *m_number = nullptr;
};
