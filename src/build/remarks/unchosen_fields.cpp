#include "build/remarks/finders.h"
#include "build/resources/data_sheets.h"
#include "build/resources/display.h"
#include "build/resources/scan_groups.h"

#include <QSet>

/// How many fields of the format get a variable from data sheets. One that a block calls goes on
/// with those of the sheet before it.
static int fieldsShown(const QList<DataSheet> &sheets, int format) {
    qsizetype most = 0, own = visualizerCount;
    for (const DataSheet &sheet : sheets) {
        most = std::max(most, sheet.items.size());
        if (sheet.format == format)
            own = std::min(own, sheet.items.size());
    }
    return int(std::min(most, own));
}

QList<BuildRemark> findUnchosenField(const ProgramSurvey &survey) {
    const Sistema61 &sistema = survey.sistema;
    const Programa61 &programa = survey.programa;
    const QString label = u"PVIS"_s;
    if (!someGroupServes(sistema, group::display) || survey.isInAssembly(label))
        return {};

    QSet<int> formats = {0}; // the display begins with it
    QSet<QString> chosen;
    for (int row = 1; row <= programa.Cantidadmain(); ++row)
        for (int index = 0; index < Programa61::operandCount; ++index) {
            const QString operand = programa.Main(Programa61::OperandValue + index, row);
            if (callsFormat(programa.Main(Programa61::Instruction, row), operand))
                formats += formatOfOperand(operand);
            else if (operand.startsWith(u'['))
                chosen += survey.real(operand);
        }
    const QList<DataSheet> sheets = shownDataSheets(sistema);
    for (const DataSheet &sheet : sheets)
        formats += sheet.format;
    QString text;
    QStringList missing; // all formats show the same in a field
    for (int format = 0; format < formatCount; ++format) {
        const int fields = formats.contains(format) && hasFormat(sistema, format)
                               ? layOutFormat(sistema, sistema[formatCell(format)]).fields
                               : 0;
        for (int field = fieldsShown(sheets, format); field < fields; ++field) {
            const QString pointer =
                u"[%1_%2]"_s.arg(sistema[cell::formatPointerPrefix], decimal(field));
            if (chosen.contains(label + decimal(field) + u'_') || missing.contains(pointer))
                continue;
            if (missing.isEmpty())
                text = u"Ningún Dispositivo Dice qué Muestra el Campo %1 del Formato %2. %4Ponga "
                       "una PRESENTACION en %3, o Quite ese Campo. Cada Campo Tiene Hasta Cuatro "
                       "Cifras"_s.arg(decimal(field + 1), zeroPadded(format, 2), pointer,
                                      sheets.isEmpty() ? QString()
                                                       : u"Agregue su Variable a la Planilla, "_s);
            missing += pointer;
        }
    }
    if (missing.isEmpty())
        return {};
    if (missing.size() > 1)
        text += u". También Falta en "_s + missing.sliced(1).join(u", "_s);
    return {{text, 0, missing}};
}
