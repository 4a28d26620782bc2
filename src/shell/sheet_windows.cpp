#include "shell/sheet_windows.h"

#include "dialogs/operands/menu_chooser.h"
#include "drawing/sheet_commands.h"
#include "drawing/sheet_mouse.h"
#include "editor/sheet/frmtarea.h"
#include "editor/sheet/picturetsk.h"
#include "model/program/rows.h"
#include "shell/child_area.h"
#include "workbench/navigation.h"
#include "workbench/workbench.h"

#include <QApplication>
#include <QMdiSubWindow>
#include <QTimer>

namespace {

QMdiSubWindow *frameOf(const frmTarea *window) {
    return static_cast<QMdiSubWindow *>(window->parentWidget());
}

void soundBeeps(int times) {
    constexpr int pause = 150; // milliseconds
    for (int i = 0; i < times; ++i)
        QTimer::singleShot(i * pause, &QApplication::beep);
}

} // namespace

SheetWindows::SheetWindows(Workbench &workbench, ChildArea &area)
    : QObject(&area), m_workbench(workbench), m_area(area) {
    const Servicios61 &servicios = workbench.servicios;
    connect(&servicios, &Servicios61::placeChosen, this, &SheetWindows::Frmopentsk);
    connect(&servicios, &Servicios61::showRow, this, &SheetWindows::showRow);
    connect(&servicios, &Servicios61::treeChanged, this, &SheetWindows::followTree);
    connect(&servicios, &Servicios61::beep, this, soundBeeps);
    connect(&servicios, &Servicios61::releaseAtCursor, this, [&workbench] {
        MenuChooser chooser(workbench);
        repeatRelease(workbench, chooser);
    });
    connect(&area, &ChildArea::activeChildChanged, this, &SheetWindows::followActiveWindow);
}

QList<frmTarea *> SheetWindows::windows() const {
    QList<frmTarea *> open;
    for (const QMdiSubWindow *frame : m_area.subWindowList())
        if (auto *window = qobject_cast<frmTarea *>(frame->widget()))
            open.append(window);
    return open;
}

frmTarea *SheetWindows::Buscaventana(int segment) const {
    for (frmTarea *window : windows())
        if (window->segment() == segment)
            return window;
    return nullptr;
}

void SheetWindows::Frmopentsk(const Place &place) {
    constexpr int mostWindows = 15;
    if (place.kind != Place::Kind::Sheet)
        return;
    const int segment = projectTree(m_workbench).Consultanodo(place.key).segment;
    frmTarea *window = Buscaventana(segment);
    if (!window) {
        m_area.Cierraventanas(u"frmTarea"_s, mostWindows - 1);
        window = new frmTarea(m_workbench, segment);
    }
    window->setWindowTitle(place.caption);
    window->setTreeKey(place.key);
    m_area.bringUp(window);

    const bool showsCursor = openSheet(m_workbench, segment);
    window->picture().Pintaform();
    if (showsCursor)
        window->picture().showCursor();
}

void SheetWindows::showRow(int row, CursorMark why) {
    const int segment = segmentOfRow(m_workbench.open.programa, row);
    if (segment < 0)
        return;
    m_workbench.cursor.Puntero = row;
    m_workbench.cursor.Indicador = why;
    Seleccionamenu(m_workbench, projectTree(m_workbench).keyOfSegment(segment));
}

void SheetWindows::followActiveWindow() {
    if (const auto *active = qobject_cast<frmTarea *>(m_area.activeChild())) {
        if (active->segment() != m_workbench.open.programa.Tarea)
            emit m_workbench.servicios.aboutToRead(); // a comment of the sheet that is left
        enterSheet(m_workbench, active->segment());
        emit m_workbench.servicios.sheetChanged();
    }
}

/// Tasks, states and routines get other names and keys, and go.
void SheetWindows::followTree() {
    const Nodosarbol &tree = projectTree(m_workbench);
    for (frmTarea *window : windows()) {
        const Nodoarbol node = tree.Consultanodo(tree.keyOfSegment(window->segment()));
        if (node.exists()) {
            window->setWindowTitle(node.caption);
            window->setTreeKey(node.Llave);
        } else {
            frameOf(window)->close();
        }
    }
}
