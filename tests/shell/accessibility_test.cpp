#include "project/import_selection.h"
#include "shell/help_window.h"
#include "shell/import_window.h"
#include "shell/mdifrmppal61.h"
#include "support/printers.h"
#include "support/test_workbench.h"
#include "widgets/device_manager.h"

#include <QAccessible>

#include <gtest/gtest.h>

namespace {

/// Whoever does not see the windows hears the names of what the Tab key leads to.
void expectNames(const QWidget &window) {
    for (QWidget *control : window.findChildren<QWidget *>()) {
        if (!(control->focusPolicy() & Qt::TabFocus))
            continue;
        const QAccessibleInterface *spoken = QAccessible::queryAccessibleInterface(control);
        EXPECT_FALSE(spoken->text(QAccessible::Name).isEmpty())
            << window.objectName() << ": " << control->metaObject()->className() << ' '
            << control->objectName();
    }
}

TEST(Accessibility, EveryControlHasAName) {
    TestWorkbench bench;
    expectNames(MDIfrmPpal61(bench.workbench));
    expectNames(HelpWindow(Componentes62(), nullptr));
    Import import;
    expectNames(ImportWindow(import, nullptr));
    expectNames(DeviceManager(bench.workbench.ports, nullptr));
}

} // namespace
