#include "editor/painting/symbols.h"

#include "platform/numbers.h"
#include "platform/text.h"

#include <QFont>
#include <QTransform>

#include <algorithm>
#include <map>

namespace {

// Shapes are parted by ";". A letter says what each is, and its numbers follow:
//   L line through points       P closed outline       F filled polygon
//   O circle, D disc: centre and radius                R box: two corners and their radius
//   A arc: centre, radius, from, to (degrees clockwise from 3 o'clock)

constexpr QStringView capShape = u"F 0,2 0,-.8 .1,-1.3 .35,-1.65 .7,-1.9 1.2,-2 "
                                 u"11.8,-2 12.3,-1.9 12.65,-1.65 12.9,-1.3 13,-.8 13,2";
constexpr struct {
    char16_t letter;
    QStringView shapes;
    bool grey = false;
} bodyDrawings[] = {
    {u'c', u"R 0,0 13,4 2"},                          // a command
    {u'D', u"F .8,0 11,0 13,2 11,4 .8,4 0,3.2 0,.8"}, // a value is handed on
    {u'E', u"R 0,0 13,8 1.2"},                        // a function with two rows of pins
    {u'C', u"R 0,0 13,12 1.2"},                       // with three
    {u'H', capShape, true},                           // the cap of an enabler
    {u'h', capShape, true},                           // without its sign
    {u'y', u"F 0,-1 .6,-2 4.4,-2 5,-1", true},        // an enabler can be switched on
};

constexpr struct {
    char16_t letter;
    qreal lineWidth;
    QStringView shapes;
} signDrawings[] = {
    {u'H', .6, u"D 4.4,.5 .55; D 8.6,.5 .55; L 4.4,.5 8.2,-1.1"}, // a switch contact
    {u'O', .8, u"L -2.6,0 -.4,0"},                                // pins in the palette
    {u'o', 1.5, u"L -2.3,0 -.7,0"},
    {u'X', .8, u"L 3.4,0 5.8,0"}, // also minus
    {u'x', 1.5, u"L 3.8,0 5.4,0"},
    {u'f', 0, u"F 0,0 5,2 0,4 1.4,2"},                 // the cursor
    {u'M', .8, u"L 2.6,-.7 5.4,1 2.6,2.7"},            // greater, encode
    {u'N', .8, u"L 5.4,-1.7 2.6,0 5.4,1.7"},           // less, decode
    {u'P', .8, u"L 3.1,-.8 4.9,-.8; L 3.1,.8 4.9,.8"}, // equal
    {u'[', .8, u"L 4.8,-.7 3.2,-.7 3.2,2.7 4.8,2.7"},  // lower end of a range
    {u']', .8, u"L 3.2,-.7 4.8,-.7 4.8,2.7 3.2,2.7"},  // upper end, limit
    {u'+', .8, u"L 2.9,1 6.1,1; L 4.5,-.6 4.5,2.6"},
    // from one state to the next
    {u'Y', .6, u"O 1.9,0 1.1; L 3.3,0 5.3,0; L 4.5,-.8 5.3,0 4.5,.8; D 7,0 1.3"},
    {u'Z', .6, u"O 4.5,1 2.4; D 4.5,1 1.1"}, // the state that runs
    // there and back
    {u't', .6,
     u"L -1.6,-1.8 4.4,-1.8; L 3.5,-2.6 4.4,-1.8 3.5,-1; L 4.6,-.2 -1.4,-.2; "
     u"L -.5,-1 -1.4,-.2 -.5,.6"},
    {u'u', .7, u"O 3.5,0 2.7; L 3.5,-1.7 3.5,0 4.9,.8"}, // a clock
    // extended memory
    {u'd', .5, u"P 2.4,1.1 5,1.1 5,3.2 2.4,3.2; L 3.8,1 3.8,.6 6.4,.6 6.4,2.6 5.1,2.6"},
    // stack
    {u'8', .8,
     u"L 3.3,3.1 7.7,3.1; L 3.3,1.8 7.7,1.8; L 3.3,.5 7.7,.5; L 5.5,-2.2 5.5,-.7; "
     u"L 4.6,-1.5 5.5,-.7 6.4,-1.5"},
    // queue
    {u'#', .7,
     u"L 4.2,-.6 4.2,2.6; L 5.5,-.6 5.5,2.6; L 6.8,-.6 6.8,2.6; L 1.6,1 3,1; "
     u"L 8,1 9.6,1; L 8.8,.2 9.6,1 8.8,1.8"},
    {u'I', .7, u"P 4.5,-.7 7.2,1 4.5,2.7 1.8,1"},                        // if
    {u'J', .7, u"P 4.5,-.7 7.2,1 4.5,2.7 1.8,1; F 1.8,1 7.2,1 4.5,2.7"}, // else
    {u'L', .7, u"L 2,1 6.4,1; L 6.5,-.5 6.5,2.5"},                       // end
    {u'W', .7, u"A 4.5,1.1 1.6 -40 230; F 4,-1.5 6.4,-.6 4.4,1"},        // repeat
    {u'K', .6, u"L 1.6,1 7.4,1; L 7.4,-.6 5,-.6 3.6,1 5,2.6 7.4,2.6"},   // selector
    {u'v', .8, u"L 1.5,5.7 3.6,5.7 3.6,2.3 7.4,2.3 7.4,5.7 9.5,5.7"},    // one pulse
    {u'a', .8, u"L 1.5,5.7 5.8,5.7 5.8,2.3 9.5,2.3"},                    // delay to work
    {u'g', .8, u"L 1.5,2.3 5.8,2.3 5.8,5.7 9.5,5.7"},                    // delay to rest
    // impulses
    {u'p', .7, u"L 1.3,5.7 9.7,5.7; L 2.7,5.7 2.7,2.3; L 5.5,5.7 5.5,2.3; L 8.3,5.7 8.3,2.3"},
    // pulses
    {u'q', .7,
     u"L 1.3,5.7 2.7,5.7 2.7,2.3 4.4,2.3 4.4,5.7 6.1,5.7 6.1,2.3 7.8,2.3 7.8,5.7 9.5,5.7"},
    // table
    {u'm', .6, u"P 1.9,-.6 7.1,-.6 7.1,2.6 1.9,2.6; L 1.9,1 7.1,1; L 4.5,-.6 4.5,2.6"},
    // display
    {u'n', .6, u"P 1.8,-.6 7.2,-.6 7.2,2.6 1.8,2.6; L 2.8,.5 6.2,.5; L 2.8,1.6 5,1.6"},
    // chip
    {u'b', .6,
     u"P 2.8,-.4 6.2,-.4 6.2,2.4 2.8,2.4; L 1.6,.4 2.8,.4; L 1.6,1.6 2.8,1.6; "
     u"L 6.2,.4 7.4,.4; L 6.2,1.6 7.4,1.6"},
};

constexpr struct {
    char16_t letter;
    QStringView text;
} writtenSigns[] = {{u'1', u"≥1"}, {u'^', u"=1"},  {u'z', u"×"}, {u'/', u"÷"},
                    {u'-', u"−"},  {u'e', u"{ }"}, {u'<', u"«"}, {u'>', u"»"}};

void addShape(QPainterPath &lines, QPainterPath &solids, QStringView shape) {
    const char16_t kind = shape.front().unicode();
    QList<qreal> n;
    for (const QString &text : shape.sliced(2).toString().replace(u',', u' ').split(u' '))
        n.append(number(text));
    QPainterPath &path = QStringView(u"FDR").contains(kind) ? solids : lines;
    const QPointF first(n[0], n[1]);

    if (kind == u'R') {
        path.addRoundedRect(QRectF(first, QPointF(n[2], n[3])), n[4], n[4]);
    } else if (kind == u'O' || kind == u'D') {
        path.addEllipse(first, n[2], n[2]);
    } else if (kind == u'A') {
        const QRectF circle(first - QPointF(n[2], n[2]), first + QPointF(n[2], n[2]));
        path.arcMoveTo(circle, -n[3]);
        path.arcTo(circle, -n[3], n[3] - n[4]);
    } else {
        path.moveTo(first);
        for (qsizetype i = 2; i < n.size(); i += 2)
            path.lineTo(n[i], n[i + 1]);
        if (kind != u'L')
            path.closeSubpath();
    }
}

void addShapes(QPainterPath &lines, QPainterPath &solids, QStringView shapes) {
    for (const QStringView shape : shapes.tokenize(u"; "))
        addShape(lines, solids, shape);
}

/// Bold, as high as the drawn signs and in their middle.
QPainterPath writtenSign(QChar letter) {
    constexpr qreal highest = 3, widest = 4.5, centreX = 4.5, centreY = 1;
    constexpr int largeEnoughForOutlines = 100;
    const auto written =
        std::ranges::find_if(writtenSigns, [&](const auto &sign) { return sign.letter == letter; });
    QFont font;
    font.setStyleHint(QFont::SansSerif);
    font.setBold(true);
    font.setPixelSize(largeEnoughForOutlines);
    QPainterPath path;
    path.addText(0, 0, font,
                 written == std::end(writtenSigns) ? QString(letter) : written->text.toString());
    const QRectF box = path.boundingRect();
    if (box.isEmpty())
        return path;
    const qreal size = std::min(highest / box.height(), widest / box.width());
    return QTransform::fromTranslate(centreX, centreY)
        .scale(size, size)
        .translate(-box.center().x(), -box.center().y())
        .map(path);
}

GlyphShape drawnShape(QChar letter) {
    GlyphShape symbol;
    for (const auto &drawing : bodyDrawings)
        if (drawing.letter == letter) {
            addShapes(symbol.lines, symbol.body, drawing.shapes);
            symbol.greyBody = drawing.grey;
        }
    for (const auto &drawing : signDrawings)
        if (drawing.letter == letter) {
            addShapes(symbol.lines, symbol.solids, drawing.shapes);
            symbol.lineWidth = drawing.lineWidth;
        }
    if (symbol.body.isEmpty() && symbol.lines.isEmpty() && symbol.solids.isEmpty())
        symbol.solids = writtenSign(letter);
    return symbol;
}

} // namespace

const GlyphShape &shapeOf(QChar letter) {
    static std::map<QChar, GlyphShape> drawn;
    const auto found = drawn.find(letter);
    return found != drawn.end() ? found->second : drawn[letter] = drawnShape(letter);
}
