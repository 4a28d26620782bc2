#include "shell/command_table.h"
#include "shell/conditions.h"
#include "target/programmer/grabacion61.h"
#include "workbench/burn_commands.h"
#include "workbench/link_session.h"
#include "workbench/watch_commands.h"
#include "workbench/workbench.h"

namespace {

bool hasProgrammer(const Desk &desk) {
    return desk.workbench.programmer->Programador();
}

/// Without programming in line, and in a text of the user's, the image always brings its vectors.
bool canPasteBootloader(const Desk &desk) {
    return inProgramMode(desk) && usesBootloader(desk.workbench.open.sistema);
}

bool isWholeImage(const Desk &desk) {
    return !canPasteBootloader(desk) || desk.workbench.build.options.bootloader;
}

bool canUseMonitor(const Desk &desk) {
    return !desk.workbench.programmer->peer.Newprog && !isLocked(desk) && isWholeImage(desk);
}

bool canEmulate(const Desk &desk) {
    return hasProgrammer(desk) && showsSheet(desk);
}

} // namespace

QList<Command> targetCommands() {
    return {
        {.name = u"Bootloader"_s,
         .text = u"Pegar Bootloader"_s,
         .run = [](Desk &desk) { Bootloader(desk.workbench); },
         .enabled = canPasteBootloader,
         .checked = isWholeImage},
        {u"Dialogomcu"_s, u"Modo Monitor ..."_s, [](Desk &desk) { Dialogomcu(desk.workbench); },
         canUseMonitor},
        {u"Quemar"_s, u"Grabar Programa"_s, [](Desk &desk) { Quemar(desk.workbench); },
         hasProgrammer},
        {u"Quemadatos"_s, u"Actualizar Programa"_s, [](Desk &desk) { Quemadatos(desk.workbench); },
         hasProgrammer},
        {u"Emular"_s, u"Emular"_s, [](Desk &desk) { Emular(desk.workbench); }, canEmulate},
        {u"Conexion"_s, {}, [](Desk &desk) { openConnectionAssistant(desk.workbench); }},
    };
}
