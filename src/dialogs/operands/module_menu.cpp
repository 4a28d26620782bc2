#include "dialogs/operands/module_menu.h"

#include "dialogs/operands/configuration_change.h"
#include "dialogs/operands/declarations.h"
#include "dialogs/operands/interrupt_menu.h"
#include "dialogs/operands/new_states.h"
#include "model/configuration/defaults.h"
#include "tasks/sequences.h"
#include "workbench/workbench.h"

namespace {

/// What a dialogue has declared may need cells that the chip library has defaults for.
Prompts::Item declaringItem(Workbench &workbench, const QString &text,
                            const std::function<void()> &dialogue) {
    return changingItem(workbench, text, [&workbench, dialogue] {
        const Sistema61 before = workbench.open.sistema;
        dialogue();
        if (workbench.open.sistema != before)
            Pordefecto(workbench.open.sistema, workbench.libraries);
    });
}

} // namespace

Prompts::Item moduleMenu(Workbench &workbench) {
    Prompts::Item menu{.text = u"Agregar Módulos al Programa"_s};
    const auto add = [&](const QString &text, const std::function<void()> &dialogue) {
        menu.items += declaringItem(workbench, text, dialogue);
    };
    menu.items = {
        {u"Agregar Rutina ..."_s, [&] { declareRoutine(workbench); }},
        {u"Agregar Funcional ..."_s,
         [&] { declareModule(workbench, u"Digite el Nombre del Módulo Funcional"_s); }},
    };
    add(u"Declarar Evento ..."_s, [&] { Activainterrupcion(workbench); });
    add(u"Agregar Secuencia ..."_s, [&] { Agregasecuencia(workbench); });

    const Sistema61 &sistema = workbench.open.sistema;
    const std::optional<int> open = sequenceOfKey(workbench.servicios.Menuactual);
    for (int sequence = 0; sequence < sequencesIn(sistema); ++sequence)
        if (open.value_or(sequence) == sequence)
            add(u"Agregar Estado a "_s + nameOfSequence(sistema, sequence),
                [&workbench, sequence] { Agregaestados(workbench, sequence); });
    return menu;
}
