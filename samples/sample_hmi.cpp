#include "sample_hmi.h"

#include "build/resources/display.h"
#include "peripherals/wiring.h"
#include "tasks/tareabarrido.h"

#include <QHash>

namespace {

using CellsByWord = QHash<QString, QList<Cell>>;

bool describeDevice(Sistema61 &sistema, const QString &line, int resource, const QString &mark,
                    const CellsByWord &cells) {
    QStringList values = line.split(u' ', Qt::SkipEmptyParts);
    const QString word = values.takeFirst();
    if (word == u"group") {
        const int group =
            fastGroup + int(u"fast normal slow"_s.split(u' ').indexOf(values.value(0)));
        markOnlyGroup(sistema, resource, group, mark);
        return group != noGroup;
    }
    const QList<Cell> places = cells.value(word);
    if (places.isEmpty() || places.size() != values.size())
        return false;
    for (int at = 0; at < places.size(); ++at)
        sistema.set(places[at], values[at]);
    return true;
}

QList<Cell> portAndBitOf(Cell bit) {
    return {{bit.cell, bit.row + 1}, bit};
}

} // namespace

bool describeDisplay(Sistema61 &sistema, const QString &line) {
    return describeDevice(sistema, line, group::display, u"1 VISUALIZACION CON FORMATOS"_s,
                          {{u"two-lines"_s, {ChosenDisplay::lengthCell(DisplayType(2))}},
                           {u"digits"_s, {ChosenDisplay::lengthCell(DisplayType::Segments)}},
                           {u"enable"_s, portAndBitOf(cell::displaySelectBit)},
                           {u"mode"_s, portAndBitOf(cell::displayModeBit)},
                           {u"data"_s, {cell::displayDataPort, cell::displayDataBits}},
                           {u"scan"_s, {cell::displayScanPort, cell::displayScanBits}},
                           {u"mask"_s, {cell::displayMaskBit}},
                           {u"third-point"_s, {inPairs(cell::displayPoints, 2)}}});
}

bool describeKeypad(Sistema61 &sistema, const QString &line) {
    return describeDevice(sistema, line, group::keypad, u"1"_s,
                          {{u"rows"_s, {cell::keyScanPort, cell::keyScanBits}},
                           {u"columns"_s, {cell::keyReturnPort, cell::keyReturnBits}},
                           {u"codes"_s, {cell::keyCodes}},
                           {u"pressed"_s, {cell::keyCodeRising}},
                           {u"clear"_s, {cell::keyClearCode}}});
}
