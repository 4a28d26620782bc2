#include "editor/dialog/character_cells_view.h"

#include <QAbstractButton>
#include <QKeyEvent>
#include <QPainter>

namespace {

constexpr int cellGap = 2, underlineGap = 3, underlineWidth = 3, lineGap = 12; // pixels

// Those of the displays themselves, whatever the desktop's theme is.
struct DisplayColours {
    QColor ink, ground;
};
const DisplayColours liquidCrystal{Qt::black, {0x80, 0xFF, 0x80}};
const DisplayColours sevenSegments{{0xC8, 0, 0}, {0xC0, 0xC0, 0xC0}};

} // namespace

CharacterCellsView::CharacterCellsView() {
    setFocusPolicy(Qt::StrongFocus);
    QFont bold = font();
    bold.setBold(true);
    setFont(bold);
}

void CharacterCellsView::present(const CharacterCells &content) {
    if (content == m_content)
        return;
    m_content = content;
    // After a button has changed a cell, the user goes on typing.
    if (isVisible() && qobject_cast<QAbstractButton *>(window()->focusWidget()))
        setFocus();
    updateGeometry();
    update();
}

QSize CharacterCellsView::cellSize() const {
    return {fontMetrics().horizontalAdvance(u'W') + 2, fontMetrics().height() * 3 / 2};
}

QSize CharacterCellsView::pitch() const {
    return cellSize() + QSize(cellGap, lineGap);
}

QSize CharacterCellsView::sizeHint() const {
    const int lines = (int(m_content.cells.size()) + m_content.perLine - 1) / m_content.perLine;
    return {m_content.perLine * pitch().width(), lines * pitch().height()};
}

QRect CharacterCellsView::placeOf(int cell) const {
    const int margin = (width() - sizeHint().width() + cellGap) / 2;
    return {QPoint(margin + cell % m_content.perLine * pitch().width(),
                   cellGap + cell / m_content.perLine * pitch().height()),
            cellSize()};
}

bool CharacterCellsView::joinsNext(int cell) const {
    const CharacterCells::Cell first = m_content.cells.value(cell);
    return first.inField && !first.endsGroup && m_content.cells.value(cell + 1).inField;
}

void CharacterCellsView::paintEvent(QPaintEvent *) {
    const DisplayColours &colours = m_content.sevenSegments ? sevenSegments : liquidCrystal;
    QPainter painter(this);
    for (int at = 0; at < m_content.cells.size(); ++at) {
        const CharacterCells::Cell &cell = m_content.cells[at];
        const QRect place = placeOf(at);
        const bool current = at == m_content.current;
        const bool lit = current && hasFocus();
        if (current)
            painter.fillRect(place.adjusted(-1, -cellGap, 1, cellGap), palette().highlight());
        if (!lit)
            painter.fillRect(place, colours.ground);
        painter.setPen(lit ? palette().color(QPalette::HighlightedText) : colours.ink);
        painter.drawText(place, Qt::AlignCenter, cell.text);
        if (!cell.inField)
            continue;
        painter.drawRect(place.adjusted(0, 0, -1, -1));
        const QRect underline(place.left(), place.bottom() + 1 + underlineGap, place.width(),
                              underlineWidth);
        painter.fillRect(underline.adjusted(joinsNext(at - 1) ? 0 : cellGap, 0,
                                            joinsNext(at) ? cellGap : -cellGap, 0),
                         palette().windowText());
    }
}

void CharacterCellsView::mousePressEvent(QMouseEvent *event) {
    for (int at = 0; at < m_content.cells.size(); ++at)
        if (placeOf(at).contains(event->pos()))
            return emit cellPressed(at);
}

void CharacterCellsView::keyPressEvent(QKeyEvent *event) {
    const bool printable = !event->text().isEmpty() && event->text().front().isPrint();
    const auto key = Qt::Key(event->key());
    if (!printable
        && !QList{Qt::Key_Left, Qt::Key_Right, Qt::Key_Backspace, Qt::Key_Delete}.contains(key))
        return QWidget::keyPressEvent(event);
    emit keyPressed({.key = key,
                     .withControl = event->modifiers() == Qt::ControlModifier,
                     .text = printable ? event->text() : QString()});
}
