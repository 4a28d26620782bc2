#include "names/display.h"

#include "build/resources/display.h"
#include "names/in_use.h"
#include "platform/numbers.h"

namespace {

QStringList displayFormats(const Sistema61 &sistema) {
    return namesInTwoRows(sistema, row::displayFormats);
}

} // namespace

QStringList Listavisualizadores(Sistema61 &sistema) {
    Armaplantillas(sistema);
    QStringList names;
    for (int field = 0; field < wholeNumber(sistema[cell::numericFields]); ++field)
        names += bracketed(sistema[cell::formatPointerPrefix] + u'_' + decimal(field));
    return names;
}

QStringList Listaformatos(const Sistema61 &sistema) {
    QStringList formats = displayFormats(sistema);
    for (int i = 0; i < formats.size(); ++i)
        formats[i] = operandOfFormat(i, formats[i]);
    return formats;
}

QStringList formatTables(const Sistema61 &sistema) {
    if (!usesDisplay(sistema)) // then no build places them
        return {};
    const QStringList formats = displayFormats(sistema);
    QStringList names;
    for (int i = 0; i < formats.size(); ++i)
        if (!formats[i].startsWith(u'.'))
            names += u"[FORMATO_%1]"_s.arg(i);
    return names;
}
