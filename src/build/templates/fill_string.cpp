#include "build/templates/fill_string.h"

#include "build/resources/display.h"
#include "build/templates/alias_builder.h"
#include "platform/numbers.h"

namespace {

QString escapedByte(int value) {
    return u'\\' + hexadecimal(value, 2);
}

/// High byte first.
QString escapedWord(int value) {
    return escapedByte(value >> 8) + escapedByte(value);
}

/// The table in this row of the configuration.
QString tableValues(BuildContext &context, int row) {
    constexpr int firstValue = 1, lastValue = 32, width = 34;
    const Sistema61 &sistema = context.sistema;
    const bool words = sistema.Interfaz(width, row) == u"16 Bits";
    Armanombres(context);

    QString values;
    int cell = firstValue;
    for (; cell <= lastValue && !sistema.Interfaz(cell, row).isEmpty(); ++cell) {
        QString value = sistema.Interfaz(cell, row);
        const auto isNumeric = [&value](QStringView also) {
            const QChar first = value.isEmpty() ? QChar() : value.front();
            return (first >= u'0' && first <= u'9') || also.contains(first);
        };
        if (!isNumeric(u",&")) {
            value = Aliastoreal(context.prepared.aliases, value).text;
            if (!isNumeric({})) {
                values += u"\\\\"_s + value + u"\\\\"_s;
                continue;
            }
        }
        values += words ? escapedWord(wholeNumber(value)) : escapedByte(wholeNumber(value));
    }
    return decimal(cell - firstValue) + (words ? u"::"_s : u":"_s) + values;
}

/// The display format in this cell, as it was turned into bytes.
QString formatBytes(Sistema61 &sistema, int cell, int column) {
    constexpr int charactersPerByte = 3;
    Armaplantillas(sistema);
    const QString &bytes = sistema.Interfaz(cell, row::displayWork + column);
    return decimal(int(bytes.size()) / charactersPerByte) + u':' + bytes;
}

/// The four parameters of the converter channel that this cell belongs to.
QString channelParameters(const Sistema61 &sistema, int cell) {
    constexpr int cellsPerChannel = 4, firstParameter = 2;
    const int first = cell - cell % cellsPerChannel + firstParameter;
    QString result = u"8:"_s;
    for (int parameter = first; parameter < first + 2; ++parameter)
        for (int row = row::converter; row < row::converter + 2; ++row)
            result += escapedWord(wholeNumber(sistema.Interfaz(parameter, row)));
    return result;
}

} // namespace

QString Cadenavalores(BuildContext &context, const GridPage &page) {
    constexpr int tablesPerPage = 8;
    const int cell = page.Fila - 1, column = page.Columna - 1;
    if (page.key == u"F1")
        return tableValues(context, row::romTables + column);
    if (page.key == u"F2")
        return tableValues(context, row::romTables + tablesPerPage + column);
    if (page.key == u"F5")
        return tableValues(context, row::moreRomTables + column);
    if (page.key == u"F3")
        return formatBytes(context.sistema, cell, column);
    if (page.key == u"E5")
        return channelParameters(context.sistema, cell);
    return {};
}
