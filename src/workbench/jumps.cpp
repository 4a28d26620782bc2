#include "workbench/jumps.h"

#include "platform/numbers.h"
#include "tree/explorer_state.h"
#include "tree/resource_needs.h"
#include "workbench/navigation.h"
#include "workbench/workbench.h"

#include <utility>

namespace {

/// A sheet opens with the cursor on its first block.
void goToStartOf(Workbench &workbench, const QString &key) {
    if (const Nodoarbol node = projectTree(workbench).Consultanodo(key); node.isSheet())
        workbench.cursor.Puntero = workbench.open.programa.Mapa(Programa61::FirstRow, node.segment);
    Seleccionamenu(workbench, key);
}

/// A block needs the same resource with its enabler as without.
QString codeWithoutEnabler(const Programa61 &programa, int row) {
    constexpr qsizetype enablerLetter = 2;
    QString code = programa.Main(Programa61::Instruction, row);
    // Not by its first operand: some devices always have an enabler, and it is part of their code.
    if (programa.Main(Programa61::PropertyClass, row).startsWith(u'H'))
        code.remove(enablerLetter, 1).replace(u'_', u"N_"_s);
    return code;
}

} // namespace

bool Saltaventana(Workbench &workbench, Jump step) {
    ExplorerState &explorer = *workbench.explorer;
    if (step == Jump::Find) {
        explorer.Saltos.push({workbench.servicios.Menuactual, currentNode(workbench).segment});
        explorer.destination = destinationOfOperand(explorer.tree, workbench.open.sistema,
                                                    workbench.open.programa, workbench.cursor);
        emit workbench.servicios.changed();
        return explorer.destination.has_value();
    }
    const std::optional<Destination> destination = std::exchange(explorer.destination, {});
    if (!destination)
        return false;
    goToStartOf(workbench, destination->key);
    if (!destination->text.isEmpty())
        emit workbench.servicios.showText(destination->text);
    return true;
}

void goBack(Workbench &workbench) {
    const std::optional<WindowHistory::Origin> origin = workbench.explorer->Saltos.pop();
    if (!origin) {
        workbench.servicios.Mensaje(u"NO HAY ORIGEN PARA REGRESAR"_s);
        return;
    }
    // The keys of the events move up when one of them goes; their segments stay.
    const QString sheet = projectTree(workbench).keyOfSegment(origin->segment);
    goToStartOf(workbench, sheet.isEmpty() ? origin->key : sheet);
}

bool canGoBack(const Workbench &workbench) {
    return !workbench.explorer->Saltos.empty();
}

bool Autoasistentes(Workbench &workbench) {
    constexpr int expert = 2;
    const Sistema61 &sistema = workbench.open.sistema;
    const Programa61 &programa = workbench.open.programa;
    if (number(sistema[cell::userProfile]) > expert)
        return false;
    const QString instruction = codeWithoutEnabler(programa, workbench.cursor.Puntero);
    if (const QString dialog = dialogOfMissingResource(sistema, instruction); !dialog.isEmpty()) {
        emit workbench.servicios.sheetChanged();
        emit workbench.servicios.openDialog(dialog);
        return true;
    }
    if (lacksBusRoutine(programa, instruction))
        workbench.prompts.message(
            {.text = u"Debe Invocar La Rutina \"I2CDEVICE\" Desde Alguna de las Tareas \r\n"
                     u"Del Mismo Grupo en el Cual Está Pegando Este Dispositivo"_s});
    return false;
}
