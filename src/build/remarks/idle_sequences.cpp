#include "build/codegen/program_flow.h"
#include "build/remarks/finders.h"
#include "build/resources/state_machines.h"
#include "tasks/sequences.h"

#include <QSet>

std::optional<BuildRemark> findIdleSequence(const BuildContext &context) {
    const Sistema61 &sistema = context.sistema;
    const Programa61 &programa = context.programa;
    QSet<int> selected; // also by a block that is switched off: somebody wants that
    for (int row = 1; row <= programa.Cantidadmain(); ++row)
        if (const std::optional<int> sequence = sequenceCalledIn(sistema, programa, row))
            selected += countingSequence(sistema, *sequence);
    const ProgramFlow flow = flowOf(sistema, programa, context.prepared.aliases);
    for (int sheet = 0; sheet < segment::count; ++sheet) {
        const int sequence = segment::sequenceOf(sheet);
        if (sequence < 0 || flow[std::size_t(sheet)] != 0
            || selected.contains(countingSequence(sistema, sequence)))
            continue;
        if (const QList<int> blocks = blocksIn(programa, sheet); !blocks.isEmpty())
            return BuildRemark{u"Nada Ejecuta los Estados de %1. Ponga en una Tarea su SELECTOR de "
                               "Estados"_s.arg(sistema[sequenceNameCell(sequence)]),
                               blocks.first()};
    }
    return {};
}
