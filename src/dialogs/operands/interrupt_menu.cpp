#include "dialogs/operands/interrupt_menu.h"

#include "dialogs/operands/configuration_change.h"
#include "model/configuration/chip_timers.h"
#include "model/configuration/defaults.h"
#include "model/configuration/scan_frequencies.h"
#include "tasks/fast_tasks.h"
#include "tasks/timer_users.h"
#include "workbench/workbench.h"

namespace {

/// The entries above the routines in the input box, and the questions that follow them.
struct RoutineWords {
    QStringView switchOff, rename, add;
    QStringView renamePrompt, addPrompt, proposal;
};
constexpr RoutineWords fastTaskWords{u"<DESACTIVAR LA TAREA VELOZ>",
                                     u"<RENOMBRAR RUTINA DE LA TAREA>",
                                     u"<AGREGAR RUTINA DE LA TAREA>",
                                     u"Digite el Nuevo Nombre de la Rutina de la Tarea",
                                     u"Digite el Nombre de la Rutina de la Tarea",
                                     u"Tarea de"};
constexpr RoutineWords interruptWords{u"<DESACTIVAR LA INTERRUPCION>",
                                      u"<RENOMBRAR RUTINA SERVICIO>",
                                      u"<AGREGAR RUTINA DE SERVICIO>",
                                      u"Digite el Nuevo Nombre de la Rutina de Servicio",
                                      u"Digite el Nombre de la Rutina de Servicio",
                                      u"Servicio de"};

constexpr QStringView fastSlotNames[Tareaveloz::slotCount] = {
    u"Sobreflujo Timer 1", u"Compara Tmr1  Chn0", u"Compara Tmr1  Chn1", u"Compara Tmr1  Chn2",
    u"Sobreflujo Timer 2", u"Compara Tmr2  Chn0", u"Compara Tmr2  Chn1", u"Módulo Tiempo Real"};

/// The routine that an entry of the box stands for. Nothing: the user gives it no usable name.
std::optional<ServiceRoutine> routineOfEntry(Workbench &workbench, int vector, const QString &entry,
                                             const RoutineWords &words) {
    if (entry != words.rename && entry != words.add)
        return ServiceRoutine{upper(entry), entry};

    const QString present = serviceRoutineOf(workbench.open.sistema, vector);
    const bool renames = entry == words.rename && !present.isEmpty();
    const auto answer = workbench.prompts.input(
        {.prompt = (renames ? words.renamePrompt : words.addPrompt).toString(),
         .proposal = renames ? present : words.proposal.toString()});
    const QString name = upper(trim(answer.value_or(QString())));
    if (!(renames && name == present) && !isNewName(workbench, name))
        return {};
    return ServiceRoutine{name, renames ? present : name};
}

void tellNoRoomForRoutine(Workbench &workbench) {
    workbench.prompts.message({.text = noRoomForRoutine.toString()});
}

InputAnswer askForFastTask(Workbench &workbench, int slot, int vector) {
    const Sistema61 &sistema = workbench.open.sistema;
    const Tareaveloz present = fastTaskIn(sistema, slot).value_or(Tareaveloz{.frequency = u"0"_s});
    return askFor(workbench,
                  {.mode = InputMode::VLZ,
                   .prompt = u"Digite la Frecuencia de La Tarea Veloz por "_s
                             + (isOverflowSlot(slot) ? u"Sobreflujo"_s : u"Comparación"_s),
                   .proposal = present.frequency,
                   .value = slot,
                   .argument = (present.fromCounter ? u'1' : u'0')
                               + sistema.Interfaz(vector, row::interruptVectors)});
}

/// A block may read its counter or its flag.
bool mayResetTimer(Workbench &workbench, int timer) {
    return workbench.prompts.message(
               {.text = u"El Temporizador %1 ya Está Configurado con Otra Frecuencia. ¿Cambiarla?"_s
                            .arg(timer),
                .buttons = Prompts::Buttons::YesNo})
           == Prompts::Answer::Yes;
}

void editFastTask(Workbench &workbench, int slot) {
    Sistema61 &sistema = workbench.open.sistema;
    const int vector = Tareaveloz::vectors[std::size_t(slot)];
    const InputAnswer answer = askForFastTask(workbench, slot, vector);
    if (answer.text.isEmpty())
        return;
    if (answer.argument == fastTaskWords.switchOff)
        return removeFastTask(sistema, slot);
    const auto routine = routineOfEntry(workbench, vector, answer.argument, fastTaskWords);
    if (!routine)
        return;

    FastTaskWish wish{trim(mid(answer.text, 2)), answer.text.startsWith(u'1'), *routine};
    FastTaskResult result = declareFastTask(sistema, slot, wish);
    if (result == FastTaskResult::TimerIsSet) {
        wish.resetsTimer = true;
        if (!mayResetTimer(workbench, timerOfSlot(slot)))
            return;
        result = declareFastTask(sistema, slot, wish);
    }
    switch (result) {
    case FastTaskResult::Declared:
        Pordefecto(sistema, workbench.libraries);
        break;
    case FastTaskResult::BadFrequency:
        workbench.prompts.message({.text = badFrequency});
        break;
    case FastTaskResult::TimerPaces:
        workbench.prompts.message({.text = u"Debe Modificar el Muestreador de la Tarea Rápida, "
                                           u"Antes de Ejecutar Esta Operación"_s});
        break;
    case FastTaskResult::TimerInUse:
    case FastTaskResult::TimerIsSet:
        workbench.prompts.message(
            {.text = u"El Temporizador %1 ya Tiene Otro Uso, que no Admite Esta Tarea Veloz"_s.arg(
                 timerOfSlot(slot))});
        break;
    case FastTaskResult::NoRoomForRoutine:
        tellNoRoomForRoutine(workbench);
        break;
    case FastTaskResult::NoSuchInterrupt: // its item is disabled
        break;
    }
}

Prompts::Item fastSlotItem(Workbench &workbench, int slot) {
    const Sistema61 &sistema = workbench.open.sistema;
    const int vector = Tareaveloz::vectors[std::size_t(slot)];
    const QString routine = fastTaskIn(sistema, slot)
                                ? sistema.Interfaz(vector, row::interruptVectors)
                            : isTakenFromTasks(sistema, slot) ? u"Ocupado"_s
                                                              : u"Libre"_s;
    const bool hasTimer = hasTimerFor(sistema, slot);
    Prompts::Item item = changingItem(
        workbench, u"%1  [%2] ..."_s.arg(fastSlotNames[slot], routine),
        [&workbench, slot] { editFastTask(workbench, slot); },
        slot == timeBaseSlot ? hasTimeBaseModule(sistema) : hasTimer);
    item.enabled = hasTimer && isAvailableVector(sistema, vector);
    return item;
}

} // namespace

Prompts::Item fastTaskMenu(Workbench &workbench) {
    Prompts::Item menu{.text = u"Declarar Tareas Veloces"_s};
    for (int slot = 0; slot < Tareaveloz::slotCount; ++slot)
        menu.items += fastSlotItem(workbench, slot);
    return menu;
}

void Activainterrupcion(Workbench &workbench) {
    Sistema61 &sistema = workbench.open.sistema;
    const InputAnswer answer = askFor(
        workbench, {.mode = InputMode::EVN, .prompt = u"Seleccione la Interrupción a Activar"_s});
    const int vector = wholeNumber(answer.text);
    if (!isAvailableVector(sistema, vector))
        return;
    if (answer.argument == interruptWords.switchOff)
        return releaseInterrupt(sistema, vector);
    const auto routine = routineOfEntry(workbench, vector, answer.argument, interruptWords);
    if (routine && !serveInterrupt(sistema, vector, *routine))
        tellNoRoomForRoutine(workbench);
}
