#include "editor/painting/planilla61.h"

#include "drawing/looks.h"
#include "editor/painting/canvas.h"
#include "model/program/comments.h"
#include "model/program/pin_options.h"
#include "model/program/ubicacion61.h"
#include "model/program/wires.h"
#include "platform/numbers.h"

#include <algorithm>

namespace {

using Wire = Alambrado61::Wire;

constexpr int lightWire = 15, heavyWire = 30;
constexpr int namePoints = 8, notePoints = 7;
constexpr int aboveWire = 52; ///< the baseline of a name: its underscores stay off the wire
constexpr int inputNamesEnd = 2940;

int widthOf(WireLook look) {
    return look.heavy ? heavyWire : lightWire;
}

/// A text broken between words into rows of a width. The last row takes what is left, shortened.
QStringList wrapped(const Canvas &canvas, const QString &text, int width, int mostRows) {
    QStringList words = text.split(u' ', Qt::SkipEmptyParts), rows;
    while (!words.isEmpty()) {
        const bool isLast = rows.size() + 1 >= mostRows;
        QString row = words.takeFirst();
        while (!words.isEmpty()
               && (isLast || canvas.textWidth(row + u' ' + words.first()) <= width))
            row += u' ' + words.takeFirst();
        rows.append(canvas.shortened(row, width, Qt::ElideRight));
    }
    return rows;
}

} // namespace

Planilla61::Planilla61(Canvas &canvas, const Alambrado61 &alambrado, const Programa61 &programa,
                       int width)
    : m_canvas(canvas), m_alambrado(alambrado), m_programa(programa), m_width(width) {}

// --- The drawing

void Planilla61::Pintar(const Sistema61 &sistema, int lastRow) {
    const Alambrado61::Line *lowest = m_alambrado.lineAt(sheet::rowMiddle(m_alambrado.Maxpant()));
    m_lastRow = lowest ? std::min(lastRow, lowest->lastRow) : lastRow;
    m_canvas.setTextSize(namePoints);

    for (const Alambrado61::Bracket &bracket : m_alambrado.brackets())
        paintBracket(bracket);
    for (const Wire &wire : m_alambrado.wires())
        if (beginRow(wire.row))
            paintWire(wire);
    for (const Alambrado61::Block &block : m_alambrado.blocks())
        if (beginRow(block.row))
            paintBlock(block);
    for (const Wire &wire : m_alambrado.wires())
        if (beginRow(wire.row))
            paintPinMarks(wire);
    for (const Alambrado61::Name &name : m_alambrado.names())
        if (beginRow(name.row))
            paintName(name, sistema);
    m_canvas.setTextSize(notePoints);
    for (const Alambrado61::Comment &comment : m_alambrado.comments())
        if (beginRow(comment.row))
            paintComment(comment);
    m_canvas.setOpacity(1);
}

/// False: the row is not painted. One that is switched off is painted faint.
bool Planilla61::beginRow(int row) {
    constexpr qreal faint = 0.35;
    m_canvas.setOpacity(areSwitchedOff(m_programa, row, row) ? faint : 1);
    return row <= m_lastRow;
}

QString Planilla61::typeOf(int row, int operand) const {
    return m_programa.Main(Programa61::OperandType + operand, row);
}

/// The last link that drops from the output at this height. Null: there is none.
const Wire *Planilla61::linkFrom(int y) const {
    const QList<Wire> &wires = m_alambrado.wires();
    const auto link = std::find_if(wires.rbegin(), wires.rend(), [&](const Wire &wire) {
        return wire.part == Wire::Drop && wire.y1 == y;
    });
    return link == wires.rend() ? nullptr : &*link;
}

/// An output whose result only goes to the next block.
bool Planilla61::isUnnamed(int row, int operand, int y) const {
    const QString value = m_programa.Main(Programa61::OperandValue + operand, row);
    return (value == lastBitName || value == lastDataName
            || wireLook(typeOf(row, operand)).hue == hue::structure)
           && linkFrom(y);
}

void Planilla61::paintBracket(const Alambrado61::Bracket &bracket) {
    constexpr int hook = 600; ///< where its ends point to
    const Alambrado61::Line *last = m_alambrado.lineOf(m_lastRow);
    const int bottom = last ? std::min(bracket.y2, sheet::rowMiddle(last->bottom)) : bracket.y2;
    if (bottom <= bracket.y1)
        return;
    const QColor ink = m_canvas.colours().ink(hue::structure);
    m_canvas.line({bracket.x, bracket.y1}, {bracket.x, bottom}, lightWire, ink);
    if (bracket.y1 > 0)
        m_canvas.line({bracket.x, bracket.y1}, {hook, bracket.y1}, lightWire, ink);
    if (bottom == bracket.y2)
        m_canvas.line({bracket.x, bottom}, {hook, bottom}, lightWire, ink);
}

void Planilla61::paintWire(const Wire &wire) {
    constexpr int arrowSize = 45;
    const WireLook look = wireLook(typeOf(wire.row, wire.operand));
    const SheetColours &colours = m_canvas.colours();
    QPoint end(wire.x2, wire.y2);
    if (wire.part == Wire::Output && isUnnamed(wire.row, wire.operand, wire.y1)) {
        end.setX(linkFrom(wire.y1)->x1);
        m_canvas.dottedLine(end, wire.x2, colours.ink(hue::pale));
    } else if (wire.part == Wire::Output) {
        m_canvas.mark(Canvas::Mark::Arrow, end, arrowSize, widthOf(look), colours.ink(look.hue));
    }
    m_canvas.line({wire.x1, wire.y1}, end, widthOf(look), colours.ink(look.hue));
}

void Planilla61::paintBlock(const Alambrado61::Block &block) {
    constexpr int commentDot = 30;
    m_canvas.Dibuja(m_programa.Main(Programa61::Glyphs, block.row), {block.x, block.y},
                    sheet::scale);
    if (!m_programa.Main(Programa61::BlockComment, block.row).isEmpty())
        m_canvas.mark(Canvas::Mark::Dot, {block.x + sheet::blockWidth, block.y}, commentDot,
                      lightWire, m_canvas.colours().ink(hue::constant));
}

/// What stands where a wire ends: the dot of a link, and the options of a pin.
void Planilla61::paintPinMarks(const Wire &wire) {
    constexpr int linkDot = 40, radius = 35;
    const WireLook look = wireLook(typeOf(wire.row, wire.operand));
    const QColor ink = m_canvas.colours().ink(look.hue);
    if (wire.part == Wire::Drop) {
        m_canvas.mark(Canvas::Mark::Dot, {wire.x1, wire.y1}, linkDot, widthOf(look), ink);
        return;
    }
    const QPoint away(wire.part == Wire::Output ? radius : -radius, 0);
    QPoint centre = QPoint(wire.part == Wire::Output ? wire.x1 : wire.x2, wire.y1) + away;
    if (isNegated(m_programa, wire.row, wire.operand)) {
        m_canvas.mark(Canvas::Mark::Ring, centre, radius, widthOf(look), ink);
        centre += 2 * away;
    }
    if (isIndirect(m_programa, wire.row, wire.operand))
        m_canvas.mark(Canvas::Mark::Square, centre, radius, widthOf(look), ink);
}

void Planilla61::paintName(const Alambrado61::Name &name, const Sistema61 &sistema) {
    constexpr int timeOperand = 1;
    const SheetColours &colours = m_canvas.colours();
    const bool isInput = name.x == sheet::inputNames;
    int ink =
        wireLook(typeOf(name.row, name.operand)).hue == hue::structure ? hue::structure : hue::text;
    if (!isInput && isUnnamed(name.row, name.operand, name.y))
        ink = hue::pale;
    const int end = isInput ? inputNamesEnd : sheet::outputEnd;
    int room = end - name.x;

    if (name.operand == timeOperand && hasClock(m_programa, name.row)) {
        constexpr int gap = 30;
        m_canvas.setTextSize(notePoints);
        const QString clock = m_canvas.shortened(
            Nombrereloj(sistema, clockOf(sistema, m_programa, name.row)), room / 2, Qt::ElideRight);
        const int width = m_canvas.textWidth(clock);
        m_canvas.text({end - width, name.y - aboveWire}, clock, colours.ink(hue::structure));
        m_canvas.setTextSize(namePoints);
        room -= width + gap;
    }
    m_canvas.text({name.x, name.y - aboveWire},
                  m_canvas.shortened(name.text, room, Qt::ElideMiddle), colours.ink(ink));
}

/// A long one goes on below, as far as its line of blocks reaches. A rule at its left holds it
/// together.
void Planilla61::paintComment(const Alambrado61::Comment &comment) {
    constexpr int spacing = 140, capitals = 100, left = sheet::comments - 150, rule = left - 70,
                  rightMargin = 40;
    const Alambrado61::Line &line = *m_alambrado.lineOf(comment.row);
    const int height = sheet::rowMiddle(line.bottom + 1 - line.top),
              room = m_width - left - rightMargin;
    const QString text = RowComment::of(m_programa, comment.row).text;
    const QStringList rows = wrapped(m_canvas, text, room, height / spacing);
    if (rows.isEmpty())
        return;
    // One row stands on the height of the first wire, and two around it.
    const int top = comment.y - capitals / 2 - (rows.size() > 1 ? spacing / 2 : 0);
    const SheetColours &colours = m_canvas.colours();
    for (int i = 0; i < rows.size(); ++i)
        m_canvas.text({left, top + capitals + i * spacing}, rows[i], colours.ink(hue::structure));
    m_canvas.line({rule, top}, {rule, top + capitals + int(rows.size() - 1) * spacing}, heavyWire,
                  colours.fill(hue::structure));
}

void Planilla61::paintInvitation() {
    constexpr int baseline = 600;
    m_canvas.text({sheet::inputNames, baseline},
                  u"Elija un dispositivo en la caja «Dispositivos» y haga clic en esta hoja."_s,
                  m_canvas.colours().ink(hue::structure));
}

// --- What lies over it

void Planilla61::paintSelection(int firstRow, int lastRow, const QColor &highlight) {
    constexpr float bandOpacity = 0.18F;
    constexpr int barLeft = 20, barWidth = 40;
    QColor band = highlight;
    band.setAlphaF(bandOpacity);
    for (const Alambrado61::Line &line : m_alambrado.lines()) {
        if (line.firstRow < firstRow || line.firstRow > lastRow)
            continue;
        // The first names of a line stand higher than its blocks.
        const int top = sheet::rowMiddle(line.top) - sheet::rowHeight * 3 / 4;
        const int height = sheet::rowMiddle(line.bottom + 1 - line.top);
        m_canvas.fill({0, top, m_width, height}, band);
        m_canvas.fill({barLeft, top, barWidth, height}, highlight);
    }
}

void Planilla61::paintCursor(const Ubicacion61 &ubicacion) {
    constexpr int outlineWidth = 30, gap = 25, radius = 90;
    const Alambrado61::Block *block = m_alambrado.blockOf(ubicacion.Puntero);
    if (!block)
        return;
    const int colour = int(ubicacion.Indicador);
    m_canvas.Dibuja(QString(u'f' + hexadecimal(colour) + u"00"_s),
                    {sheet::margin, sheet::rowMiddle(m_alambrado.lineOf(block->row)->top)},
                    sheet::scale);
    m_canvas.outline(
        QRect(block->x, block->y, sheet::blockWidth, block->height).adjusted(-gap, -gap, gap, gap),
        radius, outlineWidth, m_canvas.colours().ink(colour));
    for (const Wire &wire : m_alambrado.wires()) // the outline would hide them
        if (wire.row == block->row && wire.part != Wire::Drop)
            paintPinMarks(wire);
}

QList<TraceBox> traceBoxes(const SheetTrace::Sides &values) {
    constexpr int stateLeft = 1250, inputLeft = 2450, inputRight = 2950;
    constexpr int outputLeft = 8600, outputRight = 9150, height = 150;
    QList<TraceBox> boxes;
    for (const auto &[text, y] : values.inputs) {
        const bool isState = text.startsWith(u'.');
        const int left = isState ? stateLeft : inputLeft;
        boxes.append({{left, y, inputRight - left, height},
                      isState ? mid(text, 4, wholeNumber(mid(text, 2, 2))) : text});
    }
    for (const auto &[text, y] : values.outputs)
        boxes.append({{outputLeft, y, outputRight - outputLeft, height}, text});
    return boxes;
}

void Pintatrazado(Canvas &canvas, const QList<TraceBox> &boxes) {
    constexpr QPoint toText(50, 120);
    constexpr int frame = 12; // tells a value from a name
    canvas.setTextSize(notePoints);
    for (const auto &[box, text] : boxes) {
        canvas.fill(box, canvas.colours().ink(hue::system));
        canvas.fill(box.adjusted(frame, frame, -frame, -frame), canvas.colours().ground());
        canvas.text(box.topLeft() + toText,
                    canvas.shortened(text, box.width() - toText.x(), Qt::ElideRight),
                    canvas.colours().ink(hue::text));
    }
}
