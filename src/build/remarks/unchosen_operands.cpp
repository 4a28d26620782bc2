#include "build/codegen/operand_use.h"
#include "build/remarks/finders.h"
#include "build/resources/display.h"
#include "build/resources/display_plan.h"
#include "model/program/name_uses.h"

#include <QSet>

#include <algorithm>

namespace {

/// An edge keeps its memory there by itself.
bool writes(const Programa61 &programa, int row, int index) {
    const OperandUse use = OperandUse::of(programa, row, index);
    return use.writes || (use.kind == u'B' && index == memoryOperand(programa, row));
}

struct UnwrittenName {
    int row; ///< of the first block that reads it; 0: none does
    QString name;
    bool isCount = false; ///< a timer counts there
};

} // namespace

std::optional<BuildRemark> findUnchosenOperand(const ProgramSurvey &survey) {
    const Programa61 &programa = survey.programa;
    const Sistema61 &sistema = survey.sistema;

    // Of several blocks the first one is told.
    QList<UnwrittenName> read;
    for (const auto &[prefix, number] :
         {std::pair(cell::temporaryBitPrefix, u'A'), {cell::temporaryRegisterPrefix, u'0'}})
        read.append({0, u'[' + sistema[prefix] + number + u']'});
    read.removeIf([&](const UnwrittenName &one) {
        return isUsedInSettings(sistema, one.name) // by a service
               || survey.isInAssembly(survey.real(one.name));
    });
    for (const auto &sheet : survey.sheets)
        for (const auto &[row, operation, operands] : sheet.blocks)
            for (int index = 0; index < operands.size(); ++index) {
                const auto found = std::ranges::find(read, OperandPart::of(operands[index]).name,
                                                     &UnwrittenName::name);
                if (found == read.end())
                    continue;
                if (writes(programa, row, index)) {
                    read.erase(found);
                    continue;
                }
                const bool isCount = index == memoryOperand(programa, row);
                if (sheet.runners != 0 && (found->row == 0 || (isCount && !found->isCount)))
                    *found = {row, found->name, isCount};
            }
    const auto found = std::ranges::find_if(read, [](const auto &one) { return one.row > 0; });
    if (found == read.end())
        return {};
    const QString text =
        found->isCount ? u"Este Temporizador Puede Perder la Cuenta que Lleva en %1, Porque Otros "
                         "Dispositivos También lo Usan. Déle su Propia Variable"_s
                       : u"Este Dispositivo Lee %1, que Ninguno Escribe: para Él Siempre Vale 0. "
                         "Elija lo que Debe Leer"_s;
    return BuildRemark{text.arg(found->name), found->row};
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
