#include "shell/grid_window.h"

#include "editor/configgrid/frminterfaz.h"
#include "shell/child_area.h"

#include <QMdiSubWindow>

namespace {

frmInterfaz *openGridWindow(const Desk &desk) {
    for (QMdiSubWindow *frame : desk.area.subWindowList())
        if (auto *window = qobject_cast<frmInterfaz *>(frame->widget());
            window && !frame->isHidden())
            return window;
    return nullptr;
}

} // namespace

void showGridPage(Desk &desk, const Place &place) {
    frmInterfaz *window = openGridWindow(desk);
    const bool isNew = !window;
    if (isNew)
        window = new frmInterfaz(desk.workbench);
    window->Frmopenifz(place);
    if (isNew)
        desk.area.open(window);
    auto *frame = static_cast<QMdiSubWindow *>(window->parentWidget());
    if (frame->isMinimized())
        frame->showNormal();
    else if (isNew && !frame->isMaximized())
        frame->setGeometry(desk.area.viewport()->rect());
    desk.area.setActiveSubWindow(frame);
}
