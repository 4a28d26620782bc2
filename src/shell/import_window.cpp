#include "shell/import_window.h"

#include "platform/text.h"
#include "widgets/twips.h"
#include "widgets/window_size.h"

#include <QDialogButtonBox>
#include <QKeyEvent>
#include <QPushButton>
#include <QTreeWidget>
#include <QVBoxLayout>

namespace {

enum Column { Action, Part };

bool isTitle(const ImportRow &row) {
    return row.kind == ImportRow::Kind::Group || row.kind == ImportRow::Kind::Subgroup;
}
bool isPart(const ImportRow &row) {
    return row.kind != ImportRow::Kind::Gap && row.kind != ImportRow::Kind::Separator;
}

/// Without the code before a part, "372F-ESQUEMA", and the mark behind a title, "ESTADOS   .".
QString shownText(const ImportRow &row) {
    constexpr int code = 5, mark = 4;
    return isTitle(row) ? row.text.chopped(mark) : row.text.sliced(code);
}

} // namespace

ImportWindow::ImportWindow(Import &import, QWidget *parent)
    : QDialog(parent), m_import(import), m_list(new QTreeWidget) {
    setObjectName(u"Importacion"_s);
    setWindowTitle(u"Importar Segmentos"_s);
    m_list->setObjectName(u"Gridcfg"_s);
    m_list->setAccessibleName(u"Partes del otro programa"_s);
    m_list->setHeaderLabels({u"ACCION"_s, u"BLOQUE"_s});
    m_list->setRootIsDecorated(false);
    m_list->setUniformRowHeights(true);

    for (const ImportRow &row : m_import.rows) {
        auto *item = new QTreeWidgetItem(m_list);
        if (!isPart(row)) {
            item->setFlags(Qt::NoItemFlags);
            continue;
        }
        item->setText(Part, shownText(row));
        QFont font = m_list->font();
        font.setBold(isTitle(row));
        item->setFont(Part, font);
    }

    auto *buttons = new QDialogButtonBox;
    m_accept = buttons->addButton(u"Importar"_s, QDialogButtonBox::AcceptRole);
    m_accept->setObjectName(u"Commandimportar"_s);
    m_accept->setAutoDefault(false); // Enter belongs to the list
    buttons->addButton(u"Cancelar"_s, QDialogButtonBox::RejectRole)->setAutoDefault(false);

    auto *column = new QVBoxLayout(this);
    column->addWidget(m_list);
    column->addWidget(buttons);
    connect(buttons, &QDialogButtonBox::accepted, this, &QDialog::accept);
    connect(buttons, &QDialogButtonBox::rejected, this, &QDialog::reject);
    connect(m_list, &QTreeWidget::itemClicked, this, &ImportWindow::change);
    connect(m_list, &QTreeWidget::itemDoubleClicked, this, &ImportWindow::change);
    m_list->installEventFilter(this);
    m_list->setCurrentItem(m_list->topLevelItem(0));
    showModes();

    constexpr int width = 7500, height = 9000;
    resizeOnScreen(*this, {pixels(width), pixels(height)});
}

bool ImportWindow::eventFilter(QObject *watched, QEvent *event) {
    if (watched == m_list && event->type() == QEvent::KeyPress) {
        const int key = static_cast<QKeyEvent *>(event)->key();
        if (key == Qt::Key_Space || key == Qt::Key_Return || key == Qt::Key_Enter) {
            change(m_list->currentItem());
            return true;
        }
    }
    return QDialog::eventFilter(watched, event);
}

void ImportWindow::change(QTreeWidgetItem *item) {
    Seleccionaimportacion(m_import, m_list->indexOfTopLevelItem(item));
    showModes();
}

void ImportWindow::showModes() {
    bool any = false;
    for (int row = 0; row < m_import.rows.size(); ++row) {
        const ImportMode mode = m_import.rows[row].mode;
        m_list->topLevelItem(row)->setText(Action, nameOf(mode));
        any = any || mode != ImportMode::None;
    }
    m_accept->setEnabled(any);
}
