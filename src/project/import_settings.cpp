#include "project/import_settings.h"

#include "build/resources/own_clock.h"
#include "model/configuration/adjustments.h"
#include "model/configuration/name_marks.h"
#include "model/configuration/symbol_areas.h"
#include "model/program/segment_lists.h"
#include "platform/text.h"
#include "project/import_groups.h"

#include <functional>

namespace {

/// Rows in which the cells below each other belong together: a name and its value, or a pin.
constexpr struct {
    int first, rows, together;
} joinedRows[] = {{row::inputLevels, 6, 6},      {row::constants, 4, 2},
                  {row::moreConstants, 4, 2},    {row::flashVectors, 4, 2},
                  {row::moreFlashVectors, 4, 2}, {row::ramVectors, 4, 2},
                  {row::definitions, 4, 2}};

int rowsTogether(int row) {
    for (const auto &[first, rows, together] : joinedRows)
        if (row >= first && row < first + rows)
            return together;
    return 1;
}

/// Whether the name in a cell of the other program is one that this program has, too.
bool isTaken(const Sistema61 &sistema, const Sistema61 &other, Cell place) {
    const QString stored = other[place];
    if (place.row >= row::definitions && place.row < row::definitions + 4)
        return findDefinition(sistema, stored).has_value();
    const QString name = place.row >= row::ramVariables && place.row < row::flags
                             ? Longvariables::presenta(stored)
                             : Propfunciones::presenta(stored);
    return findName(other, name) == NamePlace{place} && findName(sistema, name);
}

/// A name that was left out may have parted those around it.
void closeGapsOfNames(Sistema61 &sistema) {
    const Sistema61 before = sistema;
    for (const SymbolArea area : {SymbolArea::Variables, SymbolArea::Vectors, SymbolArea::Flash,
                                  SymbolArea::Constants, SymbolArea::Definitions})
        removeGaps(sistema, area);
    Controlajustes::followNames(sistema, before);
}

/// Fills what is empty here.
void complementRows(Sistema61 &sistema, const Sistema61 &other, int firstRow, int count) {
    const Sistema61 own = sistema;
    int together = 1;
    bool leftOut = false;
    for (int top = firstRow; top < firstRow + count; top += together) {
        together = rowsTogether(top);
        for (int cell = 0; cell < settingCells; ++cell) {
            bool isFree = true, taken = false;
            for (int row = top; row < top + together; ++row) {
                isFree = isFree && own.Interfaz(cell, row).isEmpty();
                taken = taken || isTaken(own, other, {cell, row});
            }
            for (int row = top; row < top + together && isFree && !taken; ++row)
                sistema.Interfaz(cell, row, other.Interfaz(cell, row));
            leftOut = leftOut || (isFree && taken);
        }
    }
    if (leftOut)
        closeGapsOfNames(sistema);
}

/// A channel of the converter has a scale even when it measures nothing.
void complementChannels(const Sistema61 &before, const Sistema61 &other, Sistema61 &sistema) {
    constexpr int channels = 8, cellsOfChannel = 4;
    for (int name = 0; name < channels * cellsOfChannel; name += cellsOfChannel)
        if (before.Interfaz(name, row::converter).isEmpty()
            && !other.Interfaz(name, row::converter).isEmpty())
            for (int cell = name; cell < name + cellsOfChannel; ++cell)
                for (const int row : {row::converter, row::converter + 1})
                    sistema.Interfaz(cell, row, other.Interfaz(cell, row));
}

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

/// Constants that are times.
void adaptClocks(const Sistema61 &before, const Sistema61 &other, const ImportRow &item,
                 Sistema61 &sistema) {
    for (int row = item.first; row < item.first + item.count; ++row)
        for (int cell = 0; cell < settingCells; ++cell)
            if (const QString text = sistema.Interfaz(cell, row);
                text != before.Interfaz(cell, row))
                sistema.Interfaz(cell, row,
                                 withOwnClock(sistema, text, CountedClock::in(text, other)));
}

} // namespace

void importSettings(const ProgramDocument &other, const ImportRow &item, ProgramDocument &program) {
    const Sistema61 before = program.sistema;
    if (item.mode == ImportMode::Complementa && !isIdlePeripheral(before, item)) {
        complementRows(program.sistema, other.sistema, item.first, item.count);
        if (item.first == row::converter)
            complementChannels(before, other.sistema, program.sistema);
    } else {
        for (int row = item.first; row < item.first + item.count; ++row)
            for (int cell = 0; cell < settingCells; ++cell)
                program.sistema.Interfaz(cell, row, other.sistema.Interfaz(cell, row));
    }
    adaptClocks(before, other.sistema, item, program.sistema);
    serveImported(other.sistema, item, program.sistema);
    program.sistema.set(cell::securityCode,
                        before[cell::securityCode]); // its chips are known by it
    keepWhatLeadsToBlocks(before, program);
}
