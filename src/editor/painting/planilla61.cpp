#include "editor/painting/planilla61.h"

#include "drawing/looks.h"
#include "editor/painting/canvas.h"
#include "model/program/comments.h"
#include "model/program/pin_options.h"
#include "model/program/selection.h"
#include "model/program/ubicacion61.h"
#include "platform/numbers.h"

#include <algorithm>

namespace {

using Wire = Alambrado61::Wire;

constexpr int lightWire = 15, heavyWire = 35;
constexpr int namePoints = 8, valuePoints = 7;
constexpr int aboveWire = 40; ///< the baseline of a name
constexpr int inputNamesEnd = 2900;

int widthOf(WireLook look) {
    return look.heavy ? heavyWire : lightWire;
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
    m_canvas.setOpacity(1);
    for (const Alambrado61::Comment &comment : m_alambrado.comments())
        if (comment.row <= m_lastRow)
            paintComment(comment);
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
    return (value == u"[[ BIT ]]" || value == u"[[ DATO ]]"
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
    const WireLook look = wireLook(typeOf(wire.row, wire.operand));
    const SheetColours &colours = m_canvas.colours();
    QPoint end(wire.x2, wire.y2);
    if (wire.part == Wire::Output && isUnnamed(wire.row, wire.operand, wire.y1)) {
        end.setX(linkFrom(wire.y1)->x1);
        m_canvas.dottedLine(end, wire.x2, colours.ink(hue::pale));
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
    QString clock;
    if (name.operand == timeOperand && hasClock(m_programa, name.row))
        clock = u"  "_s + Nombrereloj(sistema, clockOf(m_programa, name.row));

    // The clock may reach under the blocks before this one, and else shares the name's room.
    const int room = (isInput ? inputNamesEnd : sheet::outputEnd) - name.x;
    const int clockRoom = std::min(m_canvas.textWidth(clock), room / 2);
    const QString shown = m_canvas.shortened(name.text, room - clockRoom, Qt::ElideMiddle);
    const QPoint start(name.x, name.y - aboveWire);
    m_canvas.text(start, shown, colours.ink(ink));
    if (!clock.isEmpty()) {
        const int taken = m_canvas.textWidth(shown);
        m_canvas.text(start + QPoint(taken, 0),
                      m_canvas.shortened(clock, room - taken + lightWire, Qt::ElideRight),
                      colours.ink(hue::structure));
    }
}

/// A long one goes on below, as far as its line of blocks reaches.
void Planilla61::paintComment(const Alambrado61::Comment &comment) {
    constexpr int toBaseline = 55, lineSpacing = 2 * sheet::rowHeight, rightMargin = 100;
    const int room = m_width - comment.x - rightMargin;
    const int bottom = sheet::rowMiddle(m_alambrado.lineOf(comment.row)->bottom);
    QStringList words = RowComment::parse(comment.text).typed().split(u' ', Qt::SkipEmptyParts);
    for (int y = comment.y; !words.isEmpty(); y += lineSpacing) {
        const bool isLast = y + lineSpacing >= bottom;
        QString text = words.takeFirst();
        while (!words.isEmpty()
               && (isLast || m_canvas.textWidth(text + u' ' + words.first()) <= room))
            text += u' ' + words.takeFirst();
        m_canvas.text({comment.x, y + toBaseline}, m_canvas.shortened(text, room, Qt::ElideRight),
                      m_canvas.colours().ink(hue::structure));
    }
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
    using Mark = RowSelector::Mark;
    QColor band = highlight;
    band.setAlphaF(bandOpacity);
    for (const Alambrado61::Line &line : m_alambrado.lines()) {
        if (line.firstRow < firstRow || line.firstRow > lastRow)
            continue;
        // The first names of a line stand higher than its blocks.
        const int top = sheet::rowMiddle(line.top) - sheet::rowHeight * 3 / 4;
        const int height = sheet::rowMiddle(line.bottom + 1 - line.top);
        m_canvas.fill({0, top, m_width, height}, band);
        m_canvas.fill({Mark::left, top, Mark::right - Mark::left, height}, highlight);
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
    canvas.setTextSize(valuePoints);
    for (const auto &[box, text] : boxes) {
        canvas.fill(box, canvas.colours().ground());
        canvas.text(box.topLeft() + toText,
                    canvas.shortened(text, box.width() - toText.x(), Qt::ElideRight),
                    canvas.colours().ink(hue::text));
    }
}
