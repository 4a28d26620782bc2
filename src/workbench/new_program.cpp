#include "build/resources/scan_tasks.h"
#include "model/program/placement.h"
#include "platform/paths.h"
#include "platform/settings.h"
#include "project/documentation.h"
#include "project/project_information.h"
#include "target/programmer/programmer_search.h"
#include "tree/keys.h"
#include "workbench/assembly_mode.h"
#include "workbench/commands.h"
#include "workbench/link_session.h"
#include "workbench/load_libraries.h"
#include "workbench/workbench.h"

namespace {

/// A place for the user's own assembler routines, with one that does nothing.
QString newRoutines() {
    const QString rule = u"'"_s + QString(100, u'*');
    return QStringList{rule,
                       u"'****  LIBRERIA AUXILIAR PARA AGREGAR PROCEDIMIENTOS A ZELVATRONIC PLUS"_s,
                       rule,
                       u"'"_s,
                       u";*** RUTINA DE APLICACION EXTERNA ***"_s,
                       u"RUTEXTERNA:\t\t"_s,
                       u"\t\tRTS"_s,
                       {},
                       rule}
        .join(u"\r\n"_s);
}

void startScanGroups(Sistema61 &sistema) {
    sistema.set({group::frequency, row::fastGroup}, u"1000"_s);
    sistema.set({group::frequency, row::normalGroup}, u"100"_s);
    sistema.set({group::timing, row::normalGroup}, u"2 PULSOS DESDE CADA 1/10 SEG."_s);
}

/// The chip library that the user picks. When he picks none: the one he worked with last, or
/// nothing if a program is open that can stay.
std::optional<QString> askForChip(Workbench &workbench) {
    const QString proposal = chipLibraryName(setting(workbench.settings, lastChipKey));
    const QString chosen = workbench.prompts.openFile({.filter = u"Parametricos (*.Zvl)|*.Zvl"_s,
                                                       .folder = workbench.folders.path(u"Zvs"_s),
                                                       .name = proposal,
                                                       .caption = u"Elija el Microcontrolador"_s});
    if (chosen.isEmpty() && (workbench.open.programa.Cantidadmain() > 0 || hasChanges(workbench)))
        return {};
    const QString name = chosen.isEmpty() ? proposal : upper(baseNameOf(chosen));
    storeSetting(workbench.settings, lastChipKey, name);
    return name;
}

void placeFirstBlock(Workbench &workbench) {
    Programa61 &programa = workbench.open.programa;
    Pegardispositivo(programa, workbench.open.sistema, workbench.componentes);
    programa.marks = {.Modificado = false, .Compilable = true, .Ensamblable = false};
}

} // namespace

bool Nuevaaplicacion(Workbench &workbench, const QString &key) {
    if (workbench.servicios.assemblyMode)
        return newAssembly(workbench);
    const std::optional<QString> chip = askForChip(workbench);
    if (!chip)
        return false;

    emit workbench.servicios.aboutToLeave();
    workbench.open = {};
    Sistema61 &sistema = workbench.open.sistema;
    workbench.open.documentacion = defaultDocumentation();
    workbench.open.programa.Rutinas = newRoutines();
    sistema.set(cell::chipLibrary, *chip);
    sistema.set(cell::firstFastTask, firstFastTaskName);
    startScanGroups(sistema);
    loadLibraries(workbench);
    chooseBurningMethod(sistema);
    stampProjectStart(sistema, workbench.clock().date());
    forgetPrevious(workbench);
    placeFirstBlock(workbench);
    Newfirmware(*workbench.programmer);

    workbench.servicios.path.clear();
    emit workbench.servicios.programReplaced();
    emit workbench.servicios.treeChanged(key);
    announceChip(workbench);
    return true;
}

void Borrarprograma(Workbench &workbench) {
    if (workbench.servicios.assemblyMode)
        return;
    emit workbench.servicios.aboutToLeave();
    Programa61 &programa = workbench.open.programa;
    const bool wasModified = programa.marks.Modificado;
    workbench.undo.push(ProgramSnapshot(programa, treeKey::root));
    programa.Borra();
    workbench.cursor = {};
    placeFirstBlock(workbench);
    programa.marks.Modificado = wasModified; // the configuration stays, saved or not
    workbench.servicios.path.clear();
    emit workbench.servicios.programReplaced();
    emit workbench.servicios.treeChanged(treeKey::root);
    emit workbench.servicios.changed();
}
