#include "build/templates/fill_string.h"

#include "build/resources/byte_text.h"
#include "build/resources/converter_channel.h"
#include "build/resources/display.h"
#include "build/resources/table_bytes.h"
#include "build/resources/tables.h"
#include "build/templates/alias_builder.h"

namespace {

QString tableValues(BuildContext &context, int table) {
    const int row = user_table::rowOf(table);
    const bool words = context.sistema.Interfaz(user_table::width, row) == u"16 Bits";
    Armanombres(context);
    const TableBytes bytes = tableBytes(context.sistema, context.prepared.aliases, row, words);
    return decimal(bytes.count) + (words ? u"::"_s : u":"_s) + bytes.text;
}

/// The display format in this cell, as it was turned into bytes.
QString formatBytes(Sistema61 &sistema, int cell, int column) {
    const int charactersPerByte = int(escapedByte(0).size());
    Armaplantillas(sistema);
    const QString &bytes = sistema.Interfaz(cell, row::displayWork + column);
    return decimal(int(bytes.size()) / charactersPerByte) + u':' + bytes;
}

} // namespace

QString Cadenavalores(BuildContext &context, const GridPage &page) {
    constexpr int tablesPerPage = 8;
    const int cell = page.Fila - 1, column = page.Columna - 1;
    if (page.key == u"F1")
        return tableValues(context, column);
    if (page.key == u"F2")
        return tableValues(context, tablesPerPage + column);
    if (page.key == u"F5")
        return tableValues(context, 2 * tablesPerPage + column);
    if (page.key == u"F3")
        return formatBytes(context.sistema, cell, column);
    if (page.key == u"E5")
        return u"8:"_s + converterChannel(context.sistema, cell / ConverterChannel::length).scale();
    return {};
}
