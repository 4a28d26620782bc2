#include "names/listing.h"

QString bracketed(const QString &name) {
    return u'[' + name + u']';
}

QStringList namesUpToGap(const Sistema61 &sistema, Cell first, int count) {
    QStringList names;
    for (int i = 0; i < count && !sistema[inRows(first, i, count)].isEmpty(); ++i)
        names += sistema[inRows(first, i, count)];
    return names;
}

QStringList namesPastGaps(const Sistema61 &sistema, Cell first, int count) {
    QStringList names;
    for (int i = 0; i < count; ++i)
        names += sistema[inRows(first, i, count)];
    names.removeAll(QString());
    return names;
}

QStringList namesInTwoRows(const Sistema61 &sistema, int firstRow) {
    QStringList names = namesUpToGap(sistema, {0, firstRow}, listLength);
    if (names.size() == listLength)
        names += namesUpToGap(sistema, {0, firstRow + 1}, listLength);
    return names;
}

QStringList systemNamesIn(const Sistema61 &sistema, std::initializer_list<Cell> cells,
                          const QString &ending) {
    QStringList names;
    for (const Cell place : cells)
        if (!sistema[place].isEmpty())
            names += bracketed(sistema[place] + ending);
    return names;
}

QStringList systemNamesIn(const Sistema61 &sistema, int row, std::initializer_list<int> cells) {
    QStringList names;
    for (const int cell : cells)
        names += systemNamesIn(sistema, {Cell{cell, row}});
    return names;
}
