#include "dialogs/operands/module_menu.h"

#include "dialogs/operands/configuration_change.h"
#include "dialogs/operands/interrupt_menu.h"
#include "dialogs/operands/new_states.h"
#include "model/configuration/defaults.h"
#include "model/configuration/name_marks.h"
#include "model/configuration/symbol_areas.h"
#include "tasks/sequences.h"
#include "tasks/service_routines.h"
#include "workbench/workbench.h"

namespace {

void tellAreaIsFull(Workbench &workbench, SymbolArea area) {
    workbench.prompts.message({.text = area == SymbolArea::Routines
                                           ? noRoomForRoutine.toString()
                                           : u"No se Puedene Agregar más Funcionales"_s});
}

/// The box offers both kinds, whichever was asked for.
void addRoutineOrModule(Workbench &workbench, SymbolArea proposed) {
    Sistema61 &sistema = workbench.open.sistema;
    if (freeEntries(sistema, proposed) == 0)
        return tellAreaIsFull(workbench, proposed);
    const InputAnswer answer = askFor(
        workbench, proposed == SymbolArea::Routines
                       ? InputQuestion{InputMode::RUT, u"Digite el Nombre de la Rutina"_s}
                       : InputQuestion{InputMode::FUN, u"Digite el Nombre del Módulo Funcional"_s});
    const QString name = upper(answer.text);
    if (!isNewName(workbench, name))
        return;
    const bool isModule = answer.argument == u"FUN";
    const SymbolArea area = isModule ? SymbolArea::Modules : SymbolArea::Routines;
    if (!Buscareemplazo(sistema, area, {isModule ? Propfunciones::modifica({}, name) : name}))
        tellAreaIsFull(workbench, area);
}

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
    add(u"Agregar Rutina ..."_s, [&] { addRoutineOrModule(workbench, SymbolArea::Routines); });
    add(u"Agregar Funcional ..."_s, [&] { addRoutineOrModule(workbench, SymbolArea::Modules); });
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
