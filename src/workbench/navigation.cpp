#include "workbench/navigation.h"

#include "build/resources/scan_groups.h"
#include "build/resources/scan_tasks.h"
#include "build/templates/conditioning.h"
#include "model/configuration/scan_frequencies.h"
#include "platform/boxes.h"
#include "tasks/sequences.h"
#include "tree/explorer_state.h"
#include "tree/sheet_notes.h"
#include "tree/tree_builder.h"
#include "workbench/component_commands.h"
#include "workbench/edited.h"
#include "workbench/workbench.h"

#include <utility>

namespace {

Place::Kind kindOfPlace(const Nodoarbol &node) {
    if (node.tab == Tab::Desarrollo)
        return Place::Kind::Record;
    if (node.type == NodeType::Page)
        return Place::Kind::Page;
    if (node.isSheet())
        return Place::Kind::Sheet;
    return node.tab == Tab::Depura ? Place::Kind::Plot : Place::Kind::Document;
}

/// Sheets stay open on all tabs, and so does a plot that is running.
QList<Place::Kind> windowsOfTab(Tab tab) {
    switch (tab) {
    case Tab::Desarrollo:
        return {Place::Kind::Record};
    case Tab::Configura:
        return {Place::Kind::Page};
    case Tab::Documenta:
        return {Place::Kind::Document};
    case Tab::Depura:
        return {Place::Kind::StateDiagram, Place::Kind::Page};
    default:
        return {};
    }
}

void changeTab(Workbench &workbench, Tab tab) {
    if (editsComponent(workbench)) // the tabs are out of sight: there would be no way back
        return;
    const Tab before = std::exchange(workbench.explorer->Tabselec, tab);
    if (before == tab)
        return;
    emit workbench.servicios.aboutToRead();
    for (const Place::Kind kind : windowsOfTab(before))
        emit workbench.servicios.placeLeft(kind);
    Armaarbol(workbench);
}

/// The terminal takes the port, and a library asks for its file: they open only when asked for.
QString placeToReturnTo(const QString &last) {
    if (last == treeKey::terminal)
        return treeKey::terminalFrames;
    return last == treeKey::librarySource ? treeKey::generatedAssembly : last;
}

/// The tree of a program without scan groups is of no use.
bool canNavigate(const Workbench &workbench) {
    return !workbench.servicios.assemblyMode
           && !ofAllGroups(workbench.open.sistema, group::frequency).isEmpty();
}

} // namespace

// --- The project tree

void Armaarbol(Workbench &workbench) {
    Sistema61 &sistema = workbench.open.sistema;
    nameFirstFastTask(sistema, workbench.open.programa);
    countTasks(sistema);
    sistema.set(cell::vectorsUsed, {}); // or the group of the events would outlive its last one
    markUsedVectors(workbench.build);
    const Nodosarbol before = std::exchange(
        workbench.explorer->tree, buildTree({.sistema = sistema,
                                             .programa = workbench.open.programa,
                                             .presentDevices = workbench.prepared.presentDevices,
                                             .programmerFound = workbench.board.found,
                                             .assemblyMode = workbench.servicios.assemblyMode,
                                             .componentInWork = editsComponent(workbench)}));
    followSheetTitles(workbench.open.documentacion, before, workbench.explorer->tree);
    emit workbench.servicios.explorerChanged();
}

void Arbolpresente(Workbench &workbench, const QString &key) {
    Armaarbol(workbench);
    if (!key.isEmpty())
        Seleccionamenu(workbench, key);
}

const Nodosarbol &projectTree(const Workbench &workbench) {
    return workbench.explorer->tree;
}

Nodoarbol currentNode(const Workbench &workbench) {
    return projectTree(workbench).Consultanodo(workbench.servicios.Menuactual);
}

NodeType Tipomenuactual(const Workbench &workbench) {
    return currentNode(workbench).type;
}

// --- Going somewhere

void Seleccionamenu(Workbench &workbench, const QString &key) {
    if (!canNavigate(workbench))
        return;
    const QString wanted = key; // storing what is typed may change what `key` refers to
    ExplorerState &explorer = *workbench.explorer;
    Servicios61 &servicios = workbench.servicios;
    emit servicios.aboutToRead();
    if (const QString stopped = Revisainterfaz(workbench.open.sistema); !stopped.isEmpty()) {
        edited(workbench, Edit::Configuration);
        workbench.prompts.message(
            {.text = u"Queda Desactivado: "_s + stopped + lineEnd + scanRatioRule,
             .icon = Prompts::Icon::Exclamation});
    }

    const Nodoarbol node = explorer.tree.destination(wanted);
    if (node.isSheet()) {
        changeTab(workbench, node.tab);
        explorer.Listamenus.visit(explorer.tree, node);
    }
    if (!node.isSystemText())
        explorer.marked = node.Llave;
    if (node.exists()) {
        explorer.Tabanterior[node.tab] = node.Llave;
        emit servicios.placeChosen({kindOfPlace(node), node.Llave, node.caption});
    }
    emit servicios.explorerChanged();
    emit servicios.changed();
}

void returnToSheets(Workbench &workbench) {
    if (Tipomenuactual(workbench) != NodeType::Segment)
        Seleccionamenu(workbench, treeKey::root);
}

void selectTab(Workbench &workbench, Tab tab) {
    if (tab == Tab::None || tab == workbench.explorer->Tabselec)
        return;
    changeTab(workbench, tab);
    Seleccionamenu(workbench, placeToReturnTo(workbench.explorer->Tabanterior[tab]));
}

void leaveDismissedPlace(Workbench &workbench) {
    if (editsComponent(workbench))
        Seleccionamenu(workbench, workbench.explorer->Tabanterior[Tab::Configura]);
    else
        selectTab(workbench, Tab::Programa);
}

void selectTabOf(Workbench &workbench, const QString &key) {
    if (const Tab tab = projectTree(workbench).Consultanodo(key).tab; tab != Tab::Depura)
        selectTab(workbench, tab);
}

void Controlventanas(Workbench &workbench) {
    WindowList &visited = workbench.explorer->Listamenus;
    if (visited.empty())
        return;
    const int picked = workbench.prompts.pickFrom({visited.paths(), ListBox::Client::Windows});
    if (picked < 0)
        return;
    if (const QString key = visited.key(picked); projectTree(workbench).Consultanodo(key).exists())
        Seleccionamenu(workbench, key);
    else
        visited.remove(picked);
}

void Dibujaestados(Workbench &workbench) {
    if (const Nodoarbol state = currentNode(workbench); sequenceOfKey(state.Llave))
        emit workbench.servicios.placeChosen(
            {Place::Kind::StateDiagram, state.Llave, state.caption});
}

// --- Keeping track

void arriveAt(Workbench &workbench, const QString &key) {
    ExplorerState &explorer = *workbench.explorer;
    workbench.servicios.Menuactual = key;
    if (explorer.Tabselec == Tab::Programa && currentNode(workbench).isSheet()) {
        explorer.marked = key;
        emit workbench.servicios.explorerChanged();
    }
}

void forgetPlaces(Workbench &workbench) {
    ExplorerState &explorer = *workbench.explorer;
    explorer.tree = {};
    explorer.Tabanterior = ExplorerState::Inictabs();
    explorer.Saltos = {};
    explorer.Listamenus = {};
    explorer.destination.reset();
}
