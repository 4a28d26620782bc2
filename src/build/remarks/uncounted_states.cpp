#include "build/codegen/operand_use.h"
#include "build/remarks/finders.h"
#include "build/remarks/packed_digits.h"
#include "build/resources/state_machines.h"
#include "names/sequences.h"

#include <algorithm>

QList<BuildRemark> findUncountedState(const ProgramSurvey &survey) {
    const Sistema61 &sistema = survey.sistema;
    QList<BuildRemark> remarks;
    for (int sequence = 0; sequence < segment::sequenceCount; ++sequence) {
        const QChar form = stateFormOf(sistema, sequence);
        if (countsStates(form))
            continue;
        const QString present = stateRegisterOf(sistema, sequence);
        const QStringList states = QStringList{present} + Listaestados(sistema, sequence);
        const auto isComparedWithStates = [&](const QString &copy) {
            return survey.hasBlock([&](const ProgramSurvey::Block &block) {
                return block.operation != u"MV" && block.operands.contains(copy)
                       && std::ranges::any_of(states, [&](const QString &state) {
                              return block.operands.contains(state);
                          });
            });
        };
        const auto isUnknownCopy = [&](const ProgramSurvey::Block &block) {
            const int copied = firstOperand(survey, block);
            const bool isWhole = !hasLongStates(form)
                                 || OperandUse::of(survey.programa, block.row, copied).kind == u'W';
            return block.operation == u"MV" && block.operands[copied] == present
                   && !(isWhole && isComparedWithStates(block.operands[copied + 1]));
        };
        for (const auto &sheet : survey.sheets)
            for (const auto &block : sheet.blocks) {
                const bool isGivenNumber =
                    survey.writes(block, present) && constantIn(survey, block);
                if (sheet.runners != 0 && (isGivenNumber || isUnknownCopy(block)))
                    remarks += BuildRemark{
                        u"Este Dispositivo %1 %2, que en el Formato %3 No es el Número del Estado. "
                        "Elija el Formato I en la Página Recursos"_s.arg(
                            isGivenNumber ? u"Cambia"_s : u"Copia"_s, present, form),
                        block.row};
            }
    }
    return remarks;
}
