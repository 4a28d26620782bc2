#include "shell/window_commands.h"

#include "files/text_file.h"
#include "model/program/editable_devices.h"
#include "project/import_paste.h"
#include "shell/child_area.h"
#include "shell/import_window.h"
#include "shell/text_window.h"
#include "workbench/commands.h"
#include "workbench/file_kinds.h"
#include "workbench/workbench.h"

namespace {

/// The generated text of the open program; null: another window is the active one.
const GeneratedText *generatedText(const Desk &desk) {
    return qobject_cast<const GeneratedText *>(desk.area.activeChild());
}

/// Opens another program to go on from it under a new name.
void startFromExisting(Workbench &workbench) {
    if (!Abrirprograma(workbench))
        return;
    Servicios61 &servicios = workbench.servicios;
    (servicios.assemblyMode ? servicios.Archivoasm : servicios.path).clear();
    emit servicios.changed();
}

} // namespace

void newProject(Desk &desk) {
    Workbench &workbench = desk.workbench;
    enum { FromTemplate, FromProgram, FromChip };
    switch (workbench.prompts.pick({u"Iniciar Apartir de una Plantilla Prototipo"_s,
                                    u"Iniciar Apartir de una Aplicación Existente"_s,
                                    u"Iniciar Seleccionando un Microcontrolador"_s},
                                   u"Seleccionar el Punto de Inicio de Trabajo"_s)) {
    case FromTemplate:
        Nuevaplantilla(workbench);
        break;
    case FromProgram:
        startFromExisting(workbench);
        break;
    case FromChip:
        if (mayReplaceProgram(workbench))
            Nuevaaplicacion(workbench, u"U"_s);
        break;
    }
}

void compile(Desk &desk) {
    Workbench &workbench = desk.workbench;
    if (!Compilar(workbench))
        return;
    if (workbench.prompts.message({.text = u"Desea Ver el Programa en Assembler ?"_s,
                                   .buttons = Prompts::Buttons::YesNo,
                                   .icon = Prompts::Icon::Question,
                                   .caption = Aplicacion::Aplicacion})
        != Prompts::Answer::Yes)
        return;
    if (const std::optional<QString> text =
            Recuperacadena(generatedAssembly(workbench), workbench.prompts)) {
        desk.area.Cierraventanas(u"frmDoc61"_s);
        desk.area.open(new GeneratedText(*text));
    }
}

bool showsGeneratedText(const Desk &desk) {
    return generatedText(desk) && canExportAssembly(desk.workbench);
}

void exportAssembly(Desk &desk) {
    if (const GeneratedText *shown = generatedText(desk))
        Guardarasm(desk.workbench, shown->text());
}

void importSegments(Desk &desk) {
    Workbench &workbench = desk.workbench;
    const FileKind importable{fileKind::program.filter, &Servicios61::Dirimp,
                              u"Zelvatronic Dirimp"_s};
    const QString path = askForFile(workbench, importable);
    if (path.isEmpty())
        return;
    std::optional<Import> import = Activaimportacion(path, workbench.prompts);
    if (!import || ImportWindow(*import, &desk.window).exec() != QDialog::Accepted)
        return;
    emit workbench.servicios.aboutToRead();
    workbench.undo.push(ProgramSnapshot(workbench.open.programa, u"Z"_s));
    Procesaimportacion(*import, workbench.open, workbench.prompts);
    Dispositivosvariables(workbench.open.programa, workbench.open.sistema, workbench.folders,
                          workbench.prompts);
    emit workbench.servicios.programReplaced();
    emit workbench.servicios.treeChanged(u"Z"_s);
    workbench.servicios.Mensaje(u"SEGMENTOS IMPORTADOS"_s);
}

void undoChange(Desk &desk) {
    Workbench &workbench = desk.workbench;
    Servicios61 &servicios = workbench.servicios;
    if (servicios.assemblyMode) {
        servicios.Mensaje(u"PARA DESHACER EN MODO TEXTO ... PULSE <Ctrl> <Z>"_s);
        return;
    }
    Programa61 &programa = workbench.open.programa;
    if (const std::optional<QString> key = Deshacer(programa, workbench.undo);
        key && !key->isEmpty())
        emit servicios.goTo(*key);
    Actualizable(programa.marks, u"MEC");
    emit servicios.sheetChanged();
    emit servicios.changed();
}

void showAbout(Desk &desk) {
    desk.workbench.prompts.message(
        {.text = Aplicacion::programName + u"\nVersión   "_s + Aplicacion::version,
         .icon = Prompts::Icon::Information,
         .caption = u"Acerca de "_s + Aplicacion::Aplicacion});
}
