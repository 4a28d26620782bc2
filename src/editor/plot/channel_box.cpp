#include "editor/plot/channel_box.h"

#include "editor/plot/plot_controls.h"
#include "editor/plot/plot_picture.h"
#include "platform/text.h"
#include "target/trace/plot.h"

#include <QComboBox>
#include <QGridLayout>
#include <QLineEdit>

ChannelBox::ChannelBox(Plot &plot, int channel)
    : m_plot(plot),
      m_channel(channel),
      Shapetrz(namedControl<QWidget>(u"Shapetrz_%1"_s.arg(channel), {})),
      Textvaltrz(namedControl<QLineEdit>(u"Textvaltrz_%1"_s.arg(channel),
                                         u"Valor del canal %1"_s.arg(channel + 1))),
      Combotrz(namedControl<QComboBox>(u"Combotrz_%1"_s.arg(channel),
                                       u"Variable del canal %1"_s.arg(channel + 1))),
      Combolongtrz(namedControl<QComboBox>(u"Combolongtrz_%1"_s.arg(channel),
                                           u"Formato del canal %1"_s.arg(channel + 1))) {
    constexpr int valueDigits = 9, nameLength = 14;
    Shapetrz->setFixedHeight(fontMetrics().height() / 2);
    Textvaltrz->setReadOnly(true);
    Textvaltrz->setFocusPolicy(Qt::ClickFocus);
    Textvaltrz->setAlignment(Qt::AlignRight);
    Textvaltrz->setFixedWidth(widthOfDigits(*this, valueDigits));
    Combotrz->setEditable(true);
    Combotrz->lineEdit()->setPlaceholderText(Plot::noVariable);
    Combotrz->setCompleter(nullptr);
    Combotrz->setInsertPolicy(QComboBox::NoInsert);
    Combotrz->setSizeAdjustPolicy(QComboBox::AdjustToMinimumContentsLengthWithIcon);
    Combotrz->setMinimumContentsLength(nameLength);
    for (const ChannelFormat &format : channelFormats())
        Combolongtrz->addItem(format.caption.toString());

    auto *layout = new QGridLayout(this);
    layout->setContentsMargins({});
    layout->setSpacing(2);
    layout->addWidget(Shapetrz, 0, 0, 1, 2);
    layout->addWidget(Combotrz, 1, 0, 1, 2);
    layout->addWidget(Combolongtrz, 2, 0);
    layout->addWidget(Textvaltrz, 2, 1);
    refresh();

    connect(Combotrz, &QComboBox::currentTextChanged, this, [this](const QString &name) {
        m_plot.chooseVariable(m_channel, name);
        showChoices();
    });
    connect(Combolongtrz, &QComboBox::currentIndexChanged, this, [this](int format) {
        m_plot.chooseFormat(m_channel, format);
        showChoices();
    });
}

void ChannelBox::refresh() {
    paintSolid(*Shapetrz, channelMark(m_channel, palette()));
    if (Textvaltrz->text() != m_plot.value(m_channel))
        Textvaltrz->setText(m_plot.value(m_channel));
    const QStringList names = QStringList{Plot::noVariable} + m_plot.variableNames();
    if (std::exchange(m_names, names) == names)
        return;
    const QSignalBlocker silent(Combotrz);
    Combotrz->clear();
    Combotrz->addItems(names);
    showChoices();
}

void ChannelBox::showChoices() {
    const auto &[variable, format] = m_plot.channelAt(m_channel);
    const QSignalBlocker silentVariable(Combotrz), silentFormat(Combolongtrz);
    if (Combotrz->currentText() != variable)
        Combotrz->setEditText(variable);
    Combolongtrz->setCurrentIndex(format);
}
