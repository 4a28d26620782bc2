#include "editor/palette/frmmenu61.h"
#include "editor/sheet/sheet_view.h"
#include "support/blocks.h"
#include "support/drawing_bench.h"

#include <QApplication>
#include <QElapsedTimer>
#include <QMainWindow>

#include <algorithm>
#include <cstdio>

// What the task sheet takes when one task holds as many blocks as a program can have, and its
// window shows 142 rows of the grid. Each figure is the median of its runs, painting included.

namespace {

void measure(const char *what, const std::function<void(int)> &step) {
    constexpr int runs = 51;
    QList<double> times;
    for (int run = 0; run < runs; ++run) {
        QElapsedTimer timer;
        timer.start();
        step(run);
        times.append(double(timer.nsecsElapsed()) / 1e6);
        QApplication::processEvents();
    }
    std::ranges::sort(times);
    std::printf("%-24s %6.2f ms\n", what, times[runs / 2]);
}

void fillTask(Programa61 &programa) {
    constexpr int rows = Programa61::Entradas - 1;
    const Programa61 example = exampleProgram();
    const int first = example.Mapa(Programa61::FirstRow, example.Tarea);
    const int length = example.Mapa(Programa61::RowCount, example.Tarea);
    programa.Borra();
    addRows(programa, example.Tarea, rows);
    for (int row = 1; row <= rows; ++row)
        for (int column = 0; column < Programa61::Campos; ++column)
            programa.Main(column, row, example.Main(column, first + (row - 1) % length));
}

void paint() {
    QApplication::processEvents();
}

void measureSheet(Workbench &workbench) {
    SheetView view(workbench, segment::normalTasks);
    view.resize(view.toViewport({14400, 0}).x(), view.toViewport({0, 14200}).y());
    view.show();
    QApplication::processEvents();

    const auto edit = [&](int run) {
        setComment(workbench, CommentKind::Block, 1, QString::number(run));
    };
    measure("edit, before painting", edit);
    measure("edit", [&](int run) {
        edit(run);
        paint();
    });
    measure("cursor", [&](int run) {
        moveCursor(workbench, run % 2 ? CursorStep::Up : CursorStep::Down);
        paint();
    });
    measure("scroll step", [&](int) {
        view.scrollLines(1);
        paint();
    });
    SheetTrace &trace = *workbench.sheetTrace;
    trace.values = trace.operands();
    for (const int changed : {8, int(trace.values.inputs.size())})
        measure(qPrintable(u"trace frame, %1 values"_s.arg(changed)), [&](int run) {
            for (int i = 0; i < changed; ++i)
                trace.values.inputs[i].text = QString::number(run + i);
            view.showTracedValues();
            paint();
        });
}

void measurePalette(Workbench &workbench) {
    QString favorites;
    for (int device = 64; device < 96; ++device)
        favorites += u"0%1,"_s.arg(device);
    workbench.componentes.Favoritos(favorites + u"999"_s);
    QMainWindow window;
    auto *palette = new frmMenu61(workbench, window);
    window.resize(400, 1100);
    window.show();
    QApplication::processEvents();
    measure("palette, 32 icons", [&](int) { palette->grab(); });
}

} // namespace

int main(int argc, char **argv) {
    qputenv("QT_QPA_PLATFORM", "offscreen");
    const QApplication application(argc, argv);
    NewProgramBench bench;
    bench.startProgram();
    fillTask(bench.programa);
    openSheet(bench.workbench, segment::normalTasks);
    measureSheet(bench.workbench);
    measurePalette(bench.workbench);
}
