#include "widgets/frminput61.h"

#include "model/program/input_boxes.h"
#include "platform/boxes.h"
#include "platform/character_names.h"
#include "platform/numbers.h"
#include "platform/text.h"
#include "widgets/entry_fields.h"
#include "widgets/labels.h"

#include <QCheckBox>
#include <QFormLayout>
#include <QLineEdit>
#include <QPushButton>
#include <QRadioButton>

namespace {

/// "Ox41 : A"
QString asCharacter(int value) {
    constexpr int asciiCodes = 128;
    const QString digits = u"Ox"_s + hexadecimal(value);
    return value < asciiCodes ? digits + u" : "_s + Chrc(value & (asciiCodes - 1)) : digits;
}

} // namespace

frmInput61::frmInput61(InputBox &box, Prompts &prompts, bool wide)
    : ModalForm(u"Zvdplus"_s), m_box(box), m_prompts(prompts), m_rows(new QFormLayout) {
    setObjectName(u"frmInput61"_s);
    layout()->setSizeConstraint(QLayout::SetFixedSize);
    add(textLabel(u"Labelinput"_s, box.prompt));
    QWidget *answer = addAnswer(wide ? 85 : 50);
    addOptions();
    add(m_rows);
    if (box.number)
        addNumber();
    if (box.line)
        addLine();
    if (box.list)
        addList(answer);
    addButtons();
    (box.number && box.number->first ? m_number : answer)->setFocus(Qt::TabFocusReason);
}

QWidget *frmInput61::addAnswer(int charactersWide) {
    const auto take = [this](const QString &text) { m_box.text = text; };
    QWidget *answer = nullptr;
    if (!m_box.answers) {
        auto *line = new QLineEdit(m_box.text);
        keepToOneLine(*line);
        line->selectAll();
        connect(line, &QLineEdit::textChanged, this, take);
        answer = line;
    } else if (m_box.onlyAnswers) {
        auto *choice = new ChoiceBox(m_prompts);
        choice->offer(*m_box.answers, int(m_box.answers->indexOf(m_box.text)), m_box.text);
        connect(choice, &QComboBox::currentTextChanged, this, take);
        answer = choice;
    } else {
        auto *combo = new QComboBox;
        combo->setEditable(true);
        combo->setCompleter(nullptr); // it would make a known name of the start of a new one
        combo->setInsertPolicy(QComboBox::NoInsert);
        combo->addItems(*m_box.answers);
        combo->setCurrentIndex(-1);
        combo->setEditText(m_box.text);
        keepToOneLine(*combo->lineEdit());
        connect(combo, &QComboBox::editTextChanged, this, take);
        answer = combo;
    }
    answer->setObjectName(m_box.answers ? u"Comboinput"_s : u"Textinput"_s);
    answer->setAccessibleName(m_box.prompt);
    add(answer, charactersWide);
    return answer;
}

void frmInput61::addOptions() {
    if (m_box.options.isEmpty())
        return;
    auto *line = new QHBoxLayout;
    add(line);
    for (int option = 0; option < m_box.options.size(); ++option) {
        auto *button = new QRadioButton(m_box.options[option]);
        button->setObjectName(u"Optioninput_"_s + decimal(option));
        button->setChecked(option == m_box.option);
        connect(button, &QRadioButton::toggled, this, [=, this](bool on) {
            if (on)
                m_box.option = option;
        });
        line->addWidget(button);
    }
    if (m_box.fixedCheck.isEmpty())
        return;
    auto *check = new QCheckBox(m_box.fixedCheck);
    check->setObjectName(u"Checklong"_s);
    check->setChecked(true);
    check->setEnabled(false);
    line->addWidget(check);
}

void frmInput61::addNumber() {
    InputBox::Number &number = *m_box.number;
    m_number = new StepField;
    addRow(u"Textval"_s, number.caption, m_number);
    QLineEdit *line = m_number->lineEdit();
    connect(line, &QLineEdit::textChanged, this,
            [&number](const QString &text) { number.value = typedOver(number.written, text); });
    connect(m_number, &StepField::stepped, this, [line, &number](bool up) {
        if (up ? number.value < number.highest : number.value > 0)
            line->setText(writtenLike(number.written, number.value + (up ? 1 : -1)));
    });
    if (number.withCharacter) {
        QLabel *character = textLabel(u"Textchar"_s, {});
        m_rows->addRow(QString(), character);
        connect(line, &QLineEdit::textChanged, this,
                [character, &number] { character->setText(asCharacter(number.value)); });
    }
    line->setText(number.written.isEmpty() ? decimal(number.value) : number.written);
    line->selectAll();
}

void frmInput61::addLine() {
    auto *line = new QLineEdit(m_box.line->text);
    line->setReadOnly(m_box.line->readOnly);
    line->setMinimumWidth(30 * fontMetrics().averageCharWidth());
    keepToOneLine(*line);
    connect(line, &QLineEdit::textChanged, this,
            [this](const QString &text) { m_box.line->text = text; });
    addRow(u"Textargum"_s, m_box.line->caption, line);
}

void frmInput61::addList(QWidget *answer) {
    InputBox::List &list = *m_box.list;
    auto *choice = new ChoiceBox(m_prompts);
    choice->offer(list.items, list.position, list.text());
    connect(choice, &QComboBox::currentIndexChanged, this, [this, &list](int at) {
        list.position = at;
        countInDecimal();
    });
    if (auto *answers = qobject_cast<QComboBox *>(answer); answers && !list.ofAnswers.isEmpty())
        connect(answers, &QComboBox::currentIndexChanged, this,
                [choice, &list](int at) { choice->setCurrentIndex(list.ofAnswers.value(at)); });
    addRow(u"Combobases"_s, list.caption, choice);
}

/// The number is a time from now on: who types 20 means 20 seconds, and not $20.
void frmInput61::countInDecimal() {
    if (!m_number || m_box.number->written.isEmpty())
        return;
    const QString typed = m_number->text();
    const int count =
        isTypedWhole(typed, ValueBase::Dec) ? writtenNumber(typed) : m_box.number->value;
    m_box.number->written.clear();
    m_number->lineEdit()->clear(); // the same digits are another number now
    m_number->lineEdit()->setText(decimal(count));
}

void frmInput61::addButtons() {
    if (m_box.buttons.isEmpty())
        return;
    auto *line = new QHBoxLayout;
    add(line);
    for (int key = 0; key < m_box.buttons.size(); ++key) {
        auto *button = new QPushButton(m_box.buttons[key]);
        button->setObjectName(u"Commandkey_"_s + decimal(key));
        button->setAutoDefault(false);
        connect(button, &QPushButton::clicked, this, [=, this] { m_box.pressed(key); });
        line->addWidget(button);
    }
}

void frmInput61::addRow(const QString &name, const QString &caption, QWidget *field) {
    field->setObjectName(name);
    field->setAccessibleName(caption);
    m_rows->addRow(caption, field);
}

void frmInput61::accept() {
    using Number = InputBox::Number;
    const auto base = [this] {
        return m_box.number->written.isEmpty() ? ValueBase::Dec : ValueBase::Hex;
    };
    if (!m_number
        || (isTypedWhole(m_number->text(), base()) && m_box.number->value >= Number::lowest
            && m_box.number->value <= Number::highest))
        return ModalForm::accept();
    object(u"El valor debe ser un número entero entre %1 y %2, sin punto ni "
           "coma.\nEn hexadecimal, con $"_s.arg(decimal(Number::lowest), decimal(Number::highest)),
           m_number->lineEdit());
}
