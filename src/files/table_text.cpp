#include "files/table_text.h"

#include "files/text_file.h"
#include "platform/numbers.h"

namespace {

const QString &written(const QString &cell) {
    return cell;
}

QString written(int cell) {
    return spacedDecimal(cell);
}

template<typename Value>
Value read(QStringView text) {
    if constexpr (std::is_same_v<Value, QString>)
        return text.toString();
    else
        return rounded(tableNumber(text));
}

template<typename Value>
QString Vectortostring(const Table<Value> &table, int row, int firstColumn, int lastColumn) {
    QString line;
    for (int column = firstColumn; column <= lastColumn; ++column) {
        line += written(table(column, row));
        line += u'\t';
    }
    return line + u"\r\n"_s;
}

template<typename Value>
void Stringtovector(QStringView text, Table<Value> &table, int row, int firstColumn,
                    int lastColumn) {
    for (int column = firstColumn; column <= lastColumn; ++column) {
        const qsizetype tab = text.indexOf(u'\t');
        if (tab < 0)
            return;
        table.set(column, row, read<Value>(text.first(tab)));
        text = text.sliced(tab + 1);
    }
}

} // namespace

template<typename Value>
QString Arraytostring(const Table<Value> &table, const CellRange &range) {
    QString text;
    for (int row = range.firstRow; row <= range.lastRow; ++row)
        text += Vectortostring(table, row, range.firstColumn, range.lastColumn);
    return text;
}

template<typename Value>
void Stringtoarray(QStringView text, Table<Value> &table, const CellRange &range,
                   int shortestLine) {
    for (int row = range.firstRow; row <= range.lastRow;) {
        const qsizetype lineFeed = text.indexOf(u'\n');
        if (lineFeed < 0)
            return;
        if (lineFeed >= shortestLine)
            Stringtovector(text.first(lineFeed), table, row++, range.firstColumn, range.lastColumn);
        text = text.sliced(lineFeed + 1);
    }
}

bool Guardaarreglo(const QString &path, const TextTable &table, const CellRange &range,
                   Prompts &prompts) {
    return Guardacadena(path, Arraytostring(table, range), prompts);
}

template QString Arraytostring(const TextTable &, const CellRange &);
template QString Arraytostring(const NumberTable &, const CellRange &);
template void Stringtoarray(QStringView, TextTable &, const CellRange &, int);
template void Stringtoarray(QStringView, NumberTable &, const CellRange &, int);
