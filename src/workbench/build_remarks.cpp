#include "workbench/build_remarks.h"

#include "build/codegen/shared_memories.h"
#include "build/codegen/unchosen_operands.h"
#include "build/resources/scan_tasks.h"
#include "model/configuration/chip_timers.h"
#include "platform/numbers.h"
#include "workbench/workbench.h"

#include <cmath>

namespace {

void warn(Workbench &workbench, const QString &text) {
    workbench.prompts.message({.text = text, .icon = Prompts::Icon::Exclamation});
}

/// A group runs in every so many turns of the faster one, at least as many as it has work for. So a
/// build may have to slow it down, and all times that it counts with it.
void tellSlowedGroups(Workbench &workbench, const Sistema61 &before) {
    for (const auto &[row, name] :
         {std::pair(row::normalGroup, u"Normal"_s), std::pair(row::slowGroup, u"Lento"_s)}) {
        const Cell frequency{group::frequency, row};
        const QString wanted = before[frequency], got = workbench.open.sistema[frequency];
        if (!got.isEmpty() && number(got) < number(wanted))
            warn(workbench,
                 u"El Grupo %1 Trabaja Ahora a %2 Hertz, no a %3: el Grupo más Rápido no "
                 "Alcanza para Más. Sus Relojes y Tiempos Cambian"_s.arg(name, got, wanted));
    }
}

/// The module keeps its own rate, whatever frequency the fast group was given. Its nearest rate is
/// meant by a round number: 1024 by 1000.
void tellModulesPace(Workbench &workbench) {
    constexpr double meant = 0.05;
    const Sistema61 &sistema = workbench.open.sistema;
    const double wanted = number(sistema[cell::scanFrequency]);
    const double turns = turnsInSecond(sistema, row::fastGroup);
    if (presentSampler(sistema) == Sampler::TimeBase && std::abs(turns - wanted) > meant * turns)
        warn(workbench,
             u"El Módulo TBM Da %1 Vueltas por Segundo al Grupo Rápido, que Dice %2 Hertz. "
             "Póngale esa Frecuencia, o sus Relojes y Tiempos Durarán Otra Cosa"_s.arg(
                 decimal(turns), decimal(wanted)));
}

/// Lines that were copied keep their variables, and all calls of a module use the same ones.
void tellSharedMemories(Workbench &workbench) {
    if (const QStringList shared = sharedMemories(workbench.build); !shared.isEmpty())
        warn(workbench,
             u"Los Temporizadores o Flancos que Usan %1 Trabajarán Mal, Porque lo Cambian más "
             "de una Vez en Cada Vuelta. Déle a Cada Uno su Propia Variable o Bit, y Llame "
             "una Sola Vez la Rutina o el Proceso que los Tenga"_s.arg(shared.join(u", "_s)));
}

void tellUnchosenOperand(Workbench &workbench) {
    const std::optional<UnchosenOperand> unchosen = findUnchosenOperand(workbench.build);
    if (!unchosen)
        return;
    emit workbench.servicios.showRow(unchosen->row, CursorMark::SearchHit);
    warn(workbench,
         u"Este Dispositivo Lee %1, que Ninguno Escribe: para Él Siempre Vale 0. Elija lo "
         "que Debe Leer"_s.arg(unchosen->name));
}

} // namespace

void tellBuildRemarks(Workbench &workbench, const Sistema61 &before) {
    tellSlowedGroups(workbench, before);
    tellModulesPace(workbench);
    tellSharedMemories(workbench);
    tellUnchosenOperand(workbench);
}
