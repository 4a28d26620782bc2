#include "widgets/modal_form.h"

#include "platform/text.h"
#include "widgets/labels.h"

#include <QApplication>
#include <QDialogButtonBox>
#include <QLineEdit>
#include <QMainWindow>
#include <QPointer>
#include <QPushButton>
#include <QVBoxLayout>

QWidget *askingWindow() {
    // Between two boxes in a row no window is active yet: the second belongs where the first did.
    static QPointer<QWidget> last;
    for (QWidget *window : {QApplication::activeModalWidget(), QApplication::activeWindow()})
        if (window)
            return last = window;
    if (last && last->isVisible())
        return last;
    for (QWidget *window : QApplication::topLevelWidgets())
        if (window->isVisible() && qobject_cast<QMainWindow *>(window))
            return window;
    return nullptr;
}

ArrowPointer::ArrowPointer() : m_waiting(QApplication::overrideCursor()) {
    if (m_waiting)
        QApplication::setOverrideCursor(Qt::ArrowCursor);
}

ArrowPointer::~ArrowPointer() {
    if (m_waiting)
        QApplication::restoreOverrideCursor();
}

ModalForm::ModalForm(const QString &caption)
    : QDialog(askingWindow()), m_column(new QVBoxLayout(this)) {
    setWindowTitle(caption);
    auto *buttons = new QDialogButtonBox(QDialogButtonBox::Ok | QDialogButtonBox::Cancel);
    m_accept = buttons->button(QDialogButtonBox::Ok);
    m_accept->setText(u"Aceptar"_s);
    m_cancel = buttons->button(QDialogButtonBox::Cancel);
    m_cancel->setText(u"Cancelar"_s);
    m_column->addWidget(buttons);
    connect(buttons, &QDialogButtonBox::accepted, this, &QDialog::accept);
    connect(buttons, &QDialogButtonBox::rejected, this, &QDialog::reject);
}

void ModalForm::add(QWidget *control, int charactersWide) {
    control->setMinimumWidth(std::max(control->minimumSizeHint().width(),
                                      charactersWide * fontMetrics().averageCharWidth()));
    m_column->insertWidget(m_column->count() - 1, control);
}

void ModalForm::add(QLayout *line) {
    m_column->insertLayout(m_column->count() - 1, line);
}

bool ModalForm::isAccepted() {
    const ArrowPointer arrow;
    return exec() == Accepted;
}

void ModalForm::object(const QString &reason, QLineEdit *field) {
    if (!m_objection) {
        m_objection = textLabel(u"Labelrango"_s, reason, 1, true);
        add(m_objection);
    }
    field->setFocus();
    field->selectAll();
}
