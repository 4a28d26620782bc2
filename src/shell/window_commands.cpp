#include "editor/properties/about_box.h"
#include "shell/child_area.h"
#include "shell/command_table.h"
#include "shell/conditions.h"
#include "shell/help_window.h"
#include "tree/explorer_state.h"
#include "widgets/child_window.h"
#include "workbench/workbench.h"

namespace {

/// The assembler text has no frame that could be arranged.
bool hasFrames(const Desk &desk) {
    return inProgramMode(desk) && !desk.area.subWindowList().isEmpty();
}

/// The other tabs of the explorer have one window each.
bool onProgramTab(const Desk &desk) {
    return desk.workbench.explorer->Tabselec == Tab::Programa;
}

void showContents(Desk &desk) {
    desk.help.showPage(HelpWindow::contents);
}

/// Of the window in use; on a sheet, of the cursor's block.
void showContextHelp(Desk &desk) {
    const auto *child = qobject_cast<const ChildWindow *>(desk.area.activeChild());
    const int context = child ? child->helpContext() : 0;
    desk.help.showPage(context > 0 ? context : HelpWindow::contents);
}

void showAbout(Desk &desk) {
    AboutBox(desk.workbench, &desk.window).exec();
}

} // namespace

QList<Command> windowCommands() {
    return {
        {u"mnuVentana"_s, u"&Ventana"_s, nullptr, onProgramTab},
        {u"mnuVentanas_0"_s, u"Cascada"_s, [](Desk &desk) { desk.area.cascade(); }, hasFrames},
        {u"mnuVentanas_1"_s, u"Mosaico Horizontal"_s, [](Desk &desk) { desk.area.tileInStrips(); },
         hasFrames},

        {u"Ayuda"_s, u"A&yuda"_s},
        {.name = u"Contenido"_s, .text = u"Contenido"_s, .run = showContents, .whileBusy = true},
        {.name = u"Ayudacontexto"_s,
         .run = showContextHelp,
         .keys = QKeySequence::HelpContents,
         .whileBusy = true},
        {u"Indice"_s, u"Indice"_s, [](Desk &desk) { desk.help.showIndex(); }},
        {u"Busqueda"_s, u"Busqueda"_s, [](Desk &desk) { desk.help.showSearch(); }},
        {u"Acercade"_s, u"Acerca  de..."_s, showAbout},
        {u"Vertutorial"_s,
         {},
         [](Desk &desk) { emit desk.workbench.servicios.showTool(Tool::Tutorial); }},
    };
}
