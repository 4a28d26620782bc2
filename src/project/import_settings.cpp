#include "project/import_settings.h"

#include "build/resources/display.h"
#include "build/resources/own_clock.h"
#include "build/resources/tables.h"
#include "model/configuration/name_marks.h"
#include "model/configuration/peripheral_options.h"
#include "model/configuration/symbol_areas.h"
#include "model/configuration/tareaveloz.h"
#include "model/program/pin_options.h"
#include "model/program/segment_lists.h"
#include "platform/text.h"
#include "project/complement_rows.h"
#include "project/import_groups.h"

#include <algorithm>
#include <functional>

namespace {

/// Names that follow each other: those of a list, or of the sequences.
struct NameRun {
    int size;
    std::function<NamePlace(int)> place;
    std::function<bool(int)> leadsToBlocks;
};

bool anyHasBlocks(const Programa61 &programa, const SegmentList &list) {
    for (int entry = 0; entry < list.size(); ++entry)
        if (hasBlocks(programa, list, entry))
            return true;
    return false;
}

/// Puts the names back that lead to blocks. The new ones take the places that are left, and where
/// they are too few, old ones stay, so that there is no gap.
void keepNames(const Sistema61 &before, Sistema61 &sistema, const NameRun &run) {
    bool changed = false;
    for (int entry = 0; entry < run.size; ++entry)
        changed |= textAt(before, run.place(entry)) != textAt(sistema, run.place(entry));
    if (!changed)
        return;
    const auto bare = [](const QString &name) { return upper(Propfunciones::presenta(name)); };
    QStringList kept, added, spare;
    int end = 0; // behind the last one that is kept
    for (int entry = 0; entry < run.size; ++entry)
        if (const QString name = textAt(before, run.place(entry));
            !name.isEmpty() && run.leadsToBlocks(entry)) {
            kept += bare(name);
            end = entry + 1;
        }
    const auto collect = [&](const Sistema61 &from, QStringList &names) {
        for (int entry = 0; entry < run.size; ++entry)
            if (const QString name = textAt(from, run.place(entry));
                !name.isEmpty() && !kept.contains(bare(name))) {
                kept += bare(name);
                names += name;
            }
    };
    collect(sistema, added);
    collect(before, spare);
    for (int entry = 0; entry < run.size; ++entry) {
        const NamePlace place = run.place(entry);
        if (run.leadsToBlocks(entry))
            setTextAt(sistema, place, textAt(before, place));
        else if (!added.isEmpty())
            setTextAt(sistema, place, added.takeFirst());
        else
            setTextAt(sistema, place,
                      entry < end && !spare.isEmpty() ? spare.takeFirst() : QString());
    }
}

void keepWhatLeadsToBlocks(const Sistema61 &before, ProgramDocument &program) {
    Sistema61 &sistema = program.sistema;
    const Programa61 &programa = program.programa;
    for (const SegmentList &list : segmentLists())
        keepNames(before, sistema,
                  {list.size(), [&](int entry) { return list.name(entry); },
                   [&](int entry) { return hasBlocks(programa, list, entry); }});
    keepNames(before, sistema,
              {segment::sequenceCount,
               [](int sequence) { return NamePlace{sequenceNameCell(sequence)}; },
               [&](int sequence) {
                   return !before.Interface(0, sequence).isEmpty()
                          || anyHasBlocks(programa, {SheetKind::State, sequence});
               }});
    for (const auto &[group, tasks] : {std::pair(row::normalGroup, SheetKind::NormalTask),
                                       std::pair(row::slowGroup, SheetKind::SlowTask)})
        if (const Cell frequency{group::frequency, group};
            sistema[frequency].isEmpty() && anyHasBlocks(programa, {tasks}))
            sistema.set(frequency, before[frequency]);
}

void importOptions(const Sistema61 &other, const ImportRow &item, bool onlyEmpty,
                   Sistema61 &sistema) {
    for (const Cell option : peripheralOptions)
        if (option.row >= item.first && option.row < item.first + item.count
            && (!onlyEmpty || sistema[option].isEmpty()))
            sistema.set(option, other[option]);
}

/// How often a timer calls a routine stands in a record beside the interrupts.
void importFastTasks(const Sistema61 &before, const Sistema61 &other, ImportMode mode,
                     Sistema61 &sistema) {
    for (int slot = 0; slot < Tareaveloz::slotCount; ++slot) {
        const int vector = Tareaveloz::vectors[std::size_t(slot)];
        const QString routine = sistema.Interfaz(vector, row::interruptVectors);
        const bool isTheirs = mode == ImportMode::Reemplaza
                              || routine != before.Interfaz(vector, row::interruptVectors);
        if (vector > 0 && isTheirs && routine == other.Interfaz(vector, row::interruptVectors))
            setFastTask(sistema, slot, fastTaskIn(other, slot));
    }
}

/// Constants and definitions that are times, or texts. Some may have found room on another page
/// than theirs.
void adaptValues(const Sistema61 &before, const Sistema61 &other, const ImportRow &item,
                 SymbolArea area, Sistema61 &sistema) {
    for (int entry = 0; entry < Capacidadsimbolos(area); ++entry) {
        const int row = symbolCell(area, entry).row;
        const bool isReplaced = item.mode == ImportMode::Reemplaza && row >= item.first
                                && row < item.first + item.count;
        Symbol symbol = symbolAt(sistema, area, entry);
        if (!isReplaced && findSymbol(before, area, symbol.name))
            continue;
        symbol.companion =
            withOwnClock(sistema, symbol.companion, CountedClock::in(symbol.companion, other));
        symbol.companion = withOwnFormat(sistema, other, {}, symbol.companion);
        setSymbol(sistema, area, entry, symbol);
    }
}

/// Tables of texts for the display. One that the program lacked may be on another page, too.
void adaptTables(const Sistema61 &before, const Sistema61 &other, const ImportRow &item,
                 Sistema61 &sistema) {
    for (int table = 0; table < user_table::count; ++table) {
        const int row = user_table::rowOf(table);
        const bool isTheirs = item.mode == ImportMode::Complementa
                                  ? before.Interfaz(user_table::name, row).isEmpty()
                                  : row >= item.first && row < item.first + item.count;
        for (int value = 0; value < user_table::valueCount && isTheirs; ++value) {
            const Cell place{user_table::firstValue + value, row};
            sistema.set(place, withOwnFormat(sistema, other, {}, QString(sistema[place])));
        }
    }
}

/// A sheet of the display begins with its format: "02PLANT01_".
void adaptDataSheets(const Sistema61 &other, Sistema61 &sistema) {
    constexpr int sheetRows = 8, itemCountLength = 2;
    for (int entry = 0; entry < sheetRows * listLength; ++entry) {
        const Cell place = inRows(cell::dataSheet, entry);
        const QString text = sistema[place];
        sistema.set(place, text.left(itemCountLength)
                               + withOwnFormat(sistema, other, {}, text.mid(itemCountLength)));
    }
}

/// Each clock divides the one before it, so behind other ones it would not take the time that it is
/// called after. Blocks that count by such a clock bring it.
void leaveOutUntrueClocks(const Sistema61 &before, const Sistema61 &other, Sistema61 &sistema) {
    for (int clock = 2; clock <= clockCount; ++clock) {
        const Cell name = inRows(cell::firstClock, clock - 1),
                   divisor = inRows(cell::secondClockPeriod, clock - 2);
        const bool isOwn = sistema[name] == before[name] && sistema[divisor] == before[divisor];
        if (isOwn || qFuzzyCompare(secondsOfClock(sistema, clock), secondsOfClock(other, clock)))
            continue;
        sistema.set(name, before[name]);
        sistema.set(divisor, before[divisor]);
    }
}

} // namespace

QList<ImportRow> pagesOf(const Import &import) {
    QList<ImportRow> pages = import.rows;
    pages.removeIf([](const ImportRow &row) {
        return row.kind != ImportRow::Kind::Configuration || row.mode == ImportMode::None;
    });
    std::ranges::stable_partition(
        pages, [](const ImportRow &page) { return page.first == row::displayFormats; });
    return pages;
}

void importSettings(const ProgramDocument &other, const ImportRow &item, ProgramDocument &program) {
    const Sistema61 before = program.sistema;
    const std::optional<bool> isServed = isPeripheralServed(before, item);
    if (item.mode == ImportMode::Complementa && isServed.value_or(true)) {
        // What a peripheral leaves empty is set up, too. The converter has channels of their own.
        if (!isServed || item.first == row::converter) {
            complementRows(program.sistema, other.sistema, item.first, item.count);
            importOptions(other.sistema, item, true, program.sistema);
        }
    } else {
        for (int row = item.first; row < item.first + item.count; ++row)
            for (int cell = 0; cell < settingCells; ++cell)
                program.sistema.Interfaz(cell, row, other.sistema.Interfaz(cell, row));
        importOptions(other.sistema, item, false, program.sistema);
        if (item.first == row::dataSheets)
            adaptDataSheets(other.sistema, program.sistema);
    }
    program.sistema.set(cell::stateForms, before[cell::stateForms]); // imported states bring theirs
    for (const SymbolArea area : {SymbolArea::Constants, SymbolArea::Definitions})
        adaptValues(before, other.sistema, item, area, program.sistema);
    adaptTables(before, other.sistema, item, program.sistema);
    serveImported(other.sistema, item, program.sistema);
    if (item.first == row::system && item.mode == ImportMode::Complementa)
        leaveOutUntrueClocks(before, other.sistema, program.sistema);
    if (item.first == row::interruptVectors)
        importFastTasks(before, other.sistema, item.mode, program.sistema);
    program.sistema.set(cell::securityCode,
                        before[cell::securityCode]); // its chips are known by it
    keepWhatLeadsToBlocks(before, program);
}
