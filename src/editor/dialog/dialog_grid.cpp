#include "editor/dialog/dialog_grid.h"

#include <QHeaderView>
#include <QKeyEvent>
#include <QScrollBar>

#include <numeric>

DialogGrid::DialogGrid() {
    setEditTriggers(NoEditTriggers);
    setSelectionMode(SingleSelection);
    setTabKeyNavigation(false);
    setWordWrap(false);
    verticalHeader()->hide();
    verticalHeader()->setMinimumSectionSize(0);
    verticalHeader()->setDefaultSectionSize(fontMetrics().height() + 4);
    horizontalHeader()->setMinimumSectionSize(0);
    horizontalHeader()->setSectionResizeMode(QHeaderView::Fixed);
    horizontalHeader()->setSectionsClickable(false);
    horizontalHeader()->setHighlightSections(false);
}

void DialogGrid::present(const GridContent &content) {
    if (content == m_content)
        return;
    m_content = content;
    fill();
    horizontalHeader()->setVisible(!content.headings.join(QString()).trimmed().isEmpty());
    m_leastWidths.clear();
    for (int column = 0; column < columnCount(); ++column)
        m_leastWidths.append(
            std::max(horizontalHeader()->sectionSizeHint(column),
                     column < content.fixedColumns ? sizeHintForColumn(column) : 0));
    shareWidth();
    updateGeometry();
}

void DialogGrid::fill() {
    setColumnCount(int(m_content.headings.size()));
    setRowCount(int(m_content.rows.size()));
    setHorizontalHeaderLabels(m_content.headings);
    for (int row = 0; row < rowCount(); ++row)
        for (int column = 0; column < columnCount(); ++column) {
            auto *cell = new QTableWidgetItem(m_content.rows[row].value(column));
            cell->setToolTip(cell->text().toHtmlEscaped());
            if (column < m_content.fixedColumns)
                cell->setBackground(palette().window());
            setItem(row, column, cell);
        }
}

int DialogGrid::leastWidth() const {
    return std::reduce(m_leastWidths.begin(), m_leastWidths.end());
}

void DialogGrid::shareWidth() {
    const auto shareOf = [this](int column) { return m_content.widths.value(column, 1); };
    int shares = 0;
    for (int column = 0; column < m_leastWidths.size(); ++column)
        shares += shareOf(column);
    int room = viewport()->width(), needed = leastWidth();
    for (int column = 0; column < m_leastWidths.size(); ++column) {
        needed -= m_leastWidths[column]; // by the columns that follow
        const int due = std::min(room * shareOf(column) / std::max(shares, 1), room - needed);
        setColumnWidth(column, std::max(due, m_leastWidths[column]));
        room -= columnWidth(column);
        shares -= shareOf(column);
    }
}

QSize DialogGrid::minimumSizeHint() const {
    return {leastWidth() + verticalScrollBar()->sizeHint().width() + 2 * frameWidth(),
            QTableWidget::minimumSizeHint().height()};
}

QSize DialogGrid::sizeHint() const {
    constexpr int mostRows = 18, charactersInColumn = 14;
    return {std::max(minimumSizeHint().width(),
                     columnCount() * charactersInColumn * fontMetrics().averageCharWidth()),
            horizontalHeader()->sizeHint().height() + 2 * frameWidth()
                + std::min(rowCount(), mostRows) * verticalHeader()->defaultSectionSize()};
}

void DialogGrid::keyPressEvent(QKeyEvent *event) {
    if (event->key() == Qt::Key_Space && currentItem())
        emit chosen(currentRow(), currentColumn());
    else
        QTableWidget::keyPressEvent(event);
}

/// At the release, so that a question that follows does not find the button still down.
void DialogGrid::mouseReleaseEvent(QMouseEvent *event) {
    QTableWidget::mouseReleaseEvent(event);
    const QModelIndex cell = indexAt(event->pos());
    if (event->button() == Qt::LeftButton && cell.isValid() && cell == currentIndex())
        emit chosen(cell.row(), cell.column());
}

void DialogGrid::resizeEvent(QResizeEvent *event) {
    QTableWidget::resizeEvent(event);
    shareWidth();
}
