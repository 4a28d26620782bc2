#include "widgets/desktop_prompts.h"

#include "platform/boxes.h"
#include "widgets/entry_fields.h"
#include "widgets/file_dialog.h"
#include "widgets/frminput61.h"
#include "widgets/frmlist.h"
#include "widgets/frmvalor61.h"
#include "widgets/options_form.h"
#include "widgets/plain_text_box.h"
#include "widgets/second_click.h"
#include "widgets/value_converter.h"

#include <QApplication>
#include <QLabel>
#include <QLineEdit>
#include <QMenu>
#include <QMessageBox>
#include <QPushButton>
#include <QScreen>

namespace {

using Answer = Prompts::Answer;
using Buttons = Prompts::Buttons;
using Icon = Prompts::Icon;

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

class MessageBox : public QMessageBox {
public:
    using QMessageBox::QMessageBox;

    bool aside = false;

private:
    /// Sheets have their names and blocks at the left. The box has its size only now.
    void showEvent(QShowEvent *event) override {
        QMessageBox::showEvent(event);
        if (!aside || !parentWidget())
            return;
        const QRect room = parentWidget()->window()->geometry();
        move(room.right() - width(), room.center().y() - height() / 2);
    }
};

// --- Menus

using ItemsByAction = QHash<const QAction *, const Prompts::Item *>;

/// A long menu stands in columns. When those are wider than the screen, it scrolls instead.
void fitOnScreen(QMenu &menu) {
    if (menu.sizeHint().width() >= menu.screen()->availableGeometry().width())
        menu.setStyleSheet(u"QMenu { menu-scrollable: 1; }"_s);
}

void fillMenu(QMenu &menu, const QList<Prompts::Item> &items, ItemsByAction &itemOf) {
    QObject::connect(&menu, &QMenu::aboutToShow, [&menu] { fitOnScreen(menu); });
    for (const Prompts::Item &item : items) {
        const QString text = plainCaption(item.text);
        QAction *action = nullptr;
        if (item.text == u"-") {
            action = menu.addSeparator();
        } else if (item.items.isEmpty()) {
            action = menu.addAction(text);
        } else {
            QMenu *submenu = menu.addMenu(text);
            fillMenu(*submenu, item.items, itemOf);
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
    MessageBox box(messageIcon(message.icon), message.caption, message.text, set.shown,
                   askingWindow());
    box.aside = message.aside;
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
    ModalForm form(input.caption);
    auto *prompt = new QLabel(input.prompt);
    prompt->setTextFormat(Qt::PlainText);
    form.add(prompt);
    if (input.manyLines) {
        auto *editor = new PlainTextBox(input.proposal);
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
    keepToOneLine(*editor);
    editor->selectAll();
    form.add(editor);
    editor->setFocus();
    if (!form.isAccepted())
        return {};
    return editor->text();
}

bool DesktopPrompts::fill(InputBox &box) {
    m_wideInput |= box.wide;
    return frmInput61(box, *this, m_wideInput).isAccepted();
}

bool DesktopPrompts::fill(ValueBox &box) {
    if (box.converts)
        return ValueConverter(box).isAccepted();
    frmValor61 form(box, m_valueBase);
    const bool accepted = form.isAccepted();
    if (accepted)
        m_valueBase = form.base();
    return accepted;
}

bool DesktopPrompts::fill(OptionsBox &box) {
    return OptionsForm(box).isAccepted();
}

int DesktopPrompts::pickFrom(const ListBox &box) {
    frmList form(box);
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
    fillMenu(menu, items, itemOf);
    if (menu.isEmpty())
        return nullptr;
    const ArrowPointer arrow;
    const SecondClick secondClick(menu);
    return itemOf.value(menu.exec(m_menuPlace.onScreen()));
}
