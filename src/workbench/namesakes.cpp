#include "workbench/namesakes.h"

#include "names/pins.h"
#include "workbench/workbench.h"

namespace {

/// An edge is 1 in one turn only.
bool mayReadOtherInputs(Workbench &workbench, const Programa61 &programa, const QList<int> &rows,
                        const Sistema61 &before) {
    const auto edgesOf = [](const Sistema61 &sistema) {
        return Listaascendentes(sistema) + Listadescendentes(sistema);
    };
    const Sistema61 &sistema = workbench.open.sistema;
    const QStringList levels = Listaentradas(sistema), edges = edgesOf(sistema);
    const QStringList formerLevels = Listaentradas(before), formerEdges = edgesOf(before);
    for (const int row : rows)
        for (int index = 0; index < Programa61::operandCount; ++index) {
            const QString input = programa.Main(Programa61::OperandValue + index, row);
            const bool isEdge = formerLevels.contains(input) && edges.contains(input);
            if (!isEdge && !(formerEdges.contains(input) && levels.contains(input)))
                continue;
            const QString question =
                u"Hay Dispositivos que Usan %1 como %2, y en este Programa es %3. Desea Continuar?"_s
                    .arg(input, isEdge ? u"Nivel"_s : u"Flanco"_s,
                         isEdge ? u"un Flanco"_s : u"un Nivel"_s);
            return workbench.prompts.message(
                       {.text = question, .buttons = Prompts::Buttons::YesNo, .cautious = true})
                   == Prompts::Answer::Yes;
        }
    return true;
}

} // namespace

bool mayUseNamesakes(Workbench &workbench, const Programa61 &programa, const QList<int> &rows,
                     const Sistema61 &before, Renames renames) {
    return mayUseOtherBytes(workbench, programa, rows, before, renames)
           && mayUseHighBytes(workbench, programa, rows, before)
           && mayReadOtherInputs(workbench, programa, rows, before);
}
