#include "shell/document_windows.h"

#include "editor/documents/frmdesarrollo.h"
#include "editor/documents/frmdoc61.h"
#include "editor/sheet/comment_box.h"
#include "shell/child_area.h"
#include "tree/keys.h"
#include "workbench/navigation.h"
#include "workbench/workbench.h"

namespace {

template<typename Window>
void showPlaceIn(Desk &desk, void (Window::*open)(const Place &), const Place &place) {
    Window *window = desk.area.openChild<Window>();
    if (!window)
        window = new Window(desk.workbench);
    (window->*open)(place);
    desk.area.bringUp(window);
    window->setFocus();
}

/// `position`: from 1, in the text of assembly mode or in the program's routines.
void showAssemblerError(Desk &desk, qsizetype position) {
    Workbench &workbench = desk.workbench;
    Seleccionamenu(workbench, treeKey::assemblerRoutines);
    const QString &text = workbench.servicios.assemblyMode ? workbench.servicios.assemblyText
                                                           : workbench.open.programa.Rutinas;
    if (frmDoc61 *editor = activeEditor(desk))
        editor->selectLine(int(left(text, position - 1).count(u'\n')));
}

} // namespace

void connectDocumentWindows(Desk &desk) {
    const Servicios61 *servicios = &desk.workbench.servicios;
    QObject::connect(servicios, &Servicios61::placeChosen, &desk.area, [&](const Place &place) {
        if (place.kind == Place::Kind::Record)
            showPlaceIn(desk, &frmDesarrollo::Frmopendev, place);
        else if (place.kind == Place::Kind::Document)
            showPlaceIn(desk, &frmDoc61::Frmopendoc, place);
    });
    QObject::connect(servicios, &Servicios61::showText, &desk.area, [&](const QString &text) {
        if (frmDoc61 *editor = activeEditor(desk))
            editor->selectFirst(text);
    });
    QObject::connect(servicios, &Servicios61::showRoutine, &desk.area,
                     [&](qsizetype position) { showAssemblerError(desk, position); });
}

void showAssemblyText(Desk &desk) {
    auto *editor = new frmDoc61(desk.workbench);
    editor->Editaassembler();
    desk.area.openWhole(editor);
}

frmDoc61 *activeEditor(const Desk &desk) {
    return qobject_cast<frmDoc61 *>(desk.area.activeChild());
}

bool hasUnstoredText(const Desk &desk) {
    const frmDoc61 *editor = activeEditor(desk);
    const auto *record = qobject_cast<const frmDesarrollo *>(desk.area.activeChild());
    const QWidget *window = desk.area.activeChild();
    const auto *comment = window ? window->findChild<CommentBox *>() : nullptr;
    return (editor && editor->GetGuardar()) || (record && record->hasUnstoredText())
           || (comment && comment->hasUnstoredText());
}

bool leaveEditor(Desk &desk) {
    auto *editor = desk.area.openChild<frmDoc61>();
    if (!editor || editor->leave())
        return true;
    desk.area.bringUp(editor);
    return false;
}
