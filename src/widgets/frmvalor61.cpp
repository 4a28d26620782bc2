#include "widgets/frmvalor61.h"

#include "platform/boxes.h"
#include "platform/character_names.h"
#include "platform/numbers.h"
#include "platform/text.h"
#include "widgets/entry_fields.h"
#include "widgets/labels.h"

#include <QGridLayout>
#include <QGroupBox>
#include <QLineEdit>
#include <QRadioButton>
#include <QSlider>

namespace {

constexpr int shownBits = 16;

QLineEdit *formOfValue(const QString &name, int digits) {
    auto *line = new QLineEdit;
    line->setObjectName(name);
    line->setReadOnly(true);
    line->setFocusPolicy(Qt::ClickFocus);
    line->setAlignment(Qt::AlignCenter);
    line->setFixedWidth(line->fontMetrics().horizontalAdvance(QString(digits + 3, u'0')));
    return line;
}

} // namespace

frmValor61::frmValor61(ValueBox &box, ValueBase base)
    : ModalForm(u"Zvdplus"_s),
      m_box(box),
      m_slider(new QSlider(Qt::Horizontal)),
      m_field(new ValueField),
      m_character(formOfValue(u"Textval_1"_s, 4)),
      m_bits(formOfValue(u"Textval_2"_s, shownBits)) {
    setObjectName(u"frmValor61"_s);
    layout()->setSizeConstraint(QLayout::SetFixedSize);
    add(textLabel(u"Labeval_0"_s, box.prompt));
    m_slider->setObjectName(u"Sliderval"_s);
    m_slider->setAccessibleName(box.prompt);
    m_slider->setRange(0, box.maximum);
    m_slider->setPageStep(std::max(box.maximum / 250 * 5, 1));
    add(m_slider, 55);
    addForms();
    if (!box.timeBases.isEmpty())
        addTimeBases();

    m_field->setBase(base);
    Actualizavalor(box.value);
    const ValueLimits limits = ValueLimits::ofNumber(box.maximum);
    m_field->present(box.value, limits);
    m_field->setFocus();
    m_field->field->selectAll();

    connect(m_field->field->lineEdit(), &QLineEdit::textEdited, this, [this](const QString &text) {
        const int typed = typedValue(text, m_field->base());
        m_isCut = !isTypedWhole(text, m_field->base()) || typed > m_box.maximum
                  || typed < -(m_box.maximum + 1) / 2;
    });
    connect(m_field->field, &StepField::stepped, this, [this] { m_isCut = false; });
    connect(m_slider, &QSlider::valueChanged, this, [this](int value) {
        m_isCut = false;
        m_field->take(value);
    });
    connect(m_field->field->lineEdit(), &QLineEdit::textChanged, this, [=, this] {
        // An emptied field is left to be typed into, and so is a sign. A number above the range is
        // corrected.
        if (m_field->typed() > m_box.maximum)
            m_field->finish();
        Actualizavalor(limits.validated(m_field->typed()));
    });
}

void frmValor61::accept() {
    if (!std::exchange(m_isCut, false))
        return ModalForm::accept();
    object(wholeNumberWanted(m_box.maximum), m_field->field->lineEdit());
}

ValueBase frmValor61::base() const {
    return m_field->base();
}

void frmValor61::addForms() {
    m_field->setObjectName(u"Textval_0"_s);
    auto *forms = new QGridLayout;
    add(forms);
    forms->setVerticalSpacing(0);
    forms->setColumnStretch(0, 1);
    const std::pair<QWidget *, QString> columns[] = {
        {m_field, u"Valor Numérico"_s}, {m_character, u"Ascii"_s}, {m_bits, u"Valor en Binario"_s}};
    int column = 0;
    for (const auto &[field, caption] : columns) {
        (field == m_field ? m_field->field : field)->setAccessibleName(caption);
        forms->addWidget(field, 0, column);
        forms->addWidget(textLabel(u"Labeval_"_s + decimal(column + 1), caption, 0.9), 1, column,
                         Qt::AlignHCenter);
        ++column;
    }
}

void frmValor61::addTimeBases() {
    constexpr int inColumn = 4;
    auto *group = new QGroupBox(u"Seleccione la Base de Tiempo"_s);
    auto *places = new QGridLayout(group);
    for (int clock = 0; clock < m_box.timeBases.size(); ++clock) {
        if (m_box.timeBases[clock].isEmpty() && clock != m_box.timeBase)
            continue;
        auto *button = new QRadioButton(plainCaption(m_box.timeBases[clock]));
        button->setObjectName(u"Optionval_"_s + decimal(clock));
        button->setChecked(clock == m_box.timeBase);
        connect(button, &QRadioButton::toggled, this, [=, this](bool on) {
            if (on)
                m_box.timeBase = clock;
        });
        places->addWidget(button, clock % inColumn, clock / inColumn);
    }
    add(group);
}

void frmValor61::Actualizavalor(int value) {
    constexpr int deleteCode = 127;
    m_box.value = value;
    const QSignalBlocker silent(m_slider);
    m_slider->setValue(value);
    m_character->setText(value == deleteCode ? QString(QChar(value)) : Chrc(value));
    m_bits->setText(
        QString::number(twosComplement(value, shownBits), 2).rightJustified(shownBits, u'0'));
}
