#include "best_time.h"
#include "editor/explorer/frmwork61.h"
#include "support/project_tree.h"
#include "support/test_workbench.h"
#include "workbench/navigation.h"

#include <QApplication>

#include <algorithm>
#include <cstdio>

// What the explorer takes, painting included, when every segment of the program is in use.

int main(int argc, char **argv) {
    qputenv("QT_QPA_PLATFORM", "offscreen");
    const QApplication application(argc, argv);
    TestWorkbench bench;
    Workbench &workbench = bench.workbench;
    nameEverySegment(workbench.open.sistema);
    FrmWork61 explorer(workbench);
    explorer.resize(300, 1000);
    explorer.show();
    Arbolpresente(workbench, u"SD7"_s);

    const auto bestOf = [](auto step) {
        constexpr int runs = 30;
        int run = 0;
        return bestMilliseconds(runs, [&] {
            step(run++);
            QApplication::processEvents();
        });
    };
    const double rebuilding = bestOf([&](int run) {
        workbench.open.sistema.set(routineName(0), u"RUTINA%1"_s.arg(run));
        Armaarbol(workbench);
    });
    const double going =
        bestOf([&](int run) { Seleccionamenu(workbench, run % 2 ? u"Q64"_s : u"SA1"_s); });
    std::printf("%d nodes: rebuilt in %.1f ms, a far node shown in %.1f ms\n",
                int(projectTree(workbench).nodes().size()), rebuilding, going);
}
