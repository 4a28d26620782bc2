#include "best_time.h"
#include "editor/configgrid/frminterfaz.h"
#include "platform/numbers.h"
#include "support/grid_driver.h"
#include "support/project_tree.h"

#include <QApplication>

#include <cstdio>

// What it takes to open each page of the grid, and to commit a cell, until it is painted, with
// every list full.

static void fillLists(Sistema61 &sistema) {
    nameEverySegment(sistema);
    for (const Paginaconfiguracion &layout : configurationPages())
        for (int row = 0; row <= layout.Ultimafila; ++row)
            for (int column = 0; column <= layout.Ultimacolumna(); ++column)
                if (const auto bound = boundPlace(layout, row, column);
                    bound && u"DFG"_s.contains(layout.key.front()))
                    setTextAt(sistema, *bound, layout.key + u"_%1_%2"_s.arg(row).arg(column));
}

static double timeUntilShown(const std::function<void()> &prepare,
                             const std::function<void()> &work) {
    constexpr int rounds = 5;
    const auto shown = [&] {
        work();
        QApplication::processEvents();
    };
    return bestMilliseconds(rounds, shown, prepare);
}

int main(int argc, char **argv) {
    qputenv("QT_QPA_PLATFORM", "offscreen");
    const QApplication application(argc, argv);
    GridDriver user;
    fillLists(user.sistema);
    frmInterfaz window(user.workbench);
    window.resize(1200, 800);
    window.show();
    int value = 1000; // each one new, or it would be refused as a name in use
    const auto show = [&](const QString &key) { window.Frmopenifz({Place::Kind::Page, key, key}); };
    for (const Paginaconfiguracion &layout : configurationPages()) {
        const double opening = timeUntilShown(
            [&] { show(layout.key == u"E9" ? u"E10"_s : u"E9"_s); }, [&] { show(layout.key); });
        const double commit = timeUntilShown([] {}, [&] { user.type(3, 1, decimal(++value)); });
        std::printf("%-4s opens in %4.1f ms, shows a commit in %4.1f ms\n", qPrintable(layout.key),
                    opening, commit);
    }
}
