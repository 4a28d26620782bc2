#include "shell/state_diagram.h"

#include "editor/states/frmwizzard61.h"
#include "project/place.h"
#include "shell/child_area.h"

#include <QMdiSubWindow>

namespace {

QMdiSubWindow *stateDiagramFrame(const Desk &desk) {
    const auto *window = desk.area.openChild<frmWizzard61>();
    return window ? static_cast<QMdiSubWindow *>(window->parentWidget()) : nullptr;
}

QMdiSubWindow *openStateDiagram(Desk &desk) {
    auto *window = new frmWizzard61(desk.workbench);
    QMdiSubWindow *frame = desk.area.add(
        window, Qt::CustomizeWindowHint | Qt::WindowTitleHint | Qt::WindowSystemMenuHint
                    | Qt::WindowMinimizeButtonHint | Qt::WindowCloseButtonHint);
    // The area may have been larger when the place was stored.
    const QRect stored = window->storedPlace();
    const QSize room = desk.area.viewport()->size();
    const QSize size = stored.size().expandedTo(frame->minimumSizeHint()).boundedTo(room);
    frame->setGeometry({QPoint(std::clamp(stored.x(), 0, room.width() - size.width()),
                               std::clamp(stored.y(), 0, room.height() - size.height())),
                        size});
    return frame;
}

} // namespace

void showStateDiagram(Desk &desk, const Place &place) {
    QMdiSubWindow *frame = stateDiagramFrame(desk);
    if (!frame)
        frame = openStateDiagram(desk);
    qobject_cast<frmWizzard61 *>(frame->widget())->Iniciamenu(place.key);
    frame->showNormal();
    desk.area.setActiveSubWindow(frame);
}

bool showsStateDiagram(const Desk &desk) {
    return stateDiagramFrame(desk);
}
