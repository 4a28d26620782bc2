#include "documents/document.h"
#include "editor/documents/frmdoc61.h"
#include "model/program/rows.h"
#include "project/import_selection.h"
#include "shell/command_table.h"
#include "shell/conditions.h"
#include "shell/document_windows.h"
#include "shell/import_window.h"
#include "workbench/commands.h"
#include "workbench/program_edits.h"
#include "workbench/session.h"
#include "workbench/workbench.h"

namespace {

bool hasDocument(const Desk &desk) {
    return inAssemblyMode(desk) || hasProgram(desk);
}

bool hasBlocks(const Desk &desk) {
    return inProgramMode(desk) && !isUndrawn(desk.workbench.open.programa);
}

bool hasName(const Desk &desk) {
    const Servicios61 &servicios = desk.workbench.servicios;
    return hasDocument(desk)
           && !(servicios.assemblyMode ? servicios.Archivoasm : servicios.path).isEmpty();
}

bool hasImage(const Desk &desk) {
    return isImageCurrent(desk.workbench);
}

void newProject(Desk &desk) {
    emit desk.workbench.servicios.openDialog(u"NUEVO"_s);
}

bool showsGeneratedText(const Desk &desk) {
    const frmDoc61 *editor = activeEditor(desk);
    return editor && editor->shows(documentType::assembly) && canExportAssembly(desk.workbench);
}

void exportAssembly(Desk &desk) {
    if (const frmDoc61 *editor = activeEditor(desk))
        Guardarasm(desk.workbench, editor->text());
}

void importSegments(Desk &desk) {
    std::optional<Import> import = chooseImport(desk.workbench);
    if (import && ImportWindow(*import, &desk.window).exec() == QDialog::Accepted)
        pasteImport(desk.workbench, *import);
}

} // namespace

QList<Command> fileCommands() {
    return {
        {u"Archivo"_s, u"&Archivo"_s},
        {u"Nuevo"_s, u"Nuevo Programa"_s, newProject, nullptr, QKeySequence::New},
        {u"Borrarprograma"_s, u"Nuevo Esquema"_s,
         [](Desk &desk) { Borrarprograma(desk.workbench); }, hasBlocks},
        {u"Nuevaplantilla"_s, {}, [](Desk &desk) { Nuevaplantilla(desk.workbench); }},
        {u"Abrir"_s, u"Abrir..."_s, [](Desk &desk) { Abrirprograma(desk.workbench); }, nullptr,
         QKeySequence::Open},
        {u"Guardar"_s, u"Guardar"_s,
         [](Desk &desk) { Guardarprograma(desk.workbench, Save::Here); }, hasDocument,
         QKeySequence::Save},
        {u"Guardarcomo"_s, u"Guardar Como..."_s,
         [](Desk &desk) { Guardarprograma(desk.workbench, Save::As); }, hasDocument,
         QKeySequence(u"Ctrl+Shift+S"_s)},
        {u"Cambiarversion"_s, u"Cambiar de Versión ..."_s,
         [](Desk &desk) { Cambiarversiones(desk.workbench, Change::Version); }, hasProgram},
        {u"Cambiarrevision"_s, u"Cambiar de Revisión ..."_s,
         [](Desk &desk) { Cambiarversiones(desk.workbench, Change::Revision); }, hasProgram},
        {u"Crearplantilla"_s, u"Crear Plantilla ..."_s,
         [](Desk &desk) { Crearplantilla(desk.workbench, companyName(desk.workbench)); }, hasName},
        {u"Guardarasm"_s, u"Exportar ASM"_s, exportAssembly, showsGeneratedText},
        {u"Guardars19"_s, u"Exportar S19"_s, [](Desk &desk) { Guardars19(desk.workbench); },
         hasImage},
        {u"Generareporte"_s, u"Generar Reporte ..."_s,
         [](Desk &desk) { Generareporte(desk.workbench); }, hasProgram},
        {u"Importasegmentos"_s, u"Importar Segmentos ..."_s, importSegments, hasProgram},
        {u"Salir"_s, u"Salir"_s, [](Desk &desk) { desk.window.close(); }, nullptr,
         QKeySequence(u"Ctrl+Q"_s)},
    };
}
