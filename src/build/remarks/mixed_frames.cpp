#include "build/codegen/nesting.h"
#include "build/codegen/operand_use.h"
#include "build/remarks/finders.h"
#include "build/resources/named_things.h"
#include "build/resources/scan_tasks.h"

#include <algorithm>
#include <bit>

namespace {

/// How many bytes a frame has, as far as the block tells, which fills it from variables.
int bytesForFrame(const ProgramSurvey &survey, int row) {
    int bytes = 0;
    bool copiesVariables = false;
    for (int operand = 0; operand < Programa61::operandCount; ++operand) {
        const OperandPart part =
            OperandPart::of(survey.programa.Main(Programa61::OperandValue + operand, row));
        if (!OperandUse::of(survey.programa, row, operand).writes)
            copiesVariables |= isInRam(thingNamed(survey.prepared, part.name).thing);
        else if (survey.real(part.name).startsWith(u"TXBUF_"))
            bytes = part.first + bytesUsed(survey.programa, survey.prepared.aliases, row, operand);
    }
    return copiesVariables ? bytes : 0;
}

} // namespace

std::optional<BuildRemark> findMixedFrame(const ProgramSurvey &survey) {
    constexpr int bitsOfCharacter = 10;
    const double rate = std::max(1.0, number(survey.sistema[cell::serialRate]));
    for (const auto &sheet : survey.sheets) {
        if (!isScanTask(sheet.segment) || sheet.runners == 0)
            continue;
        const int group = scanGroups[std::countr_zero(sheet.runners)];
        const double bytesInTurn = rate / bitsOfCharacter / turnsInSecond(survey.sistema, group);
        Nesting nesting;
        for (const auto &block : sheet.blocks) {
            nesting.goOn(survey.programa, block.row);
            if (nesting.branches.isEmpty() && !hasEnabler(survey.programa, block.row)
                && bytesForFrame(survey, block.row) > bytesInTurn + 1)
                return BuildRemark{
                    u"Este Dispositivo Cambia el Buffer También Mientras se Transmite, y un Entero "
                    "Puede Salir con Medio Valor Viejo y Medio Nuevo. Habilítelo con la Bandera de "
                    "Transmisión Negada"_s,
                    block.row};
        }
    }
    return {};
}
