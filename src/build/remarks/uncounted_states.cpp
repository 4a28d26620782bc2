#include "build/remarks/finders.h"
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
        const auto isWhole = [&](int row) {
            return !hasLongStates(form)
                   || survey.programa.Main(Programa61::Instruction, row).startsWith(u"MVW");
        };
        for (const auto &sheet : survey.sheets)
            for (const auto &block : sheet.blocks)
                if (sheet.runners != 0 && block.operation == u"MV"
                    && block.operands.first() == present
                    && !(isWhole(block.row) && isComparedWithStates(block.operands[1])))
                    remarks += BuildRemark{
                        u"Este Dispositivo Copia %1, que en el Formato %2 No es el Número del "
                        "Estado. Elija el Formato I en la Página Recursos"_s.arg(present, form),
                        block.row};
    }
    return remarks;
}
