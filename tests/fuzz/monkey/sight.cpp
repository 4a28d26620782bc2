#include "sight.h"

#include "editor/dialog/frmdialog61.h"
#include "editor/plot/frmplot61.h"
#include "editor/properties/burn_console.h"
#include "workbench/workbench.h"

#include <QApplication>
#include <QMdiArea>
#include <QMdiSubWindow>

QWidget *waitingWindow() {
    QWidget *popup = QApplication::activePopupWidget();
    return popup ? popup : QApplication::activeModalWidget();
}

bool asks(const QWidget *window) {
    return window && !dynamic_cast<const frmPlot61 *>(window)
           && !dynamic_cast<const BurnConsole *>(window);
}

QString nameOf(const QWidget &widget) {
    if (widget.objectName() == u"qt_scrollarea_viewport")
        return nameOf(*widget.parentWidget());
    return u"%1 %2 %3"_s.arg(QLatin1StringView(widget.metaObject()->className()),
                             widget.objectName(), widget.property("text").toString().left(60));
}

QString whereabouts(const Workbench &workbench, const QWidget &main) {
    constexpr const char *owners[]{"",          " +programmer", " +trace",
                                   " +plotter", " +grapher",    " +terminal"};
    const QWidget *window = waitingWindow() ? waitingWindow() : QApplication::activeWindow();
    if (const QMdiSubWindow *child = main.findChild<QMdiArea *>()->currentSubWindow();
        child && window == &main)
        window = child->widget();
    QString name = window ? nameOf(*window) : QString();
    if (dynamic_cast<const frmDialog61 *>(window))
        name += window->windowTitle();
    return name.simplified() + QLatin1StringView(owners[int(workbench.servicios.portOwner())]);
}
