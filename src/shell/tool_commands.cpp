#include "build/assembler/assembler_run.h"
#include "platform/deferred_event.h"
#include "shell/command_table.h"
#include "shell/conditions.h"
#include "tree/keys.h"
#include "workbench/commands.h"
#include "workbench/link_session.h"
#include "workbench/navigation.h"
#include "workbench/workbench.h"

namespace {

/// "Generar ASM", and the text for whoever wants to see it.
void compile(Desk &desk) {
    Workbench &workbench = desk.workbench;
    settleTarget(workbench);
    workbench.toldRemarks.clear(); // whoever wants to hear them again
    if (!Compilar(workbench))
        return;
    if (workbench.prompts.message({.text = u"Desea Ver el Programa en Assembler ?"_s,
                                   .buttons = Prompts::Buttons::YesNo,
                                   .icon = Prompts::Icon::Question,
                                   .caption = Aplicacion::Aplicacion})
        == Prompts::Answer::Yes)
        Seleccionamenu(workbench, treeKey::generatedAssembly);
}

void assemble(Desk &desk) {
    settleTarget(desk.workbench);
    if (nameForBuild(desk.workbench))
        Generarcodhex(desk.workbench);
}

void resetAssembler(Desk &desk) {
    resetAssemblerSettings(desk.workbench.folders);
    Actualizable(desk.workbench.open.programa.marks, u"_EC"); // the next build starts afresh
    desk.workbench.servicios.Mensaje(u"ENSAMBLADOR REESTABLECIDO"_s);
}

/// When the menu has closed, so that the dialog gets the keyboard.
void openGeneralSettings(Desk &desk) {
    Servicios61 &servicios = desk.workbench.servicios;
    desk.workbench.events->Lanzaeventos(
        std::chrono::milliseconds(5), [&servicios] { emit servicios.openDialog(u"GENCONFIG"_s); });
}

} // namespace

QList<Command> toolCommands() {
    return {
        {u"Herramientas"_s, u"&Herramientas"_s, [](Desk &desk) { settleTarget(desk.workbench); }},
        {u"Compilar"_s, u"Generar ASM"_s, compile, inProgramMode, QKeySequence(u"F7"_s)},
        {u"Generarhex"_s, u"Generar HEX"_s, assemble, nullptr, QKeySequence(u"F8"_s)},
        {.name = u"Edicionasm"_s,
         .text = u"Paquete En Assembler"_s,
         .run = [](Desk &desk) { Edicionasm(desk.workbench); },
         .checked = inAssemblyMode},
        {u"Reestablecer"_s, u"Reestablecer Ensamblador"_s, resetAssembler},
        {u"Configenerales"_s, u"Configuraciones Generales"_s, openGeneralSettings},
    };
}
