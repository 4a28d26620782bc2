#include "best_time.h"
#include "editor/documents/frmdoc61.h"
#include "support/blocks.h"
#include "support/test_workbench.h"

#include <QApplication>
#include <QFileInfo>
#include <QKeyEvent>

#include <algorithm>
#include <cstdio>

// What the document editor takes, painting included, with a listing of 30,000 lines.

int main(int argc, char **argv) {
    qputenv("QT_QPA_PLATFORM", "offscreen");
    const QApplication application(argc, argv);
    constexpr int lines = 30'000;
    TestWorkbench bench;
    bench.workbench.open.programa = exampleProgram();
    bench.workbench.servicios.path = u"motor.Zvd"_s;
    const QByteArray line = " 8000 C60040   [04]  1234  LI00129_:\tLDA\tNIVEL\t; del ORG\r\n";
    if (!writeFile(bench.folder.filePath(u"X.Lst"_s), line.repeated(lines)))
        return 1;
    bench.workbench.texts = {.program = bench.workbench.servicios.path,
                             .listing =
                                 QFileInfo(bench.folder.filePath(u"X.Lst"_s)).lastModified()};
    frmDoc61 editor(bench.workbench);
    editor.resize(1200, 900);
    editor.show();

    const auto bestOf = [](auto step) {
        constexpr int runs = 15;
        return bestMilliseconds(runs, [&] {
            step();
            QApplication::processEvents();
        });
    };
    const auto press = [&](Qt::Key key, Qt::KeyboardModifiers held, const QString &text = {}) {
        return bestOf([&] {
            QKeyEvent event(QEvent::KeyPress, key, held, text);
            QApplication::sendEvent(editor.focusWidget(), &event);
        });
    };
    const double opening = bestOf([&] {
        editor.Frmopendoc({Place::Kind::Document, u"Y5"_s, u"Archivo_LST"_s});
    });
    editor.selectLine(lines / 2);
    std::printf("%d lines: opened in %.0f ms\n", lines, opening);
    std::printf("a page down %.1f ms\n", press(Qt::Key_PageDown, {}));
    std::printf("a letter %.1f ms\n", press(Qt::Key_A, {}, u"a"_s));
    std::printf("a new line %.1f ms\n", press(Qt::Key_Return, {}));
    std::printf("a search %.1f ms\n", press(Qt::Key_O, Qt::ControlModifier));
    std::printf("a line deleted %.1f ms\n", press(Qt::Key_Y, Qt::ControlModifier));
}
