#include "editor/dialog/frmdialog61.h"
#include "model/configuration/symbol_areas.h"
#include "names/flags.h"
#include "platform/numbers.h"
#include "support/dialog_driver.h"

#include <QApplication>
#include <QElapsedTimer>

#include <cstdio>

// What it takes to open each dialog until it is painted, with every list of names full.

static void fillNames(Sistema61 &sistema) {
    constexpr int mostNames = 128, pins = 31; // that no bootloader needs
    for (int entry = 0; entry < mostNames; ++entry) {
        const QString name = u"_"_s + decimal(entry);
        sistema.set(symbolCell(SymbolArea::Variables, entry), u"1: V"_s + name);
        for (const SymbolArea area : {SymbolArea::Constants, SymbolArea::Flash})
            sistema.set(symbolCell(area, entry), u"N"_s + decimal(int(area)) + name);
        sistema.set(symbolCell(SymbolArea::Vectors, entry / 2), u"R"_s + name);
        std::ignore = storeFlags(sistema, u"V"_s + name, QStringList(8, u"B"_s + name));
    }
    for (int names = row::inputLevels; names <= row::outputs; ++names)
        for (int pin = 0; pin < pins; ++pin)
            sistema.Interfaz(pin, names, u"PIN_%1_%2"_s.arg(names).arg(pin));
}

int main(int argc, char **argv) {
    constexpr int rounds = 5;
    qputenv("QT_QPA_PLATFORM", "offscreen");
    const QApplication application(argc, argv);
    TestWorkbench bench;
    openSample(bench);
    fillNames(bench.workbench.open.sistema);
    frmDialog61 window(bench.workbench, dialogCodes(), nullptr);
    for (const DialogEntry &entry : dialogCodes()) {
        qint64 best = std::numeric_limits<qint64>::max();
        bool opened = true;
        for (int round = 0; round < rounds && opened; ++round) {
            QElapsedTimer timer;
            timer.start();
            opened = window.mobjDialogo.Abredialogo(entry.code);
            QApplication::processEvents();
            best = std::min(best, timer.nsecsElapsed());
            window.reject();
        }
        if (opened)
            std::printf("%-16s opens in %.1f ms\n", qPrintable(entry.code), double(best) / 1e6);
    }
}
