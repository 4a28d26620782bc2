#include "widgets/desktop_prompts.h"

#include "widgets/file_dialog.h"

#include <QApplication>
#include <QDialogButtonBox>
#include <QKeyEvent>
#include <QLabel>
#include <QLineEdit>
#include <QListWidget>
#include <QMainWindow>
#include <QMenu>
#include <QMessageBox>
#include <QPlainTextEdit>
#include <QPushButton>
#include <QVBoxLayout>

namespace {

using Answer = Prompts::Answer;
using Buttons = Prompts::Buttons;
using Icon = Prompts::Icon;

/// The window that a question belongs to, also while the user is in another program.
QWidget *askingWindow() {
    for (QWidget *window : {QApplication::activeModalWidget(), QApplication::activeWindow()})
        if (window)
            return window;
    for (QWidget *window : QApplication::topLevelWidgets())
        if (window->isVisible() && qobject_cast<QMainWindow *>(window))
            return window;
    return nullptr;
}

/// Keeps the hourglass of the work behind a question away from the question.
class ArrowPointer {
public:
    ArrowPointer() : m_waiting(QApplication::overrideCursor()) {
        if (m_waiting)
            QApplication::setOverrideCursor(Qt::ArrowCursor);
    }
    ~ArrowPointer() {
        if (m_waiting)
            QApplication::restoreOverrideCursor();
    }
    Q_DISABLE_COPY_MOVE(ArrowPointer)

private:
    bool m_waiting;
};

// --- Message boxes

struct Button {
    QMessageBox::StandardButton button;
    Answer answer;
    QStringView text;
};
constexpr Button buttons[] = {
    {QMessageBox::Ok, Answer::Ok, u"Aceptar"},
    {QMessageBox::Yes, Answer::Yes, u"&Sí"},
    {QMessageBox::No, Answer::No, u"&No"},
    {QMessageBox::Cancel, Answer::Cancel, u"Cancelar"},
};

struct ButtonSet {
    QMessageBox::StandardButtons shown;
    QMessageBox::StandardButton onEnter, onEscape;
};
ButtonSet buttonSet(Buttons set) {
    switch (set) {
    case Buttons::Ok:
        break;
    case Buttons::OkCancel:
        return {QMessageBox::Ok | QMessageBox::Cancel, QMessageBox::Ok, QMessageBox::Cancel};
    case Buttons::YesNo:
        return {QMessageBox::Yes | QMessageBox::No, QMessageBox::Yes, QMessageBox::No};
    case Buttons::YesNoCancel:
        return {QMessageBox::Yes | QMessageBox::No | QMessageBox::Cancel, QMessageBox::Yes,
                QMessageBox::Cancel};
    }
    return {QMessageBox::Ok, QMessageBox::Ok, QMessageBox::Ok};
}

QMessageBox::Icon messageIcon(Icon icon) {
    switch (icon) {
    case Icon::None:
        break;
    case Icon::Information:
        return QMessageBox::Information;
    case Icon::Exclamation:
        return QMessageBox::Warning;
    case Icon::Question:
        return QMessageBox::Question;
    case Icon::Critical:
        return QMessageBox::Critical;
    }
    return QMessageBox::NoIcon;
}

// --- Dialogs for a text and for a list

/// One column of controls above "Aceptar" and "Cancelar".
class Form : public QDialog {
public:
    explicit Form(const QString &caption) : QDialog(askingWindow()) {
        setWindowTitle(caption);
        m_accept->setText(u"Aceptar"_s);
        m_buttons->button(QDialogButtonBox::Cancel)->setText(u"Cancelar"_s);
        m_column->addWidget(m_buttons);
        connect(m_buttons, &QDialogButtonBox::accepted, this, &QDialog::accept);
        connect(m_buttons, &QDialogButtonBox::rejected, this, &QDialog::reject);
    }

    void add(QWidget *control, int charactersWide = 45) {
        control->setMinimumWidth(charactersWide * fontMetrics().averageCharWidth());
        m_column->insertWidget(m_column->count() - 1, control);
    }

    bool isAccepted() {
        const ArrowPointer arrow;
        return exec() == Accepted;
    }

private:
    QVBoxLayout *m_column = new QVBoxLayout(this);
    QDialogButtonBox *m_buttons =
        new QDialogButtonBox(QDialogButtonBox::Ok | QDialogButtonBox::Cancel);

protected:
    QPushButton *m_accept = m_buttons->button(QDialogButtonBox::Ok);
};

/// A list that shrinks to the items that hold what is typed; the arrow keys move in it meanwhile.
class PickForm : public Form {
public:
    PickForm(const QStringList &items, const QString &caption) : Form(caption) {
        m_filter->setPlaceholderText(u"Buscar"_s);
        m_filter->setAccessibleName(u"Buscar"_s);
        m_list->setAccessibleName(caption);
        m_filter->setClearButtonEnabled(true);
        m_filter->installEventFilter(this);
        m_list->setUniformItemSizes(true);
        m_list->setSizeAdjustPolicy(QListWidget::AdjustToContents);
        m_list->addItems(items);
        add(m_filter);
        add(m_list);
        m_filter->setFocus();
        connect(m_filter, &QLineEdit::textChanged, this, &PickForm::showMatches);
        connect(m_list, &QListWidget::itemDoubleClicked, this, &QDialog::accept);
        showMatches({});
    }

    int row() const { return m_list->currentRow(); }

protected:
    bool eventFilter(QObject *watched, QEvent *event) override {
        if (event->type() == QEvent::KeyPress) {
            switch (static_cast<QKeyEvent *>(event)->key()) {
            case Qt::Key_Up:
            case Qt::Key_Down:
            case Qt::Key_PageUp:
            case Qt::Key_PageDown:
                return QCoreApplication::sendEvent(m_list, event);
            }
        }
        return Form::eventFilter(watched, event);
    }

private:
    void showMatches(const QString &typed) {
        int first = -1;
        for (int row = m_list->count() - 1; row >= 0; --row) {
            const bool matches = m_list->item(row)->text().contains(typed, Qt::CaseInsensitive);
            m_list->setRowHidden(row, !matches);
            if (matches)
                first = row;
        }
        if (row() < 0 || m_list->isRowHidden(row()))
            m_list->setCurrentRow(first);
        m_accept->setEnabled(first >= 0);
    }

    QLineEdit *m_filter = new QLineEdit;
    QListWidget *m_list = new QListWidget;
};

// --- Menus

using ItemsByAction = QHash<const QAction *, const Prompts::Item *>;

void fill(QMenu &menu, const QList<Prompts::Item> &items, ItemsByAction &itemOf) {
    for (const Prompts::Item &item : items) {
        const QString text = QString(item.text).replace(u'&', u"&&"_s);
        QAction *action = nullptr;
        if (item.text == u"-") {
            action = menu.addSeparator();
        } else if (item.items.isEmpty()) {
            action = menu.addAction(text);
        } else {
            QMenu *submenu = menu.addMenu(text);
            fill(*submenu, item.items, itemOf);
            action = submenu->menuAction();
        }
        action->setVisible(item.shown);
        action->setEnabled(item.enabled);
        action->setCheckable(item.checked);
        action->setChecked(item.checked);
        itemOf.insert(action, &item);
    }
}

} // namespace

Prompts::Answer DesktopPrompts::message(const Message &message) {
    const ButtonSet set = buttonSet(message.buttons);
    QMessageBox box(messageIcon(message.icon), message.caption, message.text, set.shown,
                    askingWindow());
    box.setTextFormat(Qt::PlainText);
    for (const Button &button : buttons)
        if (QAbstractButton *shown = box.button(button.button))
            shown->setText(button.text.toString());
    box.setDefaultButton(message.cautious ? set.onEscape : set.onEnter);
    box.setEscapeButton(set.onEscape);

    const ArrowPointer arrow;
    box.exec();
    const auto pressed =
        box.clickedButton() ? box.standardButton(box.clickedButton()) : set.onEscape;
    return std::find_if(std::begin(buttons), std::end(buttons),
                        [&](const Button &button) { return button.button == pressed; })
        ->answer;
}

std::optional<QString> DesktopPrompts::input(const Input &input) {
    Form form(input.caption);
    auto *prompt = new QLabel(input.prompt);
    prompt->setTextFormat(Qt::PlainText);
    form.add(prompt);
    if (input.manyLines) {
        auto *editor = new QPlainTextEdit(input.proposal);
        editor->setAccessibleName(input.prompt);
        editor->setTabChangesFocus(true);
        form.add(editor, 80);
        editor->setFocus();
        if (!form.isAccepted())
            return {};
        return editor->toPlainText().replace(u'\n', u"\r\n"_s);
    }
    auto *editor = new QLineEdit(input.proposal);
    editor->setAccessibleName(input.prompt);
    editor->selectAll();
    form.add(editor);
    editor->setFocus();
    if (!form.isAccepted())
        return {};
    return editor->text();
}

int DesktopPrompts::pick(const QStringList &items, const QString &caption) {
    PickForm form(items, caption);
    return form.isAccepted() ? form.row() : -1;
}

QString DesktopPrompts::openFile(const File &file) {
    const ArrowPointer arrow;
    return FileDialog(*this, file, QFileDialog::AcceptOpen, askingWindow()).choose();
}

QString DesktopPrompts::saveFile(const File &file) {
    const ArrowPointer arrow;
    return FileDialog(*this, file, QFileDialog::AcceptSave, askingWindow()).choose();
}

const Prompts::Item *DesktopPrompts::chooseItem(const QList<Item> &items) {
    QMenu menu(askingWindow());
    ItemsByAction itemOf;
    fill(menu, items, itemOf);
    if (menu.isEmpty())
        return nullptr;
    const ArrowPointer arrow;
    return itemOf.value(menu.exec(QCursor::pos()));
}
