#include "workbench/search.h"

#include "platform/numbers.h"
#include "tree/explorer_state.h"
#include "workbench/workbench.h"

namespace {

void searchFrom(Workbench &workbench, int from) {
    Servicios61 &servicios = workbench.servicios;
    const ExplorerState &explorer = *workbench.explorer;
    if (explorer.search.kind == SearchKind::None || servicios.assemblyMode)
        return;
    emit servicios.aboutToRead();
    const int row = explorer.search.findRow(workbench.open.programa, explorer.tree, from);
    workbench.cursor.Puntero = row;
    if (row > 0)
        emit servicios.showRow(row, CursorMark::SearchHit);
    else
        emit servicios.beep(1);
    servicios.Mensaje(row > 0 ? u"CLAVE ENCONTRADA"_s : u"NO SE ENCUENTRA EL TEXTO BUSCADO"_s);
}

void setSearch(ExplorerState &explorer, SearchKind kind, const QString &text) {
    explorer.search = {text.isEmpty() ? SearchKind::None : kind, text};
    if (explorer.search.kind == SearchKind::Comment)
        explorer.lastComment = text;
}

} // namespace

void Buscar(Workbench &workbench, SearchKind kind, const QString &text) {
    setSearch(*workbench.explorer, kind, text);
    searchFrom(workbench, 1);
}

void askAndSearch(Workbench &workbench, SearchKind kind) {
    const ProgramSearch &last = workbench.explorer->search;
    const std::optional<QString> text =
        workbench.prompts.input({.prompt = u"Digite el Texto a Buscar"_s,
                                 .proposal = last.kind == kind ? last.text : QString()});
    Buscar(workbench, kind, text.value_or(QString()));
}

void searchDevice(Workbench &workbench, int device) {
    Buscar(workbench, SearchKind::Device, canSearchDevice(device) ? decimal(device) : QString());
}

bool canSearchDevice(int device) {
    constexpr int firstTool = 200;
    return device > 0 && device < firstTool;
}

void searchAgain(Workbench &workbench) {
    searchFrom(workbench, workbench.cursor.Puntero + 1);
}

void searchCommentAgain(Workbench &workbench) {
    ExplorerState &explorer = *workbench.explorer;
    if (explorer.lastComment.isEmpty())
        return;
    setSearch(explorer, SearchKind::Comment, explorer.lastComment);
    searchAgain(workbench);
}

SearchKind Tipobusqueda(const Workbench &workbench) {
    return workbench.explorer->search.kind;
}
