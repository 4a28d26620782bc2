#include "workbench/program_edits.h"

#include "build/resources/own_clock.h"
#include "model/configuration/name_marks.h"
#include "model/program/clipboard.h"
#include "model/program/editable_devices.h"
#include "model/program/pin_options.h"
#include "model/program/renaming.h"
#include "names/neighbours.h"
#include "project/block_meaning.h"
#include "project/import_list.h"
#include "project/import_paste.h"
#include "tasks/fast_tasks.h"
#include "tree/keys.h"
#include "workbench/edited.h"
#include "workbench/file_kinds.h"
#include "workbench/missing_variables.h"
#include "workbench/namesakes.h"
#include "workbench/navigation.h"
#include "workbench/repeated_lines.h"
#include "workbench/shared_names.h"
#include "workbench/workbench.h"

#include <algorithm>
#include <iterator>

void undoChange(Workbench &workbench) {
    const Programa61 present = workbench.open.programa;
    const UndoRing earlier = workbench.undo;
    const std::optional<QString> key = Deshacer(workbench.open.programa, workbench.undo);
    if (!key)
        return;
    if (!mayUseVariables(workbench)) {
        workbench.open.programa = present;
        workbench.undo = earlier;
        return;
    }
    // Blocks may be back whose sheet had gone, or those gone that kept a sheet without a name.
    emit workbench.servicios.treeChanged(*key);
    edited(workbench, Edit::Blocks);
}

void giveNewName(Workbench &workbench, const NamePlace &place, const QString &name) {
    Sistema61 &sistema = workbench.open.sistema;
    const auto presentName = [&] { return Longvariables::presenta(textAt(sistema, place)); };
    ConverterChannel measure = workbench.releasedMeasures.take(presentName());
    renameAt(workbench.open.programa, sistema, workbench.undo, place, name);
    if (measure.variable.isEmpty())
        return;
    measure.variable = presentName();
    workbench.releasedMeasures[measure.variable] = measure;
}

std::optional<Import> chooseImport(Workbench &workbench) {
    returnToSheets(workbench);
    const QString path = askForFile(workbench, fileKind::importable);
    return path.isEmpty() ? std::nullopt : Activaimportacion(path, workbench.prompts);
}

namespace {

struct RowOrigins {
    QList<int> kept = {}, brought = {};
};

RowOrigins originsOfRows(const Programa61 &programa, const QList<int> &brought) {
    RowOrigins origins{.brought = brought};
    std::ranges::set_difference(allRowsOf(programa), brought, std::back_inserter(origins.kept));
    return origins;
}

/// The blocks that were there have to find what they worked with, and so have those that came from
/// another program.
bool blocksKeepTheirWork(Workbench &workbench, const RowOrigins &rows, const Sistema61 &before,
                         const Sistema61 &other) {
    const Programa61 &programa = workbench.open.programa;
    return mayUseNamesakes(workbench, programa, rows.kept, before, Renames::None)
           && mayUseNamesakes(workbench, programa, rows.brought, other, Renames::None);
}

bool haveSameClocks(const Sistema61 &sistema, const Sistema61 &other) {
    for (int clock = 1; clock <= clockCount; ++clock)
        if (secondsOfClock(sistema, clock) != secondsOfClock(other, clock))
            return false;
    return true;
}

} // namespace

void pasteImport(Workbench &workbench, Import &import) {
    emit workbench.servicios.aboutToRead();
    // When it is accepted, a dialog takes all that has changed since it was opened for its own
    // work.
    emit workbench.servicios.closeDialog();
    const ProgramDocument before = workbench.open;
    const UndoRing earlier = workbench.undo;
    workbench.undo.stage(ProgramSnapshot(before.programa, treeKey::root));
    const ImportResult result =
        Procesaimportacion(import, workbench.open, workbench.undo, workbench.prompts);
    const RowOrigins rows = originsOfRows(workbench.open.programa, result.brought);
    if (!blocksKeepTheirWork(workbench, rows, before.sistema, import.other.sistema)) {
        workbench.open = before;
        workbench.undo = earlier;
        workbench.servicios.Mensaje(u"NO SE IMPORTO NADA"_s);
        return;
    }
    keepVariables(workbench.undo, before.sistema);
    declareNewFastTasks(workbench.open.sistema, before.sistema);
    const Sistema61 &sistema = workbench.open.sistema;
    const Programa61 &programa = workbench.open.programa;
    const BlocksOfProgram own{sistema, programa, rows.kept,
                              linesAsTexts(before.sistema, before.programa)},
        brought{sistema, programa, rows.brought,
                linesAsTexts(import.other.sistema, import.other.programa)};
    workbench.prompts.notice(
        result.notes + textsOnMissingVariables(sistema, programa, rows.kept, before)
        + textsOnMissingVariables(sistema, programa, rows.brought, import.other)
        + QStringList{textOnSharedNames(workbench, own, brought),
                      textOnRepeatedLines(workbench, own, brought)});
    workbench.undo.commitIfLeft(workbench.open.programa);
    if (!haveSameClocks(before.sistema, workbench.open.sistema)) // what was copied keeps its times
        workbench.clipboard->disown();
    Dispositivosvariables(workbench.open.programa, workbench.open.sistema, workbench.folders,
                          workbench.prompts);
    edited(workbench, Edit::Configuration);
    Seleccionamenu(workbench, treeKey::root);
    workbench.servicios.Mensaje(result.isWhole ? u"SEGMENTOS IMPORTADOS"_s
                                               : u"QUEDARON SEGMENTOS SIN IMPORTAR"_s);
}
