#include "best_time.h"
#include "support/blocks.h"
#include "support/test_workbench.h"
#include "workbench/commands.h"

#include <QCoreApplication>

#include <algorithm>
#include <cstdio>
#include <cstdlib>

// What the user waits for when he saves and opens half a program and the largest one.

namespace {

constexpr int repetitions = 5;

/// The blocks of the example over and over, under a configuration without an empty cell.
void fill(ProgramDocument &document, int rows) {
    const Programa61 example = exampleProgram();
    TextTable blocks(Programa61::Campos, rows);
    for (int row = 0; row < rows; ++row)
        for (int column = 0; column < Programa61::Campos; ++column)
            blocks.set(column, row, example.Main(column, 1 + row % example.Cantidadmain()));
    Insertarsegmento(document.programa, blocks, 1, segment::normalTasks);
    for (int row = 0; row < row::environment; ++row)
        for (int cell = 0; cell < settingCells; ++cell)
            if (document.sistema.Interfaz(cell, row).isEmpty())
                document.sistema.Interfaz(cell, row, u"VARIABLE_%1"_s.arg(cell));
    document.sistema.set(cell::chipLibrary, u"ZVP32SYS"_s);
}

double timeOf(const std::function<bool()> &command) {
    return bestMilliseconds(repetitions, [&] {
        if (!command())
            std::exit(EXIT_FAILURE);
    });
}

void measure(int rows) {
    TestWorkbench bench;
    Workbench &workbench = bench.workbench;
    bench.installLibraries();
    fill(workbench.open, rows);
    const QString path = bench.folder.filePath(u"motor.Zvd"_s);
    workbench.servicios.path = path;
    const double saving = timeOf([&] { return Guardarprograma(workbench, Save::Here); });
    const double opening = timeOf([&] { return Abrirprograma(workbench, path); });
    std::printf("%d rows, %lld bytes: saved in %.0f ms, opened in %.0f ms\n",
                workbench.open.programa.Cantidadmain(), qlonglong(QFileInfo(path).size()), saving,
                opening);
}

} // namespace

int main(int argc, char **argv) {
    const QCoreApplication application(argc, argv);
    constexpr int largest = Programa61::Entradas - 1;
    measure(largest / 2);
    measure(largest);
    return EXIT_SUCCESS;
}
