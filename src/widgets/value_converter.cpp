#include "widgets/value_converter.h"

#include "platform/boxes.h"
#include "platform/character_names.h"
#include "platform/numbers.h"
#include "platform/text.h"
#include "widgets/entry_fields.h"

#include <QFormLayout>
#include <QGroupBox>
#include <QLineEdit>
#include <QRadioButton>
#include <QSlider>

namespace {

constexpr int wordBits = 16, largestByte = 255;

int readDecimal(const QString &text) {
    return typedValue(text, ValueBase::Dec);
}

int readHexadecimal(const QString &text) {
    return typedValue(text, ValueBase::Hex);
}

int readBinary(const QString &text) {
    int value = 0;
    for (const QChar digit : right(trim(text), wordBits))
        value = value * 2 + std::max(digit.digitValue(), 0);
    return value;
}

const struct {
    int base;
    int (*read)(const QString &);
} numberForms[] = {{10, readDecimal}, {16, readHexadecimal}, {2, readBinary}};

QString digitsOf(int value, int base) {
    return upper(QString::number(value, base));
}

QLineEdit *named(QLineEdit *field, const QString &name, const QString &spoken) {
    field->setObjectName(name);
    field->setAccessibleName(spoken);
    field->setAlignment(Qt::AlignRight);
    return field;
}

} // namespace

ValueConverter::ValueConverter(ValueBox &box)
    : ModalForm(box.prompt),
      m_box(box),
      Slider1(new QSlider(Qt::Horizontal)),
      Textoascii(named(new QLineEdit, u"Textoascii"_s, u"Carácter"_s)) {
    setObjectName(u"frmProp61"_s);
    layout()->setSizeConstraint(QLayout::SetFixedSize);
    Slider1->setObjectName(u"Slider1"_s);
    Slider1->setAccessibleName(box.prompt);
    Slider1->setRange(box.minimum, box.maximum);
    Slider1->setPageStep(box.maximum > largestByte ? 1000 : 10);
    Slider1->setValue(box.value);
    add(Slider1, 50);
    auto *line = new QHBoxLayout;
    add(line);
    line->addLayout(makeForms(), 1);
    if (!box.timeBases.isEmpty())
        line->addWidget(makeClocks());

    Actualizaconversor();
    connect(Slider1, &QSlider::valueChanged, this, [this] {
        m_cut = nullptr;
        Actualizaconversor();
    });
    for (const Form form : {Decimal, Hexadecimal, Binary})
        connect(m_forms[form], &QLineEdit::textChanged, this, [=, this] { takeTyped(form); });
    for (const auto &[form, base] :
         {std::pair(Decimal, ValueBase::Dec), {Hexadecimal, ValueBase::Hex}})
        connect(m_forms[form], &QLineEdit::textEdited, this, [=, this](const QString &text) {
            const bool isCut = !isTypedWhole(text, base) || typedValue(text, base) > m_box.maximum;
            m_cut = isCut ? m_forms[form] : nullptr;
        });
    m_forms[Decimal]->setFocus();
    m_forms[Decimal]->selectAll();
}

void ValueConverter::accept() {
    if (QLineEdit *field = std::exchange(m_cut, nullptr))
        return object(wholeNumberWanted(m_box.maximum), field);
    ModalForm::accept();
}

QLayout *ValueConverter::makeForms() {
    auto *arrows = new StepField;
    arrows->setObjectName(u"VScroll1"_s);
    arrows->setAccessibleName(u"Decimal"_s);
    connect(arrows, &StepField::stepped, this,
            [this](bool up) { Slider1->setValue(Slider1->value() + (up ? 1 : -1)); });
    m_forms = {named(arrows->lineEdit(), u"Textodecimal"_s, u"Decimal"_s),
               named(new QLineEdit, u"Textohex"_s, u"Hexadecimal"_s),
               named(new QLineEdit, u"Textobinario"_s, u"Binario"_s)};
    const auto widthOf = [this](int digits) {
        return fontMetrics().horizontalAdvance(QString(digits + 3, u'0'));
    };
    Textoascii->setReadOnly(true);
    Textoascii->setFocusPolicy(Qt::ClickFocus);
    Textoascii->setFixedWidth(widthOf(4));
    m_forms[Binary]->setMinimumWidth(widthOf(wordBits));

    auto *pair = new QHBoxLayout;
    pair->addWidget(Textoascii);
    pair->addWidget(m_forms[Binary]);
    auto *forms = new QFormLayout;
    forms->addRow(u"Asc / Bin"_s, pair);
    forms->addRow(u"Decimal"_s, arrows);
    forms->addRow(u"Hex_16"_s, m_forms[Hexadecimal]);
    return forms;
}

/// A clock without a name does not exist.
QWidget *ValueConverter::makeClocks() {
    auto *frame = new QGroupBox(u"RELOJES"_s);
    auto *column = new QVBoxLayout(frame);
    for (int clock = 0; clock < m_box.timeBases.size(); ++clock) {
        if (m_box.timeBases[clock].isEmpty())
            continue;
        auto *option = new QRadioButton(plainCaption(m_box.timeBases[clock]));
        option->setObjectName(u"Option1_"_s + decimal(clock + 1));
        option->setChecked(clock == m_box.timeBase);
        connect(option, &QRadioButton::toggled, this, [=, this](bool on) {
            if (on)
                m_box.timeBase = clock;
        });
        column->addWidget(option);
    }
    column->addStretch();
    return frame;
}

void ValueConverter::takeTyped(Form form) {
    const auto &[base, read] = numberForms[form];
    const int value = read(m_forms[form]->text());
    const QSignalBlocker silentField(m_forms[form]), silentSlider(Slider1);
    if (value > m_box.maximum)
        m_forms[form]->setText(digitsOf(m_box.maximum, base));
    Slider1->setValue(ValueLimits::ofNumber(m_box.maximum).validated(value));
    Actualizaconversor(form);
}

void ValueConverter::Actualizaconversor(Form typed) {
    m_box.value = Slider1->value();
    for (const Form form : {Decimal, Hexadecimal, Binary}) {
        if (form == typed)
            continue;
        const QString digits = digitsOf(m_box.value, numberForms[form].base);
        const QSignalBlocker silent(m_forms[form]);
        m_forms[form]->setText(form == Binary ? digits.rightJustified(wordBits, u'0') : digits);
    }
    Textoascii->setText(Chrc(m_box.value));
}
