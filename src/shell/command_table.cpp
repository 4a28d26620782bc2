#include "shell/command_table.h"

#include "build/assembler/assembler_run.h"
#include "shell/child_area.h"
#include "shell/help_window.h"
#include "shell/session.h"
#include "shell/window_commands.h"
#include "workbench/commands.h"
#include "workbench/workbench.h"

namespace {

// --- When a command can run

bool inAssemblyMode(const Desk &desk) {
    return desk.workbench.servicios.assemblyMode;
}
bool inProgramMode(const Desk &desk) {
    return !inAssemblyMode(desk);
}
bool hasProgram(const Desk &desk) {
    return inProgramMode(desk) && desk.workbench.open.programa.Cantidadmain() > 0;
}
bool hasDocument(const Desk &desk) {
    return inAssemblyMode(desk) || hasProgram(desk);
}
bool canSave(const Desk &desk) {
    return hasChanges(desk.workbench);
}
bool hasName(const Desk &desk) {
    const Servicios61 &servicios = desk.workbench.servicios;
    return hasDocument(desk)
           && !(servicios.assemblyMode ? servicios.Archivoasm : servicios.path).isEmpty();
}
/// A cleared program keeps its first block.
bool hasBlocks(const Desk &desk) {
    return inProgramMode(desk) && desk.workbench.open.programa.Cantidadmain() > 1;
}
bool canAssemble(const Desk &desk) {
    return inAssemblyMode(desk) || hasBlocks(desk);
}
bool hasImage(const Desk &desk) {
    const Marks &marks = desk.workbench.open.programa.marks;
    const bool compiled = inAssemblyMode(desk) || !marks.Compilable;
    return compiled && !marks.Ensamblable && canExportImage(desk.workbench);
}
bool canUndo(const Desk &desk) {
    return !desk.workbench.undo.empty();
}
bool canUndoHere(const Desk &desk) {
    return inAssemblyMode(desk) || canUndo(desk);
}
/// The assembler text has no frame that could be arranged.
bool hasFrames(const Desk &desk) {
    return inProgramMode(desk) && !desk.area.subWindowList().isEmpty();
}

// --- What they do

void open(Desk &desk) {
    Abrirprograma(desk.workbench);
}
void openTemplate(Desk &desk) {
    Nuevaplantilla(desk.workbench);
}
void createTemplate(Desk &desk) {
    Crearplantilla(desk.workbench, companyName(desk.workbench));
}
void assemble(Desk &desk) {
    Generarcodhex(desk.workbench);
}
void resetAssembler(Desk &desk) {
    resetAssemblerSettings(desk.workbench.folders);
    Actualizable(desk.workbench.open.programa.marks, u"_EC"); // the next build starts afresh
    desk.workbench.servicios.Mensaje(u"ENSAMBLADOR REESTABLECIDO"_s);
}
void clearSheet(Desk &desk) {
    Borrarprograma(desk.workbench);
}
void save(Desk &desk) {
    Guardarprograma(desk.workbench, Save::Here);
}
void showHelp(Desk &desk) {
    const QWidget *child = desk.area.activeChild();
    desk.help.showPage(child ? child->property("helpContext").toInt() : HelpWindow::contents);
}

const Command separator{};

} // namespace

const QList<Menu> &menuTable() {
    static const QList<Menu> menus{
        {u"Archivo"_s,
         u"&Archivo"_s,
         {
             {u"Nuevo"_s, u"Nuevo Programa"_s, newProject, nullptr, QKeySequence::New},
             {u"Borrarprograma"_s, u"Nuevo Esquema"_s, clearSheet, hasBlocks},
             separator,
             {u"Abrir"_s, u"Abrir..."_s, open, nullptr, QKeySequence::Open},
             {u"Guardar"_s, u"Guardar"_s, save, hasDocument, QKeySequence::Save},
             {u"Guardarcomo"_s, u"Guardar Como..."_s,
              [](Desk &desk) { Guardarprograma(desk.workbench, Save::As); }, hasDocument,
              QKeySequence(u"Ctrl+Shift+S"_s)},
             separator,
             {u"Cambiarversion"_s, u"Cambiar de Versión ..."_s,
              [](Desk &desk) { Cambiarversiones(desk.workbench, Change::Version); }, hasProgram},
             {u"Cambiarrevision"_s, u"Cambiar de Revisión ..."_s,
              [](Desk &desk) { Cambiarversiones(desk.workbench, Change::Revision); }, hasProgram},
             separator,
             {u"Crearplantilla"_s, u"Crear Plantilla ..."_s, createTemplate, hasName},
             separator,
             {u"Guardarasm"_s, u"Exportar ASM"_s, exportAssembly, showsGeneratedText},
             {u"Guardars19"_s, u"Exportar S19"_s, [](Desk &desk) { Guardars19(desk.workbench); },
              hasImage},
             {u"Generareporte"_s, u"Generar Reporte ..."_s,
              [](Desk &desk) { Generareporte(desk.workbench); }, hasProgram},
             {u"Importasegmentos"_s, u"Importar Segmentos ..."_s, importSegments, hasProgram},
             separator,
             {u"Salir"_s, u"Salir"_s, [](Desk &desk) { desk.window.close(); }, nullptr,
              QKeySequence(u"Ctrl+Q"_s)},
         }},
        {u"Edicion"_s,
         u"&Edicion"_s,
         {{u"Deshacer"_s, u"Deshacer"_s, undoChange, canUndoHere, QKeySequence::Undo}}},
        {u"Herramientas"_s,
         u"&Herramientas"_s,
         {
             {u"Compilar"_s, u"Generar ASM"_s, compile, hasBlocks, QKeySequence(u"F7"_s)},
             {u"Generarhex"_s, u"Generar HEX"_s, assemble, canAssemble, QKeySequence(u"F8"_s)},
             separator,
             {u"Edicionasm"_s,
              u"Paquete En Assembler"_s,
              [](Desk &desk) { Edicionasm(desk.workbench); },
              nullptr,
              {},
              inAssemblyMode},
             separator,
             {u"Reestablecer"_s, u"Reestablecer Ensamblador"_s, resetAssembler},
         }},
        {u"mnuVentana"_s,
         u"&Ventana"_s,
         {
             {u"mnuVentanas_0"_s, u"Cascada"_s, [](Desk &desk) { desk.area.cascadeSubWindows(); },
              hasFrames},
             {u"mnuVentanas_1"_s, u"Mosaico Horizontal"_s,
              [](Desk &desk) { desk.area.tileSubWindows(); }, hasFrames},
         }},
        {u"Ayuda"_s,
         u"A&yuda"_s,
         {
             {u"Contenido"_s, u"Contenido"_s, showHelp, nullptr, QKeySequence::HelpContents},
             {u"Indice"_s, u"Indice"_s, [](Desk &desk) { desk.help.showIndex(); }},
             {u"Busqueda"_s, u"Busqueda"_s, [](Desk &desk) { desk.help.showSearch(); }},
             separator,
             {u"Acercade"_s, u"Acerca  de..."_s, showAbout},
         }},
    };
    return menus;
}

const QList<ToolbarButton> &toolbarTable() {
    static const QList<ToolbarButton> buttons{
        {{u"New"_s, u"Empezar Programa Nuevo"_s, newProject}, u"new"_s},
        {{u"Clr_Sch"_s, u"Borrar Solamente Esquema"_s, clearSheet, hasBlocks}, u"clear"_s},
        {{u"Template"_s, u"Empezar Desde una Plantilla. <F1> Para Ver Ayuda"_s, openTemplate},
         u"template"_s},
        {{u"Open"_s, u"Abrir Programa Existente"_s, open}, u"open"_s},
        {{u"Save"_s, u"Guardar Programa en Disco"_s, save, canSave}, u"save"_s},
        {separator, {}},
        {{u"Undo"_s, u"Deshacer Cambio"_s, undoChange, canUndo}, u"undo"_s},
        {separator, {}},
        {{u"Compile"_s, u"Compilar Programa a \"ASM\""_s, compile, hasBlocks}, u"compile"_s},
        {{u"Assemble"_s, u"Compilar Programa a \"S19\""_s, assemble, canAssemble}, u"assemble"_s},
        {separator, {}},
        {{u"Help"_s, u"Ayuda en Línea"_s, showHelp}, u"help"_s},
    };
    return buttons;
}
