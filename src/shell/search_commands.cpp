#include "documents/document.h"
#include "editor/documents/frmdoc61.h"
#include "shell/command_table.h"
#include "shell/conditions.h"
#include "shell/document_windows.h"
#include "workbench/navigation.h"
#include "workbench/search.h"
#include "workbench/workbench.h"

namespace {

// In the document editor the commands are its keys; elsewhere they look through the blocks.

bool searchesBlocks(const Desk &desk) {
    return inProgramMode(desk) && !activeEditor(desk)
           && Tipomenuactual(desk.workbench) != NodeType::Text;
}

bool canSearch(const Desk &desk) {
    return activeEditor(desk) || searchesBlocks(desk);
}

bool canSearchComment(const Desk &desk) {
    const frmDoc61 *editor = activeEditor(desk);
    return editor ? editor->shows(documentType::whole) : searchesBlocks(desk);
}

bool canSearchAgain(const Desk &desk) {
    if (frmDoc61 *editor = activeEditor(desk))
        return editor->keys().canFindNext();
    return searchesBlocks(desk) && Tipobusqueda(desk.workbench) != SearchKind::None;
}

QString searchCaption(const Desk &desk) {
    return activeEditor(desk) ? u"Buscar Texto ..."_s : u"Buscar Variable ..."_s;
}

QString searchAgainCaption(const Desk &desk) {
    static const QMap<SearchKind, QString> subjects{{SearchKind::Text, u" Variable"_s},
                                                    {SearchKind::Comment, u" Comentario"_s},
                                                    {SearchKind::Device, u" Dispositivo"_s}};
    const QString subject =
        activeEditor(desk) ? u" Texto"_s : subjects.value(Tipobusqueda(desk.workbench));
    return u"Nueva Búsqueda"_s + (canSearchAgain(desk) ? subject : QString());
}

int selectedDevice(const Desk &desk) {
    const Componentes62 &componentes = desk.workbench.componentes;
    return componentes.catalogueNumber(componentes.Dispositivo);
}

template<SearchKind kind, EditorKey key>
void startSearch(Desk &desk) {
    if (frmDoc61 *editor = activeEditor(desk))
        editor->keys().run(key);
    else
        askAndSearch(desk.workbench, kind);
}

constexpr auto searchText = startSearch<SearchKind::Text, EditorKey::FindText>;

/// With no search under way, the button of the toolbar starts one.
void searchOnward(Desk &desk) {
    if (!canSearchAgain(desk))
        searchText(desk);
    else if (frmDoc61 *editor = activeEditor(desk))
        editor->keys().run(EditorKey::FindNext);
    else
        searchAgain(desk.workbench);
}

} // namespace

QList<Command> searchCommands() {
    return {
        {.name = u"Buscavariable"_s,
         .run = searchText,
         .enabled = canSearch,
         .keys = QKeySequence(u"Ctrl+F"_s),
         .caption = searchCaption},
        {u"Buscacomentario"_s, u"Buscar Comentario ..."_s,
         startSearch<SearchKind::Comment, EditorKey::FindInProgram>, canSearchComment},
        {u"Buscadispositivo"_s, u"Buscar Dispositivo"_s,
         [](Desk &desk) { searchDevice(desk.workbench, selectedDevice(desk)); },
         [](const Desk &desk) {
             return searchesBlocks(desk) && canSearchDevice(selectedDevice(desk));
         }},
        {.name = u"Buscar"_s,
         .run = searchOnward,
         .enabled = canSearchAgain,
         .keys = QKeySequence(u"F3"_s),
         .caption = searchAgainCaption},
        {u"Buscarexpresiones"_s, {}, searchOnward, canSearch},
    };
}
