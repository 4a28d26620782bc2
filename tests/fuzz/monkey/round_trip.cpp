#include "round_trip.h"

#include "build/assembler/assembler_run.h"
#include "build/resources/converter.h"
#include "build/resources/pins.h"
#include "build/resources/scan_tasks.h"
#include "build/resources/state_machines.h"
#include "files/text_file.h"
#include "model/configuration/cells.h"
#include "model/configuration/defaults.h"
#include "model/configuration/environment_options.h"
#include "model/configuration/scan_frequencies.h"
#include "platform/silent_prompts.h"
#include "project/documentation.h"
#include "workbench/commands.h"
#include "workbench/edited.h"
#include "workbench/workbench.h"

namespace {

struct Comparison {
    void texts(const QString &what, const QString &saved, const QString &opened) {
        if (saved.trimmed() != opened.trimmed())
            differences += u"%1: saved \"%2\", opened \"%3\""_s.arg(what, saved, opened);
    }
    void tables(const QString &what, const TextTable &saved, const TextTable &opened) {
        for (int row = 0; row < saved.rows(); ++row)
            for (int column = 0; column < saved.columns(); ++column)
                if (saved(column, row) != opened(column, row))
                    differences += u"%1 (%2, %3): saved \"%4\", opened \"%5\""_s.arg(what)
                                       .arg(column)
                                       .arg(row)
                                       .arg(saved(column, row), opened(column, row));
    }

    QStringList differences;
};

QStringList differencesOf(ProgramDocument &saved, ProgramDocument &opened) {
    Comparison compare;
    compare.tables(u"block"_s, saved.programa.Arrmain(), opened.programa.Arrmain());
    for (int segment = 0; segment < Programa61::Cantidadtareas; ++segment)
        compare.texts(u"rows of segment %1"_s.arg(segment),
                      QString::number(saved.programa.Mapa(Programa61::RowCount, segment)),
                      QString::number(opened.programa.Mapa(Programa61::RowCount, segment)));
    compare.tables(u"setting"_s, saved.sistema.Arrinterfaz(), opened.sistema.Arrinterfaz());
    compare.tables(u"record"_s, saved.sistema.Arrambiente(), opened.sistema.Arrambiente());
    compare.texts(u"routines"_s, saved.programa.Rutinas, opened.programa.Rutinas);
    compare.texts(u"devices"_s, saved.programa.Devices, opened.programa.Devices);
    compare.texts(u"documentation"_s, saved.documentacion.text(), opened.documentacion.text());
    return compare.differences;
}

/// Empty when the program does not build.
QString builtImage(Workbench &workbench) {
    if (Generarcodhex(workbench))
        return {};
    return Recuperacadena(imageFile(workbench.folders)).value();
}

/// Such cells only show what is known elsewhere, or go back to one of two texts.
bool isRewritten(Cell place) {
    const auto isInPage = [&](int firstRow) {
        return place.row == firstRow || place.row == firstRow + 1;
    };
    return isInPage(row::project) || isInPage(row::editableComponents)
           || place == cell::softwareInterrupt || place == cell::vectorsUsed
           || place == cell::temporaryRegisterSuffixes;
}

/// What opening changes on purpose: it restores what the chip fixes, fills empty settings, counts
/// tasks, ports and sequences, and mends the frame of the documentation or gives an empty one its
/// titles.
void allowForRepairs(ProgramDocument &saved, Workbench &second) {
    const Sistema61 &opened = second.open.sistema;
    restoreChipFacts(saved.sistema, second.libraries);
    for (int row = 0; row < Sistema61::Entradas; ++row)
        for (int cell = 0; cell < Sistema61::Items; ++cell)
            if (saved.sistema.Interfaz(cell, row).isEmpty() || isRewritten({cell, row}))
                saved.sistema.Interfaz(cell, row, opened.Interfaz(cell, row));
    completeConverterValues(saved.sistema);
    countTasks(saved.sistema);
    Conformapuertos(saved.sistema);
    markMissingSequences(saved.sistema);
    saved.programa.clearRow(0);
    if (saved.documentacion.isEmpty())
        saved.documentacion = defaultDocumentation();
    repairDocumentation(saved.documentacion);
}

/// The options of the computer are in no document.
void copyOptions(const Sistema61 &from, Sistema61 &to) {
    for (int cell = 0; cell < settingCells; ++cell)
        to.Interfaz(cell, row::environment, from.Interfaz(cell, row::environment));
}

} // namespace

RoundTrip saveAndOpenAgain(Workbench &workbench, const QString &path) {
    workbench.servicios.path = path;
    emit workbench.servicios.aboutToRead();
    if (!Revisainterfaz(workbench.open.sistema)
             .isEmpty()) // as any move in the tree would, and opening does
        edited(workbench, Edit::Configuration);
    const QString image = builtImage(workbench);
    if (!Guardarprograma(workbench, Save::Here))
        return {.differences = {u"it was not saved"_s}};
    ProgramDocument saved = workbench.open;
    storeEnvironmentOptions(saved.sistema, workbench.settings);

    SilentPrompts prompts;
    Workbench second(workbench.folders.program(), workbench.settings, prompts);
    second.assembler = workbench.assembler;
    second.board = workbench.board;
    if (!Abrirprograma(second, path))
        return {.differences = {u"it does not open"_s}};
    copyOptions(saved.sistema, second.open.sistema);
    allowForRepairs(saved, second);

    RoundTrip trip{!image.isEmpty(), differencesOf(saved, second.open)};
    if (trip.builds && builtImage(second) != image)
        trip.differences += u"another image: "_s + second.servicios.Mensaje();
    return trip;
}
