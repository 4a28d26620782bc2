#include "editor/dialog/control_view.h"

#include "dialogs/framework/dialogo61.h"
#include "editor/dialog/character_cells_view.h"
#include "editor/dialog/dialog_grid.h"
#include "platform/numbers.h"
#include "widgets/entry_fields.h"
#include "widgets/labels.h"
#include "workbench/workbench.h"

#include <QCheckBox>
#include <QHBoxLayout>
#include <QKeyEvent>
#include <QLineEdit>
#include <QPushButton>
#include <QRadioButton>
#include <QToolButton>

namespace {

void presentLine(QLineEdit &line, const QString &text) {
    if (line.text() == text)
        return;
    const QSignalBlocker silent(line);
    line.setText(text);
    if (!line.hasFocus())
        line.setCursorPosition(0);
}

ControlView textView(const Control &control, Dialogo61 &dialogo) {
    auto *line = new QLineEdit;
    keepToOneLine(*line);
    const auto typing = std::make_shared<bool>(false);
    const auto finish = [typing, &dialogo, name = control.name()] {
        const Control *typed = dialogo.control(name);
        if (!std::exchange(*typing, false) || !typed || !typed->afterTyping)
            return false;
        dialogo.finishTyping(name);
        return true;
    };
    QObject::connect(line, &QLineEdit::textChanged, line,
                     [typing, &dialogo, name = control.name()](const QString &text) {
                         *typing = true;
                         dialogo.type(name, text);
                     });
    QObject::connect(line, &QLineEdit::editingFinished, line, finish);
    const auto present = [line](const Control &now) {
        presentLine(*line, now.text);
        line->setToolTip(now.isLabelled ? QString() : now.text.toHtmlEscaped());
        if (now.isReadOnly == line->isReadOnly())
            return;
        line->setReadOnly(now.isReadOnly);
        QPalette colours;
        if (now.isReadOnly)
            colours.setBrush(QPalette::Base, colours.window());
        line->setPalette(colours);
    };
    return {.widget = line, .needsLabel = true, .present = present, .finish = finish};
}

ControlView comboView(const Control &control, Dialogo61 &dialogo) {
    auto *box = new ChoiceBox(dialogo.workbench().prompts);
    QObject::connect(box, &QComboBox::currentIndexChanged, box,
                     [&dialogo, name = control.name()](int at) { dialogo.set(name, at); });
    return {.widget = box, .needsLabel = true, .present = [box](const Control &now) {
                box->offer(now.items, now.number, now.text);
            }};
}

/// An arrow chooses the option that it goes to. Qt does that only in groups of its own.
class OptionButton : public QRadioButton {
protected:
    void keyPressEvent(QKeyEvent *event) override {
        QRadioButton::keyPressEvent(event);
        auto *reached = qobject_cast<QRadioButton *>(window()->focusWidget());
        if (reached && reached != this && !reached->isChecked())
            reached->click();
    }
};

ControlView buttonView(QAbstractButton *button, const Control &control, Dialogo61 &dialogo) {
    if (control.kind == Tipocontrol::CHK)
        QObject::connect(button, &QAbstractButton::toggled, button,
                         [&dialogo, name = control.name()](bool on) { dialogo.set(name, on); });
    else
        QObject::connect(button, &QAbstractButton::clicked, button,
                         [&dialogo, name = control.name()] { dialogo.press(name); });
    button->setAutoExclusive(false); // the description says which options are on
    return {.widget = button, .present = [button](const Control &now) {
                const QSignalBlocker silent(button);
                button->setText(plainCaption(now.caption));
                button->setChecked(now.number != 0);
            }};
}

ControlView labelView() {
    QLabel *label = textLabel({}, {});
    return {.widget = label,
            .present = [label](const Control &now) { label->setText(now.caption); }};
}

ControlView valueView(const Control &control, Dialogo61 &dialogo) {
    auto *row = new ValueField;
    row->baseSwitch->setObjectName(u"Commvaldlg_"_s + decimal(control.index));
    QObject::connect(row, &ValueField::valueChanged, row,
                     [&dialogo, name = control.name()](int value) { dialogo.set(name, value); });
    const auto present = [row](const Control &now) {
        row->present(now.number, now.limits);
        row->baseSwitch->setHidden(!now.hasBase);
        row->field->setAccessibleName(now.caption);
    };
    return {.widget = row, .needsLabel = true, .present = present, .finish = [row] {
                return row->finish();
            }};
}

/// Shows the name of a list field. The keys that open a drop-down open its menu.
class ChosenName : public QLineEdit {
public:
    ChosenName(Dialogo61 &dialogo, QString control)
        : m_dialogo(dialogo), m_control(std::move(control)) {
        setReadOnly(true);
    }

protected:
    void keyPressEvent(QKeyEvent *event) override {
        const bool plain = !(event->modifiers() & ~Qt::KeypadModifier);
        if (plain && (event->key() == Qt::Key_Delete || event->key() == Qt::Key_Backspace))
            m_dialogo.clear(m_control);
        else if (event->key() == Qt::Key_Space || event->key() == Qt::Key_Down)
            m_dialogo.press(m_control);
        else
            QLineEdit::keyPressEvent(event);
    }

private:
    Dialogo61 &m_dialogo;
    QString m_control;
};

ControlView listView(const Control &control, Dialogo61 &dialogo) {
    auto *row = new QWidget;
    auto *name = new ChosenName(dialogo, control.name());
    auto *button = new QToolButton;
    button->setObjectName(u"Commlstdlg_"_s + decimal(control.index));
    button->setText(u"…"_s);
    button->setFocusPolicy(Qt::NoFocus);
    button->setSizePolicy(QSizePolicy::Fixed, QSizePolicy::Preferred);
    auto *line = new QHBoxLayout(row);
    line->setContentsMargins({});
    line->setSpacing(2);
    line->addWidget(name);
    line->addWidget(button);
    row->setFocusProxy(name);
    QObject::connect(button, &QToolButton::clicked, row, [name, &dialogo, field = control.name()] {
        name->setFocus();
        dialogo.press(field);
    });
    return {.widget = row, .needsLabel = true, .present = [name, button](const Control &now) {
                presentLine(*name, now.text);
                const QFontMetrics metrics = name->fontMetrics();
                name->setMinimumWidth(metrics.horizontalAdvance(now.text) + metrics.height());
                name->setAccessibleName(now.caption);
                button->setAccessibleName(u"Elegir: "_s + now.caption);
            }};
}

ControlView gridView(const Control &control, Dialogo61 &dialogo) {
    auto *grid = new DialogGrid;
    QObject::connect(grid, &DialogGrid::chosen, grid,
                     [&dialogo, name = control.name()](int row, int column) {
                         dialogo.pressCell(name, row, column);
                     });
    return {.widget = grid, .present = [grid](const Control &now) { grid->present(now.grid); }};
}

ControlView displayView(const Control &control, Dialogo61 &dialogo) {
    auto *cells = new CharacterCellsView;
    QObject::connect(cells, &CharacterCellsView::cellPressed, cells,
                     [&dialogo, name = control.name()](int cell) { dialogo.set(name, cell); });
    QObject::connect(
        cells, &CharacterCellsView::keyPressed, cells,
        [&dialogo, name = control.name()](const CellKey &key) { dialogo.pressKey(name, key); });
    return {.widget = cells,
            .present = [cells](const Control &now) { cells->present(now.display); }};
}

ControlView viewOfKind(const Control &control, Dialogo61 &dialogo) {
    switch (control.kind) {
    case Tipocontrol::TXT:
        return textView(control, dialogo);
    case Tipocontrol::CMB:
        return comboView(control, dialogo);
    case Tipocontrol::CHK:
        return buttonView(new QCheckBox, control, dialogo);
    case Tipocontrol::OPT:
        return buttonView(new OptionButton, control, dialogo);
    case Tipocontrol::VLR:
        return valueView(control, dialogo);
    case Tipocontrol::LST:
        return listView(control, dialogo);
    case Tipocontrol::ORD:
    case Tipocontrol::CMD:
        return buttonView(new QPushButton, control, dialogo);
    case Tipocontrol::GRD:
        return gridView(control, dialogo);
    case Tipocontrol::DSP:
        return displayView(control, dialogo);
    case Tipocontrol::LBL:
        break;
    }
    return labelView();
}

} // namespace

ControlView makeControlView(const Control &control, Dialogo61 &dialogo) {
    ControlView view = viewOfKind(control, dialogo);
    view.widget->setObjectName(control.name());
    view.present = [widget = view.widget, ofKind = view.present](const Control &now) {
        widget->setAccessibleName(now.caption);
        widget->setEnabled(now.isEnabled);
        ofKind(now);
    };
    view.present(control);
    return view;
}
