#include "workbench/session.h"

#include "files/table_text.h"
#include "model/configuration/environment_options.h"
#include "model/configuration/repeated_names.h"
#include "model/program/alambrado61.h"
#include "platform/paths.h"
#include "platform/settings.h"
#include "project/user_folders.h"
#include "project/working_folders.h"
#include "tree/keys.h"
#include "workbench/assembly_mode.h"
#include "workbench/commands.h"
#include "workbench/workbench.h"

#include <QFile>

#include <utility>

namespace {

const QString companyKey = u"Zelvatronic Company"_s;
const QString programNameKey = u"Zelvatronic Name"_s;
const QString assemblyNameKey = u"Zelvatronic Assembler_Name"_s;
const QString programExtension = u".Zvd"_s;

void recallSettings(Workbench &workbench) {
    const QSettings &settings = workbench.settings;
    Servicios61 &servicios = workbench.servicios;
    for (const WorkingFolder *folder : workingFolder::all)
        servicios.*folder->path =
            setting(settings, folder->setting, workbench.folders.path(folder->standard));
    recallAssemblyMode(workbench);
    servicios.Archivoasm = setting(settings, assemblyNameKey);
    Opcionesentorno(workbench.open.sistema, workbench.settings, EnvironmentStep::Read);
    // Whatever was traced last, the next trace starts on the sheets.
    storeSetting(workbench.settings, u"Zelvatronic Tipo_Trazado"_s, u"0"_s);
}

QString lastDocument(const Workbench &workbench) {
    const Servicios61 &servicios = workbench.servicios;
    if (servicios.assemblyMode)
        return servicios.Archivoasm;
    const QString name = setting(workbench.settings, programNameKey);
    return name.isEmpty() ? QString() : findPath(joined(servicios.Dirzvd, name + programExtension));
}

/// The wires of the sheet as other tools read them.
void storeWiring(Workbench &workbench) {
    constexpr int firstColumn = 2, firstRow = 1;
    const Alambrado61 wiring(workbench.open.programa);
    TextTable cells(Alambrado61::Columnas + 1, Alambrado61::Filas + 1);
    for (int row = firstRow; row <= Alambrado61::Filas; ++row)
        for (int column = firstColumn; column <= Alambrado61::Columnas; ++column)
            cells.set(column, row, wiring.Dibujo(column, row));
    Guardaarreglo(workbench.folders.path(u"Conecta.txt"_s), cells,
                  {firstColumn, Alambrado61::Columnas, firstRow, Alambrado61::Filas},
                  workbench.prompts);
}

} // namespace

QString companyName(const Workbench &workbench) {
    return setting(workbench.settings, companyKey);
}

void askCompanyName(Workbench &workbench) {
    if (!companyName(workbench).isEmpty())
        return;
    const std::optional<QString> answer = workbench.prompts.input(
        {.prompt = u"Digite el Nombre de su Empresa"_s, .caption = Aplicacion::Aplicacion});
    storeSetting(workbench.settings, companyKey, answer.value_or(QString()));
}

void openSession(Workbench &workbench, const QString &documents, const QString &document) {
    recallSettings(workbench);
    const bool isMissing = !document.isEmpty() && !QFile::exists(document);
    QString first;
    if (!document.isEmpty() && !isMissing) {
        first = document;
        workbench.servicios.assemblyMode = false;
        workbench.servicios.Archivoasm.clear();
    } else if (const QString last = lastDocument(workbench); QFile::exists(last)) {
        first = last;
    }
    // From here on the folders may be others than those of the last run.
    // They follow the first document when it has to move.
    workbench.servicios.path = first;
    Distribuir(workbench.folders, documents, workbench.servicios, workbench.settings);
    first = std::exchange(workbench.servicios.path, {});
    if (setting(workbench.settings, workingFolder::imports.setting).isEmpty())
        workbench.servicios.Dirimp = workbench.servicios.Dirzvd;

    if (isMissing)
        workbench.prompts.message({.text = u"No se encuentra:\n"_s + document,
                                   .icon = Prompts::Icon::Exclamation,
                                   .caption = Aplicacion::Aplicacion});
    const bool opened = !first.isEmpty() && Abrirprograma(workbench, first);
    if (!opened && workbench.open.programa.Cantidadmain() == 0)
        Nuevaaplicacion(workbench, treeKey::normalTasks);
    reportRepeatedNames(workbench.open.sistema, workbench.prompts);
}

void rememberDocument(Workbench &workbench) {
    QString name = fileNameOf(workbench.servicios.path);
    if (name.endsWith(programExtension, Qt::CaseInsensitive))
        name.chop(programExtension.size());
    storeSetting(workbench.settings, programNameKey, name);
    // The program may have come from another folder than that of the last dialog.
    if (!name.isEmpty())
        storeSetting(workbench.settings, workingFolder::programs.setting,
                     folderOf(workbench.servicios.path));
    storeSetting(workbench.settings, assemblyNameKey, workbench.servicios.Archivoasm);
}

void closeSession(Workbench &workbench, const QString &documents) {
    emit workbench.servicios.aboutToLeave();
    workbench.port.close();
    Distribuir(workbench.folders, documents, workbench.servicios, workbench.settings);
    storeWiring(workbench);

    rememberDocument(workbench);
    // A document from the command line ends the mode, and no menu command has stored that.
    rememberAssemblyMode(workbench);
    Opcionesentorno(workbench.open.sistema, workbench.settings, EnvironmentStep::Store);
}
