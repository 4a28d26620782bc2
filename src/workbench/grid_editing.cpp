#include "workbench/grid_editing.h"

#include "build/resources/converter.h"
#include "build/resources/serial.h"
#include "grid/cell_commit.h"
#include "grid/cell_rules.h"
#include "grid/list_entries.h"
#include "grid/page_binding.h"
#include "grid/page_keys.h"
#include "grid/page_layout.h"
#include "grid/reference_paste.h"
#include "model/configuration/adjustments.h"
#include "model/configuration/sequence_links.h"
#include "model/program/segment_lists.h"
#include "names/flags.h"
#include "peripherals/device_names.h"
#include "platform/numbers.h"
#include "platform/paths.h"
#include "project/project_information.h"
#include "target/programmer/grabacion61.h"
#include "workbench/build_remarks.h"
#include "workbench/burn_commands.h"
#include "workbench/component_commands.h"
#include "workbench/edited.h"
#include "workbench/link_session.h"
#include "workbench/name_meanings.h"
#include "workbench/parted_variables.h"
#include "workbench/workbench.h"

namespace {

void storeAndTell(Workbench &workbench) {
    const Sistema61 wanted = workbench.open.sistema;
    storePage(workbench.build, *workbench.page);
    edited(workbench, Edit::Configuration);
    Arraytogrid(workbench.open.sistema, *workbench.page); // the new tree may have named a task
    tellSlowedGroups(workbench, wanted);
    tellNewCounts(workbench);
}

/// False: the user takes the change back.
bool tidyPage(Workbench &workbench, const Sistema61 &before) {
    Gridtoarray(workbench.open.sistema, *workbench.page);
    const bool stays = mayPartVariables(workbench, before);
    Controlajustes::revisa(workbench.open.sistema);
    Arraytogrid(workbench.open.sistema, *workbench.page);
    return stays;
}

void announceOverflowBit(Workbench &workbench) {
    const QString bit = workbench.open.sistema[cell::overflowBit];
    workbench.servicios.Mensaje(bit.isEmpty()
                                    ? u"SE HA DESHABILITADO EL BIT DE REBOSAMIENTO"_s
                                    : u"SE HA SELECCIONADO EL BIT DE REBOSAMIENTO "_s + bit);
}

/// Earlier states of the program have the blocks under other names.
void forgetUndo(Workbench &workbench) {
    workbench.undo.Borraapilados();
    workbench.undo.dropStaged();
}

void moveEntries(Workbench &workbench, bool (*move)(BuildContext &, GridPage &)) {
    GridPage &page = *workbench.page;
    Arraytogrid(workbench.open.sistema, page);
    const Sistema61 before = workbench.open.sistema;
    if (editsComponent(workbench) || !move(workbench.build, page))
        return;
    if (segmentOfName(page))
        forgetUndo(workbench);
    page.editing = page.typed.has_value();
    Gridtoarray(workbench.open.sistema, page);
    if (!mayPartVariables(workbench, before))
        return Arraytogrid(workbench.open.sistema, page);
    Controlajustes::followNames(workbench.open.sistema, before);
    storeAndTell(workbench);
}

/// The cursor goes with its entry, or behind the others when that was erased.
void followEntry(GridPage &page, const GridPage &before) {
    const auto [row, column] = placeNow(before, page, {before.Fila, before.Columna});
    if (GridPlace{row, column} != GridPlace{page.Fila, page.Columna})
        page.moveTo(row, column);
}

void closeUpNames(Workbench &workbench) {
    Sistema61 &sistema = workbench.open.sistema;
    const std::optional<SymbolArea> area = areaEndingAtGap(workbench.page->key);
    const Sistema61 before = sistema;
    const GridPage shown = *workbench.page;
    const bool hadGaps =
        shown.key == pageKey::flags ? closeFlagGaps(sistema) : area && removeGaps(sistema, *area);
    if (!hadGaps)
        return;
    Controlajustes::followNames(sistema, before);
    Arraytogrid(sistema, *workbench.page);
    followEntry(*workbench.page, shown);
    storeAndTell(workbench);
}

/// A format that was picked may be too small for the scale that somebody has typed.
void fitConverterPage(Workbench &workbench) {
    const auto [cut, resetsChannel] =
        completeConverterPage(workbench.open.sistema, *workbench.page);
    if (resetsChannel)
        workbench.prompts.message({.text = u"Un Canal sin Variable Conserva sus Valores Iniciales: "
                                           "Elija Primero la Variable"_s});
    tellCuts(workbench.prompts, cut);
}

} // namespace

void closeUpSheets(Workbench &workbench) {
    const GridPage shown = *workbench.page;
    if (!closeSegmentLists(workbench.open.sistema, workbench.open.programa))
        return;
    forgetUndo(workbench);
    Arraytogrid(workbench.open.sistema, *workbench.page);
    followEntry(*workbench.page, shown);
    edited(workbench, Edit::Configuration);
}

void openPage(Workbench &workbench, const QString &key) {
    finishEditing(workbench);
    if (key == pageKey::information)
        refreshProjectInformation(workbench.open.sistema, workbench.board,
                                  baseNameOf(workbench.servicios.path));
    Setconfigura(workbench.build, *workbench.page, key);
}

void changePage(Workbench &workbench, const std::function<void()> &step) {
    workbench.page->editing = false;
    Arraytogrid(workbench.open.sistema, *workbench.page); // builds and dialogs write the tables too
    const Sistema61 before = workbench.open.sistema;
    const GridPage shown = *workbench.page;
    step();
    if (tidyPage(workbench, before)) {
        tellRenamedClocks(workbench, before);
        tellPinsWithoutOptions(workbench, before);
        storeAndTell(workbench);
    }
    followEntry(*workbench.page, shown);
}

bool commitText(Workbench &workbench, const QString &text) {
    GridPage &page = *workbench.page;
    Sistema61 &sistema = workbench.open.sistema;
    const Cell place = currentTableCell(page);
    const Sistema61 stored = sistema;
    const QString before = trim(sistema[place]);
    page.editing = page.isRefused = false;
    Arraytogrid(sistema, page);
    const GridPage shown = page;
    if (!commitCell(workbench.build, page, text))
        return trim(text).isEmpty();
    if (!tidyPage(workbench, stored))
        return true;
    renameContinuations(sistema, stored);
    Arraytogrid(sistema, page);
    if (!keepsNamesApart(workbench, stored, sistema)) {
        sistema = stored;
        Arraytogrid(sistema, page);
        return false;
    }
    tellRenamedClocks(workbench, stored);
    tellPinsWithoutOptions(workbench, stored);
    followSystemNames(stored, workbench.build, workbench.undo);
    storeAndTell(workbench);
    followEntry(page, shown);

    if (belongsToBootloader(place) && trim(sistema[place]) != before)
        Avisamonitor(workbench);
    else if (place == cell::overflowBit || place == cell::stackLength)
        announceOverflowBit(workbench);
    else if (place == cell::portNumber)
        choosePort(workbench, sistema[place]);
    else if (place == cell::dedicatedPort)
        withLink(workbench,
                 [&](Grabacion61 &link) { link.Controlpuerto(number(sistema[place]) != 0); });
    return !page.isRefused;
}

bool Textcfgacepta(Workbench &workbench) {
    workbench.page->editing = false;
    const std::optional<QString> typed = std::exchange(workbench.page->typed, {});
    return !typed || commitText(workbench, *typed);
}

void finishEditing(Workbench &workbench) {
    Textcfgacepta(workbench);
    closeUpNames(workbench);
    closeUpSheets(workbench);
    Arraytogrid(workbench.open.sistema, *workbench.page);
}

void putValue(Workbench &workbench, const QString &value) {
    GridPage &page = *workbench.page;
    Sistema61 &sistema = workbench.open.sistema;
    const auto bootloader = [&] {
        return std::pair(wholeNumber(sistema[cell::onlineProgramming]),
                         wholeNumber(sistema[cell::bootloaderLinkRate]));
    };
    const auto before = bootloader();
    changePage(workbench, [&] {
        page.setCurrent(upper(oneLine(value)));
        if (currentTableCell(page) == cell::onlineProgramming
            && wholeNumber(value) == serial::programsTheChip)
            chooseBootloaderBaud(workbench, u"38400"_s); // directly on the chip's serial port
        if (page.key == pageKey::converter)
            fitConverterPage(workbench);
    });
    if (bootloader() != before)
        Avisamonitor(workbench);
}

void finishPaste(Workbench &workbench) {
    GridPage &page = *workbench.page;
    if (!endsPaste(page))
        return;
    const std::optional<QString> text = pastedText(workbench.build, page);
    returnFromSource(workbench.build, page);
    if (text)
        changePage(workbench, [&] { writeReference(workbench.open.sistema, page, *text); });
    else
        page.editing = page.key != pageKey::dataSheets;
}

void insertAtCursor(Workbench &workbench) {
    moveEntries(workbench, insertEntry);
}

void deleteAtCursor(Workbench &workbench) {
    workbench.page->typed.reset();
    moveEntries(workbench, deleteEntry);
}

bool deleteState(Workbench &workbench, int sequence, int state) {
    GridPage page; // of its own: the user stays where he is
    Setconfigura(workbench.build, page, pageKey::states);
    page.moveTo(state + 1, sequence + 1);
    if (!deleteEntry(workbench.build, page))
        return false;
    forgetUndo(workbench);
    storePage(workbench.build, page);
    edited(workbench, Edit::Configuration);
    return true;
}
