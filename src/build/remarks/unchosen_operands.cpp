#include "build/codegen/operand_use.h"
#include "build/remarks/finders.h"
#include "build/resources/display.h"
#include "build/resources/display_plan.h"
#include "model/program/name_uses.h"

#include <QMap>
#include <QSet>

namespace {

/// A timer, an edge and a counter of events keep something there by themselves.
bool writes(const Programa61 &programa, const ProgramSurvey::Block &block, int index) {
    const OperandUse use = OperandUse::of(programa, block.row, index);
    return use.writes || index == memoryOperand(programa, block.row)
           || (block.operation == u"RT" && use.kind == u'F');
}

} // namespace

std::optional<BuildRemark> findUnchosenOperand(const ProgramSurvey &survey) {
    const Sistema61 &sistema = survey.sistema;
    // The keypad's dialog declares these, but the keypad writes them only when they are chosen.
    QStringList names{u"CODIGO_DE_TECLA"_s, u"ESTADO_TECLADO"_s, u"PULSA_TECLADO"_s,
                      u"SUELTA_TECLADO"_s};
    for (const auto &[prefix, number] :
         {std::pair(cell::temporaryBitPrefix, u'A'), {cell::temporaryRegisterPrefix, u'0'}})
        names += u'[' + sistema[prefix] + number + u']';
    QMap<QString, int> read; // the row of the first block that reads each; 0: none does
    for (const QString &name : std::as_const(names))
        if (!isUsedInSettings(sistema, name) && !survey.isInAssembly(survey.real(name)))
            read[name] = 0;
    for (const auto &sheet : survey.sheets)
        for (const auto &block : sheet.blocks)
            for (int index = 0; index < block.operands.size(); ++index) {
                const auto found = read.find(OperandPart::of(block.operands[index]).name);
                if (found == read.end())
                    continue;
                if (writes(survey.programa, block, index))
                    read.erase(found);
                else if (*found == 0 && sheet.runners != 0)
                    *found = block.row;
            }
    for (const auto &[name, row] : read.asKeyValueRange())
        if (row > 0)
            return BuildRemark{
                u"Este Dispositivo Lee %1, que Ninguno Escribe: para Él Siempre Vale "
                "0. Elija lo que Debe Leer"_s.arg(name),
                row};
    return {};
}

std::optional<BuildRemark> findUnchosenField(const ProgramSurvey &survey) {
    const Sistema61 &sistema = survey.sistema;
    const Programa61 &programa = survey.programa;
    const QString label = u"PVIS"_s;
    if (!someGroupServes(sistema, group::display) || hasDataSheets(sistema)
        || survey.isInAssembly(label))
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
    for (int format = 0; format < formatCount; ++format) {
        const int fields = formats.contains(format) && hasFormat(sistema, format)
                               ? layOutFormat(sistema, sistema[formatCell(format)]).fields
                               : 0;
        for (int field = 0; field < fields; ++field)
            if (!chosen.contains(label + decimal(field) + u'_'))
                return BuildRemark{
                    u"Ningún Dispositivo Dice qué Muestra el Campo %1 del Formato %2. Ponga una "
                    "PRESENTACION en [%3_%4], o Quite ese Campo. Cada Campo Tiene Hasta Cuatro "
                    "Cifras"_s.arg(decimal(field + 1), zeroPadded(format, 2),
                                   sistema[cell::formatPointerPrefix], decimal(field))};
    }
    return {};
}
