#include "drawing/sheet_commands.h"
#include "editor/palette/frmmenu61.h"
#include "model/program/renaming.h"
#include "shell/command_table.h"
#include "shell/conditions.h"
#include "shell/sheet_printer.h"
#include "workbench/workbench.h"

namespace {

bool showsBlocks(const Desk &desk) {
    const Programa61 &programa = desk.workbench.open.programa;
    return showsSheet(desk) && programa.Mapa(Programa61::RowCount, programa.Tarea) > 0;
}
bool hasLinesSelected(const Desk &desk) {
    return hasSelectedRows(desk.workbench);
}

template<ClipboardCommand which>
void useClipboard(Desk &desk) {
    Formedicion(desk.workbench, which);
}

void showToolWindows(Desk &desk) {
    desk.palette.bringBack();
    emit desk.workbench.servicios.showTool(Tool::Explorer);
}

// --- The group in which blocks read their inputs

constexpr Cell normalFrequency{group::frequency, row::normalGroup};
constexpr Cell slowFrequency{group::frequency, row::slowGroup};

/// The slow group cannot run without the normal one.
void dropOrphanedSlowGroup(Desk &desk) {
    Sistema61 &sistema = desk.workbench.open.sistema;
    if (!sistema[normalFrequency].isEmpty() || sistema[slowFrequency].isEmpty())
        return;
    sistema.set(slowFrequency, {});
    edited(desk.workbench, Edit::Configuration);
}

template<ScanGroup from, ScanGroup to>
Command suffixCommand(int index, const QString &text) {
    const auto run = [](Desk &desk) {
        Workbench &workbench = desk.workbench;
        if (!changeSheet(workbench, Edit::Blocks, [&] {
                Cambiasufijotareas(workbench.open.programa, workbench.open.sistema, from, to);
            }))
            workbench.servicios.Mensaje(u"NINGUN DISPOSITIVO LEE ENTRADAS DE ESE GRUPO"_s);
    };
    const auto groupRuns = [](const Desk &desk) {
        const Cell frequency = to == ScanGroup::Slow ? slowFrequency : normalFrequency;
        return to == ScanGroup::Fast || !desk.workbench.open.sistema[frequency].isEmpty();
    };
    return {u"Cambiartarea_%1"_s.arg(index), text, run, groupRuns};
}

} // namespace

QList<Command> drawingCommands() {
    using enum ScanGroup;
    using enum ClipboardCommand;
    return {
        {u"Configurarimpresora"_s, u"Configurar Impresora ..."_s,
         [](Desk &desk) { desk.printer.Configurarimpresora(); }},
        {u"Imprimir"_s, u"Imprimir"_s, [](Desk &desk) { desk.printer.Imprimir(); }, showsBlocks,
         QKeySequence::Print},

        {u"Cambiartareas"_s, u"Cambiar Sufijo Tarea"_s, dropOrphanedSlowGroup, inProgramMode},
        suffixCommand<Fast, Normal>(0, u"Rapida a Normal"_s),
        suffixCommand<Fast, Slow>(1, u"Rapida a Lenta"_s),
        suffixCommand<Normal, Fast>(2, u"Normal a Rapida"_s),
        suffixCommand<Normal, Slow>(3, u"Normal a Lenta"_s),
        suffixCommand<Slow, Fast>(4, u"Lenta a Rapida"_s),
        suffixCommand<Slow, Normal>(5, u"Lenta a Normal"_s),

        {u"Cortar"_s, u"Cortar"_s, useClipboard<Cortar>, hasLinesSelected, QKeySequence::Cut},
        {u"Copiar"_s, u"Copiar"_s, useClipboard<Copiar>, hasLinesSelected, QKeySequence::Copy},
        {u"Pegar"_s, u"Pegar"_s, useClipboard<Pegar>,
         [](const Desk &desk) { return canPaste(desk.workbench); }, QKeySequence::Paste},
        {u"Importar"_s, u"Importar"_s, useClipboard<Importar>, showsSheet},

        {u"Aparecedevbox"_s, u"Aparecer Caja Dispositivos"_s, showToolWindows, inProgramMode},
        {u"Mostrardispositivos"_s,
         {},
         [](Desk &desk) { emit desk.workbench.servicios.showTool(Tool::Palette); },
         showsSheet},
    };
}
