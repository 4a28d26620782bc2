#include "workbench/load_libraries.h"

#include "build/resources/chip_defaults.h"
#include "model/configuration/grid_page.h"
#include "model/program/clipboard.h"
#include "model/program/editable_devices.h"
#include "peripherals/timer_settings.h"
#include "target/programmer/grabacion61.h"
#include "workbench/navigation.h"
#include "workbench/workbench.h"

#include <algorithm>
#include <utility>

void loadLibraries(Workbench &workbench) {
    Sistema61 &sistema = workbench.open.sistema;
    sistema.set(cell::chipLibrary, chipLibraryName(sistema[cell::chipLibrary]));
    // A library that cannot be read must not leave the one of another chip in its place.
    workbench.libraries.clear();
    workbench.libraries.loadChip(sistema[cell::chipLibrary]);
    Leepordefecto(workbench.build);
    workbench.libraries.loadRoutines();
    Dispositivosvariables(workbench.open.programa, sistema, workbench.folders, workbench.prompts);
    workbench.componentes = {}; // the palette starts afresh, with its favorites
    Cargarreglo(workbench.componentes, workbench.libraries, sistema);
}

void forgetPrevious(Workbench &workbench) {
    workbench.cursor = {};
    *workbench.page = {};
    workbench.undo.Borraapilados();
    workbench.undo.dropStaged();
    workbench.prepared.trace = {};
    Clipboard &clipboard = *workbench.clipboard;
    clipboard.followNewNames(workbench.undo);
    if (std::exchange(clipboard.isOfOpenProgram, false))
        clipboard.leftProgram = workbench.servicios.path;
    workbench.toldRemarks.clear();
    workbench.toldCounts = timerCounts(workbench.open.sistema);
    workbench.releasedMeasures.clear();
    forgetPlaces(workbench);
    workbench.programmer->Progr = {};
    workbench.compila.Monitor = false;
}

QString chipLibraryName(const QString &name) {
    constexpr int longest = 64;
    const bool safe = name.size() <= longest && !name.contains(u"..")
                      && std::none_of(name.begin(), name.end(),
                                      [](QChar c) { return c == u'/' || c == u'\\' || c < u' '; });
    return safe && upper(name).contains(u"SYS") ? name : u"ZVP32SYS"_s;
}

QString Fijamculib(QStringView assemblyText) {
    constexpr QStringView definition = u"MCULIB_:\tEQU\t";
    const qsizetype found = assemblyText.indexOf(definition);
    if (found < 0)
        return chipLibraryName({});
    const QStringView rest = assemblyText.sliced(found + definition.size());
    const auto end = std::find_if(rest.begin(), rest.end(), RichText::endsLine);
    return chipLibraryName(rest.first(end - rest.begin()).toString());
}

void announceChip(Workbench &workbench) {
    workbench.servicios.Mensaje(u"SE TRABAJARA CON EL SISTEMA OPERATIVO  << "_s
                                + workbench.open.sistema[cell::chipLibrary] + u" >>"_s
                                + workbench.board.model);
}
