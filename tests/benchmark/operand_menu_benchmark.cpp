#include "build/resources/tables.h"
#include "dialogs/operands/operand_menu.h"
#include "model/configuration/symbol_areas.h"
#include "names/flags.h"
#include "widgets/desktop_prompts.h"
#include "workbench/workbench.h"

#include <QApplication>
#include <QElapsedTimer>
#include <QTemporaryDir>
#include <QTimer>
#include <QWidget>

#include <cstdio>

// From the click on an operand to its menu on the screen, when every list of names is full.

namespace {

void fillAllLists(Sistema61 &sistema) {
    int count = 0;
    const auto name = [&count] { return u"NOMBRE_%1"_s.arg(count++); };
    using enum SymbolArea;
    for (const SymbolArea area :
         {Variables, Vectors, Flash, Constants, Routines, Modules, Definitions})
        while (Buscareemplazo(sistema, area, {name(), u"8"_s})) {
        }
    while (storeFlags(sistema, name(), QStringList(8, name()))) {
    }
    for (int table = 0; table < 24; ++table)
        sistema.Interfaz(0, user_table::rowInOrder(table), name());
    for (int state = 0; state < listLength * Sistema61::sequenceCount; ++state)
        sistema.Interface(state % listLength, state / listLength, name());
}

} // namespace

int main(int argc, char **argv) {
    qputenv("QT_QPA_PLATFORM", "offscreen");
    QApplication application(argc, argv);
    QTemporaryDir folder;
    QSettings settings(folder.filePath(u"settings.ini"_s), QSettings::IniFormat);
    DesktopPrompts prompts;
    Workbench workbench(folder.path(), settings, prompts);
    fillAllLists(workbench.open.sistema);

    constexpr int runs = 5, addition = 112;
    const std::pair<const char *, Tipoasigna> kinds[] = {{"bits", Tipoasigna::Bits},
                                                         {"bytes", Tipoasigna::Bytes},
                                                         {"values", Tipoasigna::Valores},
                                                         {"all names", Tipoasigna::General}};
    for (const auto &[what, kind] : kinds) {
        double best = 1e9;
        for (int run = 0; run < runs; ++run) {
            QElapsedTimer timer;
            timer.start();
            QTimer::singleShot(0, [&] {
                best = std::min(best, double(timer.nsecsElapsed()) / 1e6);
                QApplication::activePopupWidget()->close();
            });
            Abreasignacion(workbench, {.kind = kind, .device = addition, .mayBeIndexed = true});
        }
        std::printf("The menu of %s opens in %.1f ms\n", what, best);
    }
}
