#include "widgets/options_form.h"

#include "platform/boxes.h"
#include "platform/numbers.h"
#include "platform/text.h"
#include "widgets/entry_fields.h"

#include <QCheckBox>
#include <QFormLayout>
#include <QGroupBox>
#include <QPushButton>

namespace {

QCheckBox *tickOf(OptionsBox::Line &line, int index) {
    auto *tick = new QCheckBox(plainCaption(line.caption));
    tick->setObjectName(u"Check5_"_s + decimal(index));
    tick->setChecked(line.state != 0);
    QObject::connect(tick, &QCheckBox::toggled, [&line](bool on) { line.state = on; });
    return tick;
}

QPushButton *switchOf(OptionsBox::Line &line, int index) {
    auto *button = new QPushButton(line.states.value(line.state));
    button->setObjectName(u"Labelestado_"_s + decimal(index));
    button->setAutoDefault(false);
    button->setEnabled(line.states.size() > 1);
    QObject::connect(button, &QPushButton::clicked, [button, &line] {
        line.click();
        button->setText(line.states[line.state]);
    });
    return button;
}

} // namespace

OptionsForm::OptionsForm(OptionsBox &box) : ModalForm(box.caption) {
    setObjectName(u"frmProp61"_s);
    layout()->setSizeConstraint(QLayout::SetFixedSize);
    auto *frame = new QGroupBox(box.frame);
    auto *lines = new QFormLayout(frame);
    for (int index = 0; index < box.lines.size(); ++index) {
        OptionsBox::Line &line = box.lines[index];
        if (line.states.isEmpty())
            lines->addRow(tickOf(line, index));
        else
            lines->addRow(line.caption, switchOf(line, index));
    }
    add(frame, 40);
    m_accept->setText(u"Salir"_s);
    m_accept->setObjectName(u"Comm_salir"_s);
    m_cancel->hide();
}
