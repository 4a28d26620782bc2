#include "editor/documents/record_grid.h"

#include "project/development_record.h"
#include "widgets/twips.h"
#include "workbench/edited.h"
#include "workbench/workbench.h"

#include <QHeaderView>
#include <QKeyEvent>
#include <QLabel>
#include <QLineEdit>
#include <QToolTip>

#include <algorithm>

RecordGrid::RecordGrid(Workbench &workbench)
    : m_workbench(workbench),
      m_corner(new QLabel(u"No"_s, this)),
      m_box(new QLineEdit(viewport())) {
    setObjectName(u"Griddev"_s);
    setAccessibleName(u"Registro del desarrollo"_s);
    setFrameShape(QFrame::NoFrame);
    setEditTriggers(NoEditTriggers);
    setSelectionMode(SingleSelection);
    setHorizontalScrollMode(ScrollPerPixel);
    setWordWrap(false);
    setCornerButtonEnabled(false);
    m_corner->setAlignment(Qt::AlignCenter);
    horizontalHeader()->setDefaultAlignment(Qt::AlignLeft | Qt::AlignVCenter);
    horizontalHeader()->setStretchLastSection(true);
    verticalHeader()->setSectionResizeMode(QHeaderView::Fixed);
    verticalHeader()->setDefaultSectionSize(m_box->sizeHint().height());

    m_box->setObjectName(u"Combodev"_s);
    m_box->setAccessibleName(u"Texto de la celda"_s);
    QPalette colors = m_box->palette();
    colors.setColor(QPalette::Base, QToolTip::palette().toolTipBase().color());
    colors.setColor(QPalette::Text, QToolTip::palette().toolTipText().color());
    m_box->setPalette(colors);
    m_box->hide();
    m_box->installEventFilter(this);

    connect(this, &QTableWidget::currentCellChanged, this, &RecordGrid::closeBox);
    connect(this, &QTableWidget::cellClicked, this, &RecordGrid::openBox);
    connect(horizontalHeader(), &QHeaderView::sectionResized, this, &RecordGrid::closeBox);
}

void RecordGrid::showStep(const RecordStep &step) {
    closeBox();
    m_step = &step;
    clear();
    setRowCount(RecordStep::lines);
    setColumnCount(int(step.columns.size()));
    for (int column = 0; column < columnCount(); ++column) {
        const auto &[caption, width] = step.columns[column];
        setHorizontalHeaderItem(column, new QTableWidgetItem(caption));
        setColumnWidth(column,
                       std::max(pixels(width), horizontalHeader()->sectionSizeHint(column)));
    }
    Cargapaso();
    setCurrentCell(0, 0);
}

void RecordGrid::Cargapaso() {
    Sistema61 &sistema = m_workbench.open.sistema;
    copyFunctions(sistema);
    for (int row = 0; row < rowCount(); ++row)
        for (int column = 0; column < columnCount(); ++column)
            setItem(row, column,
                    new QTableWidgetItem(sistema.Ambiente(m_step->firstCell + column, row + 1)));
}

void RecordGrid::updateGeometries() {
    QTableWidget::updateGeometries();
    m_corner->setGeometry(0, 0, verticalHeader()->width(), horizontalHeader()->height());
}

// --- The box

void RecordGrid::openBox() {
    storeTyped();
    scrollToItem(currentItem());
    m_boxRow = currentRow();
    m_boxColumn = currentColumn();
    placeBox();
    m_box->setText(currentItem()->text());
    m_box->selectAll();
    m_box->show();
    m_box->setFocus();
}

void RecordGrid::placeBox() {
    m_box->setGeometry(visualItemRect(item(m_boxRow, m_boxColumn)));
}

void RecordGrid::closeBox() {
    storeTyped();
    if (m_box->hasFocus())
        setFocus();
    m_box->hide();
}

void RecordGrid::scrollContentsBy(int dx, int dy) {
    QTableWidget::scrollContentsBy(dx, dy);
    placeBox();
}

/// Without the mouse, Enter and F2 open the box, and so does typing.
void RecordGrid::keyPressEvent(QKeyEvent *event) {
    const bool types = !event->text().isEmpty() && event->text().front().isPrint();
    const int key = event->key();
    const bool opens = types || key == Qt::Key_Return || key == Qt::Key_Enter || key == Qt::Key_F2;
    if (!opens || !m_box->isHidden()) {
        QTableWidget::keyPressEvent(event);
        return;
    }
    openBox();
    if (types)
        m_box->insert(event->text());
}

bool RecordGrid::eventFilter(QObject *watched, QEvent *event) {
    if (watched != m_box || event->type() != QEvent::KeyPress)
        return QTableWidget::eventFilter(watched, event);
    const auto *pressed = static_cast<QKeyEvent *>(event);
    return takeKey(pressed->keyCombination());
}

bool RecordGrid::takeKey(QKeyCombination key) {
    const Qt::KeyboardModifiers held = key.keyboardModifiers();
    switch (key.key()) {
    case Qt::Key_Tab:
    case Qt::Key_Backtab:
        moveBox(0, key.key() == Qt::Key_Backtab || held & Qt::ShiftModifier ? -1 : 1);
        return true;
    case Qt::Key_Up:
        moveBox(-1, 0);
        return true;
    case Qt::Key_Return:
    case Qt::Key_Enter:
    case Qt::Key_Down:
        moveBox(currentLine() < RecordStep::lines - 1 ? 1 : 0, 0);
        return true;
    case Qt::Key_Escape:
        m_box->setModified(false);
        closeBox();
        return true;
    case Qt::Key_Insert:
        if (held & Qt::ShiftModifier) // pastes
            return false;
        insertLine();
        return true;
    case Qt::Key_Delete:
        if (!(held & Qt::ControlModifier))
            return false;
        deleteLine();
        return true;
    default:
        return false;
    }
}

void RecordGrid::moveBox(int down, int right) {
    setCurrentCell(std::max(currentRow() + down, 0),
                   std::clamp(currentColumn() + right, 0, columnCount() - 1));
    openBox();
}

// --- Changes

void RecordGrid::storeTyped() {
    if (!m_box->isModified())
        return;
    m_box->setModified(false);
    Sistema61 &sistema = m_workbench.open.sistema;
    const int line = m_boxRow + 1;
    setRecordText(sistema, *m_step, m_boxColumn, line, m_box->text());
    item(m_boxRow, m_boxColumn)->setText(sistema.Ambiente(m_step->firstCell + m_boxColumn, line));
    edited(m_workbench, Edit::Blocks);
}

void RecordGrid::insertLine() {
    storeTyped();
    if (!Insertalinea(m_workbench.open.sistema, *m_step, currentLine()))
        return;
    Cargapaso();
    m_box->setText({});
    edited(m_workbench, Edit::Notes);
}

void RecordGrid::deleteLine() {
    storeTyped();
    if (!Borralinea(m_workbench.open.sistema, *m_step, currentLine()))
        return;
    Cargapaso();
    closeBox();
    edited(m_workbench, Edit::Notes);
}
