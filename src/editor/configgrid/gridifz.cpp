#include "editor/configgrid/gridifz.h"

#include "editor/configgrid/page_model.h"

#include <QHeaderView>
#include <QMouseEvent>
#include <QPainter>
#include <QScrollBar>
#include <QStyledItemDelegate>

#include <algorithm>
#include <numeric>
#include <utility>

namespace {

constexpr int cellMargin = 12, arrowWidth = 14, rowMargin = 5; // pixels

/// Adds an arrow to the cells that open a picker.
class CellPainter : public QStyledItemDelegate {
public:
    using QStyledItemDelegate::QStyledItemDelegate;

    void paint(QPainter *painter, const QStyleOptionViewItem &option,
               const QModelIndex &index) const override {
        QStyledItemDelegate::paint(painter, option, index);
        if (!index.data(PageModel::PicksRole).toBool())
            return;
        constexpr qreal half = 3.5;
        const QPointF middle(option.rect.right() - arrowWidth / 2.0,
                             QRectF(option.rect).center().y());
        QColor ink = option.palette.color(
            option.state & QStyle::State_Selected ? QPalette::HighlightedText : QPalette::Text);
        ink.setAlphaF(0.5f);
        painter->save();
        painter->setRenderHint(QPainter::Antialiasing);
        painter->setPen(Qt::NoPen);
        painter->setBrush(ink);
        painter->drawPolygon(
            QPolygonF({middle + QPointF(-half, -half / 2), middle + QPointF(half, -half / 2),
                       middle + QPointF(0, half / 2 + 1)}));
        painter->restore();
    }
};

/// The least width at which a caption takes two lines.
int twoLineWidth(const QFontMetrics &metrics, const QString &caption) {
    int least = metrics.horizontalAdvance(caption);
    for (qsizetype blank = caption.indexOf(u' '); blank >= 0;
         blank = caption.indexOf(u' ', blank + 1))
        least = std::min(least, std::max(metrics.horizontalAdvance(caption.first(blank)),
                                         metrics.horizontalAdvance(caption.sliced(blank + 1))));
    return least;
}

/// Gives the columns their shares of the room; one that needs more takes it from the others.
QList<int> sharedWidths(const QList<Paginaconfiguracion::Column> &columns, QList<int> widths,
                        int room) {
    QList<int> flexible(columns.size());
    std::iota(flexible.begin(), flexible.end(), 0);
    int shares = 0;
    for (const auto &column : columns)
        shares += column.share;
    const auto needsMore = [&](int column) {
        return widths[column] * shares > room * columns[column].share;
    };
    for (auto tight = std::ranges::find_if(flexible, needsMore); tight != flexible.end();
         tight = std::ranges::find_if(flexible, needsMore)) {
        room -= widths[*tight];
        shares -= columns[*tight].share;
        flexible.erase(tight);
    }
    for (const int column : std::as_const(flexible)) {
        widths[column] = room * columns[column].share / shares;
        room -= widths[column];
        shares -= columns[column].share;
    }
    return widths;
}

} // namespace

Gridifz::Gridifz(const Sistema61 &sistema, const GridPage &page)
    : m_page(page), m_model(new PageModel(sistema, page, this)) {
    setObjectName(u"Gridifz"_s);
    setAccessibleName(u"Página de configuración"_s);
    setModel(m_model);
    setItemDelegate(new CellPainter(this));
    setEditTriggers(NoEditTriggers);
    setWordWrap(false);
    setTabKeyNavigation(false);
    setHorizontalScrollMode(ScrollPerPixel);
    setVerticalScrollMode(ScrollPerPixel);
    verticalHeader()->hide();
    verticalHeader()->setMinimumSectionSize(0);
    verticalHeader()->setDefaultSectionSize(fontMetrics().height() + rowMargin);

    QHeaderView *captions = horizontalHeader();
    captions->setSectionsClickable(false);
    captions->setHighlightSections(false);
    captions->setMinimumSectionSize(0);
    captions->setDefaultAlignment(Qt::AlignLeft | Qt::AlignVCenter
                                  | Qt::Alignment(Qt::TextWordWrap));
    captions->setFixedHeight(2 * fontMetrics().height() + 2 * rowMargin);
    connect(captions, &QHeaderView::sectionResized, this, &Gridifz::cellsMoved);
}

void Gridifz::showPage() {
    const bool isOtherPage = m_model->layout().key != m_page.key;
    if (m_model->refresh()) {
        const bool hasCaptions = m_model->layout().Primerafila > 0;
        horizontalHeader()->setVisible(hasCaptions);
        setRowHidden(0, hasCaptions);
        measureColumns();
        fitColumns();
    }
    if (isOtherPage)
        scrollTo(m_model->index(m_model->layout().Primerafila, 0));
    if (m_pressed.isValid() && !isOtherPage)
        return; // the selection follows the mouse
    selectionModel()->setCurrentIndex(m_model->index(m_page.Fila, m_page.Columna),
                                      QItemSelectionModel::NoUpdate);
    selectRows(m_page.Primerasel, m_page.Ultimasel, m_page.Columna);
}

QRect Gridifz::currentCellRect() const {
    return visualRect(m_model->index(m_page.Fila, m_page.Columna));
}

// --- Widths

void Gridifz::measureColumns() {
    const QFontMetrics metrics = fontMetrics();
    const int longestValue = 48 * metrics.horizontalAdvance(u'0'); // more is told in a tip
    const Paginaconfiguracion &layout = m_model->layout();
    m_leastWidths.clear();
    for (int column = 0; column <= layout.Ultimacolumna(); ++column) {
        int width =
            layout.Primerafila > 0 ? twoLineWidth(metrics, trim(m_page.text(0, column))) : 0;
        for (int row = layout.Primerafila; row <= layout.Ultimafila; ++row) {
            const int text = metrics.horizontalAdvance(m_page.text(row, column));
            const bool picks = m_model->index(row, column).data(PageModel::PicksRole).toBool();
            width = std::max(
                width, (column < layout.Primeracolumna() ? text : std::min(text, longestValue))
                           + (picks && text > 0 ? arrowWidth : 0));
        }
        m_leastWidths += width + cellMargin;
    }
}

void Gridifz::fitColumns() {
    if (m_leastWidths.size() != m_model->columnCount())
        return; // resized by a new page that is not measured yet
    const QList<int> widths =
        sharedWidths(m_model->layout().columns, m_leastWidths, viewport()->width());
    for (int column = 0; column < widths.size(); ++column)
        setColumnWidth(column, widths[column]);
}

void Gridifz::resizeEvent(QResizeEvent *event) {
    fitColumns();
    QTableView::resizeEvent(event);
    // Room that is gained goes to the captions at the left, as far as the current cell allows.
    const int hidden = horizontalScrollBar()->value();
    const int spare = viewport()->width() - visualRect(currentIndex()).right() - 1;
    if (spare > 0)
        horizontalScrollBar()->setValue(hidden - spare);
}

void Gridifz::scrollContentsBy(int dx, int dy) {
    QTableView::scrollContentsBy(dx, dy);
    emit cellsMoved();
}

// --- The mouse: a selection is some rows of one column

void Gridifz::selectRows(int first, int last, int column) {
    selectionModel()->select({m_model->index(std::min(first, last), column),
                              m_model->index(std::max(first, last), column)},
                             QItemSelectionModel::ClearAndSelect);
}

int Gridifz::draggedRow(const QMouseEvent &event) const {
    const int row = rowAt(std::clamp(event.position().toPoint().y(), 0, viewport()->height() - 1));
    return row < 0 ? m_model->layout().Ultimafila : row;
}

void Gridifz::mousePressEvent(QMouseEvent *event) {
    m_pressed =
        event->button() == Qt::LeftButton ? indexAt(event->position().toPoint()) : QModelIndex();
    if (m_pressed.isValid())
        selectRows(m_pressed.row(), m_pressed.row(), m_pressed.column());
}

void Gridifz::mouseMoveEvent(QMouseEvent *event) {
    if (m_pressed.isValid())
        selectRows(m_pressed.row(), draggedRow(*event), m_pressed.column());
}

void Gridifz::mouseReleaseEvent(QMouseEvent *event) {
    if (const QModelIndex pressed = std::exchange(m_pressed, {}); pressed.isValid())
        emit cellClicked(pressed.row(), pressed.column(), draggedRow(*event), event->modifiers());
}
