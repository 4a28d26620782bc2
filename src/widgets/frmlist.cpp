#include "widgets/frmlist.h"

#include "platform/boxes.h"
#include "platform/text.h"
#include "widgets/window_size.h"

#include <QCoreApplication>
#include <QKeyEvent>
#include <QLineEdit>
#include <QListWidget>
#include <QPushButton>

frmList::frmList(const ListBox &box)
    : ModalForm(box.title()), m_filter(new QLineEdit), m_list(new QListWidget) {
    using enum ListBox::Client;
    setObjectName(u"frmList"_s);
    m_filter->setPlaceholderText(u"Buscar"_s);
    m_filter->setAccessibleName(u"Buscar"_s);
    m_filter->setClearButtonEnabled(true);
    m_filter->installEventFilter(this);
    add(m_filter, box.client == Traceables ? 25 : 45);

    m_list->setObjectName(u"Listsel"_s);
    m_list->setAccessibleName(box.title());
    m_list->setUniformItemSizes(true);
    m_list->setSizeAdjustPolicy(QListWidget::AdjustToContents);
    m_list->addItems(box.items);
    if (box.client == Traceables) {
        QPalette colours = m_list->palette();
        colours.setColor(QPalette::Text, colours.color(QPalette::Link));
        m_list->setPalette(colours);
    }
    m_list->setCurrentRow(box.proposal);
    showMatches({});
    add(m_list, 0);
    m_list->setMinimumWidth(widthFor(box));
    connect(m_list, &QListWidget::itemClicked, this, &QDialog::accept);
    m_list->viewport()->installEventFilter(this);
    connect(m_filter, &QLineEdit::textChanged, this, &frmList::showMatches);
    m_filter->setFocus();
    place(box.client != Items);
}

/// The title may be all of the question, and the window's buttons stand beside it.
int frmList::widthFor(const ListBox &box) const {
    constexpr int besideTitle = 26, besideItem = 6, most = 120; // characters
    const QFontMetrics metrics = fontMetrics();
    const int character = metrics.averageCharWidth();
    int width = metrics.horizontalAdvance(box.title()) + besideTitle * character;
    for (const QString &item : box.items)
        width = std::max(width, metrics.horizontalAdvance(item) + besideItem * character);
    return std::min(width, most * character);
}

int frmList::row() const {
    return m_list->currentRow();
}

/// As high as its items, up to a height that still leaves the window behind it in sight.
void frmList::place(bool atPointer) {
    constexpr int mostLines = 36;
    resizeOnScreen(*this,
                   sizeHint().boundedTo({QWIDGETSIZE_MAX, mostLines * fontMetrics().height()}));
    if (atPointer)
        moveOnScreen(*this, QCursor::pos());
}

bool frmList::eventFilter(QObject *watched, QEvent *event) {
    // The first of the two clicks has picked in the list before this one.
    if (event->type() == QEvent::MouseButtonDblClick && watched == m_list->viewport())
        return true;
    if (event->type() == QEvent::KeyPress) {
        switch (static_cast<QKeyEvent *>(event)->key()) {
        case Qt::Key_Up:
        case Qt::Key_Down:
        case Qt::Key_PageUp:
        case Qt::Key_PageDown:
            return QCoreApplication::sendEvent(m_list, event);
        }
    }
    return ModalForm::eventFilter(watched, event);
}

void frmList::showMatches(const QString &typed) {
    int first = -1;
    for (int at = m_list->count() - 1; at >= 0; --at) {
        const bool matches = m_list->item(at)->text().contains(typed, Qt::CaseInsensitive);
        m_list->setRowHidden(at, !matches);
        if (matches)
            first = at;
    }
    if (row() < 0 || m_list->isRowHidden(row()))
        m_list->setCurrentRow(first);
    m_accept->setEnabled(first >= 0);
}
