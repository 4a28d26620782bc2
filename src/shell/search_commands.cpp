#include "shell/command_table.h"
#include "shell/conditions.h"
#include "workbench/navigation.h"
#include "workbench/search.h"
#include "workbench/workbench.h"

namespace {

bool searchesBlocks(const Desk &desk) {
    return inProgramMode(desk) && Tipomenuactual(desk.workbench) != NodeType::Text;
}

bool canSearchAgain(const Desk &desk) {
    return searchesBlocks(desk) && Tipobusqueda(desk.workbench) != SearchKind::None;
}

QString searchAgainCaption(const Desk &desk) {
    static const QMap<SearchKind, QString> subjects{{SearchKind::Text, u" Variable"_s},
                                                    {SearchKind::Comment, u" Comentario"_s},
                                                    {SearchKind::Device, u" Dispositivo"_s}};
    return u"Nueva Búsqueda"_s
           + (searchesBlocks(desk) ? subjects.value(Tipobusqueda(desk.workbench)) : QString());
}

int selectedDevice(const Desk &desk) {
    const Componentes62 &componentes = desk.workbench.componentes;
    return componentes.catalogueNumber(componentes.Dispositivo);
}

/// With no search under way, the button of the toolbar starts one.
void searchOnward(Desk &desk) {
    if (Tipobusqueda(desk.workbench) == SearchKind::None)
        askAndSearch(desk.workbench, SearchKind::Text);
    else
        searchAgain(desk.workbench);
}

} // namespace

QList<Command> searchCommands() {
    return {
        {u"Buscavariable"_s, u"Buscar Variable ..."_s,
         [](Desk &desk) { askAndSearch(desk.workbench, SearchKind::Text); }, searchesBlocks,
         QKeySequence(u"Ctrl+F"_s)},
        {u"Buscacomentario"_s, u"Buscar Comentario ..."_s,
         [](Desk &desk) { askAndSearch(desk.workbench, SearchKind::Comment); }, searchesBlocks},
        {u"Buscadispositivo"_s, u"Buscar Dispositivo"_s,
         [](Desk &desk) { searchDevice(desk.workbench, selectedDevice(desk)); },
         [](const Desk &desk) {
             return searchesBlocks(desk) && canSearchDevice(selectedDevice(desk));
         }},
        {.name = u"Buscar"_s,
         .run = [](Desk &desk) { searchAgain(desk.workbench); },
         .enabled = canSearchAgain,
         .keys = QKeySequence(u"F3"_s),
         .caption = searchAgainCaption},
        {u"Buscarexpresiones"_s, {}, searchOnward, searchesBlocks},
    };
}
