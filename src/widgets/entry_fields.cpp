#include "widgets/entry_fields.h"

#include "platform/prompts.h"
#include "platform/text.h"

#include <QHBoxLayout>
#include <QKeyEvent>
#include <QLineEdit>
#include <QStyleOptionComboBox>
#include <QToolButton>
#include <QValidator>
#include <QWheelEvent>

#include <utility>

namespace {

class OneLineValidator : public QValidator {
public:
    using QValidator::QValidator;
    State validate(QString &text, int &cursor) const override {
        const auto breaks = [](QChar each) { return QStringView(u"\t\r\n").contains(each); };
        cursor -= int(std::ranges::count_if(QStringView(text).left(cursor), breaks));
        text.removeIf(breaks);
        return Acceptable;
    }
};

} // namespace

void keepToOneLine(QLineEdit &line) {
    line.setValidator(new OneLineValidator(&line));
}

QString plainCaption(QString caption) {
    return caption.replace(u'&', u"&&"_s);
}

// --- ChoiceBox

ChoiceBox::ChoiceBox(Prompts &prompts) : m_prompts(prompts) {
    setSizePolicy(QSizePolicy::Minimum, QSizePolicy::Fixed);
    setFocusPolicy(Qt::StrongFocus);
    connect(this, &QComboBox::currentIndexChanged, this, [this] { m_text = currentText(); });
}

void ChoiceBox::offer(const QStringList &items, int position, const QString &text) {
    const QSignalBlocker silent(this);
    if (items != m_items) {
        m_items = items;
        clear();
        addItems(items);
        updateGeometry();
    }
    setCurrentIndex(position);
    m_text = text;
    update();
}

/// Qt's own way to follow the items resizes the box behind the back of its layout.
QSize ChoiceBox::sizeHint() const {
    const QFontMetrics metrics = fontMetrics();
    const int widest = 45 * metrics.averageCharWidth();
    int width = metrics.horizontalAdvance(m_text);
    for (const QString &item : m_items)
        width = std::max(width, metrics.horizontalAdvance(item));
    QStyleOptionComboBox option;
    initStyleOption(&option);
    const QSize content(std::min(width, widest) + metrics.height() / 2, metrics.height() + 2);
    return style()->sizeFromContents(QStyle::CT_ComboBox, &option, content, this);
}

void ChoiceBox::initStyleOption(QStyleOptionComboBox *option) const {
    QComboBox::initStyleOption(option);
    option->currentText = m_text;
}

void ChoiceBox::keyPressEvent(QKeyEvent *event) {
    const QString typed = event->text().trimmed();
    if (!typed.isEmpty() && typed.front().isPrint())
        m_prompts.message({.text = u"Elija una de las Opciones Propuestas"_s});
    else if (event->key() == Qt::Key_Tab || event->key() == Qt::Key_Backtab)
        event->ignore(); // with Control it turns the page; Qt would search the items for it
    else
        QComboBox::keyPressEvent(event);
}

void ChoiceBox::wheelEvent(QWheelEvent *event) {
    if (hasFocus())
        QComboBox::wheelEvent(event);
    else
        event->ignore();
}

// --- StepField

StepField::StepField() {
    keepToOneLine(*lineEdit());
    setAccelerated(true);
    setFocusPolicy(Qt::StrongFocus);
}

QSize StepField::sizeHint() const {
    return QAbstractSpinBox::sizeHint() + QSize(fontMetrics().horizontalAdvance(u"00000000"_s), 0);
}

void StepField::stepBy(int steps) {
    for (int step = 0; step < std::abs(steps); ++step)
        emit stepped(steps > 0);
}

void StepField::wheelEvent(QWheelEvent *event) {
    if (hasFocus())
        QAbstractSpinBox::wheelEvent(event);
    else
        event->ignore();
}

// --- ValueField

QString wholeNumberWanted(int highest) {
    return u"El valor debe ser un número entero hasta %1,\nsin punto ni coma"_s.arg(highest);
}

ValueField::ValueField() : field(new StepField), baseSwitch(new QToolButton) {
    auto *line = new QHBoxLayout(this);
    line->setContentsMargins({});
    line->setSpacing(2);
    line->addWidget(field, 1);
    line->addWidget(baseSwitch);
    setFocusProxy(field);
    baseSwitch->setAccessibleName(u"Decimal o hexadecimal"_s);
    baseSwitch->setToolTip(baseSwitch->accessibleName());
    baseSwitch->setSizePolicy(QSizePolicy::Fixed, QSizePolicy::Preferred);
    setBase(ValueBase::Hex);
    baseSwitch->setMinimumWidth(baseSwitch->sizeHint().width()); // it stays when its text changes
    setBase(ValueBase::Dec);

    connect(field, &StepField::stepped, this,
            [this](bool up) { take(up ? m_limits.up(typed()) : m_limits.down(typed())); });
    connect(field, &StepField::editingFinished, this, &ValueField::finish);
    connect(baseSwitch, &QToolButton::clicked, this, [this] {
        finish();
        setBase(m_base == ValueBase::Dec ? ValueBase::Hex : ValueBase::Dec);
    });
}

/// The field may still have the focus, and finishes its editing when QWidget takes that away.
ValueField::~ValueField() {
    field->disconnect(this);
}

void ValueField::present(int value, const ValueLimits &limits) {
    m_limits = limits;
    if (std::exchange(m_value, value) != value)
        field->lineEdit()->setText(shownValue(value, m_base));
}

int ValueField::typed() const {
    return typedValue(field->text(), m_base);
}

bool ValueField::finish() {
    const int wanted = typed();
    const bool isWhole = isTypedWhole(field->text(), m_base);
    take(m_limits.validated(wanted));
    return m_value != wanted || !isWhole;
}

void ValueField::setBase(ValueBase base) {
    m_base = base;
    baseSwitch->setText(base == ValueBase::Dec ? u"Dec"_s : u"Hex"_s);
    field->lineEdit()->setText(shownValue(m_value, base));
}

void ValueField::take(int value) {
    field->lineEdit()->setText(shownValue(value, m_base));
    if (std::exchange(m_value, value) != value)
        emit valueChanged(value);
}
