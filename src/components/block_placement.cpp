#include "components/block_placement.h"

#include "build/codegen/operand_use.h"
#include "components/called_parts.h"
#include "components/name_check.h"
#include "components/present_tasks.h"
#include "components/task_placement.h"
#include "components/task_places.h"
#include "model/configuration/name_marks.h"
#include "model/program/rows.h"
#include "names/sequences.h"
#include "project/block_meaning.h"
#include "tasks/sequences.h"

#include <algorithm>

namespace {

/// The name of a module as the component has it: with its registers.
QString moduleAsBrought(const Pasting &paste, const ComponentBlock &block) {
    return Propfunciones::modifica(paste.record(block.number)->value,
                                   Propfunciones::presenta(paste.valueOf(block.number)));
}

/// One that is there without its blocks, as after "Deshacer", gets them.
std::optional<BlockPlace> placeOfCallee(Sistema61 &sistema, const QString &name, SymbolArea area) {
    if (const std::optional<int> present = routineNamed(sistema, Propfunciones::presenta(name))) {
        if (area == SymbolArea::Modules && segment::moduleOf(*present) >= 0)
            sistema.set(nameCellOf(*present), name);
        return BlockPlace{*present, name};
    }
    const std::optional<int> entry = findSymbol(sistema, area, {});
    if (!entry)
        return {};
    setSymbol(sistema, area, *entry, {name});
    return BlockPlace{segmentNamedIn(symbolCell(area, *entry)).value(), name};
}

std::optional<BlockPlace> placeOfState(Pasting &paste, const Registroconfiguracion &record,
                                       const QString &name) {
    Sistema61 &sistema = paste.target.sistema;
    const std::optional<int> sequence = sequenceOfRecord(paste, record);
    if (!sequence
        || (!findStateNamed(sistema, *sequence, name) && !appendState(sistema, *sequence, name)))
        return {};
    const std::optional<int> state = findStateNamed(sistema, *sequence, name);
    return BlockPlace{segment::firstState(*sequence) + state.value_or(0), name};
}

/// Before the line of the cursor, and never before the block that every program begins with.
BlockPlace placeOfCursor(const Programa61 &programa, int cursorRow, const QString &name) {
    const int segment = programa.Tarea;
    const int behind = programa.Mapa(Programa61::LastRow, segment) + 1;
    int row = std::max(cursorRow, programa.Mapa(Programa61::FirstRow, segment));
    if (isPlaceholder(programa, row))
        ++row;
    return {segment, name, lineStart(programa, std::min(row, behind))};
}

std::optional<BlockPlace> Asignasegmento(Pasting &paste, const ComponentBlock &block,
                                         int cursorRow) {
    const Registroconfiguracion *record = paste.record(block.number);
    const QString name = paste.valueOf(block.number);
    if (!record || trim(Propfunciones::presenta(name)).isEmpty())
        return {};
    if (block.kind == ComponentBlock::routine)
        return placeOfCallee(paste.target.sistema, name, SymbolArea::Routines);
    if (block.kind == ComponentBlock::module)
        return placeOfCallee(paste.target.sistema, moduleAsBrought(paste, block),
                             SymbolArea::Modules);
    if (block.kind == ComponentBlock::state)
        return placeOfState(paste, *record, name);
    if (block.kind != ComponentBlock::task)
        return {};
    return record->segment() ? placeOfTask(paste, *record)
                             : placeOfCursor(paste.target.programa, cursorRow, name);
}

/// A sequence whose states are called has to keep the one to return to.
void noteStateCalls(ProgramDocument &target, int firstRow, int count) {
    for (int row = firstRow; row < firstRow + count; ++row)
        if (operationOf(target.programa, row) == u"CC")
            setCallsStates(target.sistema, sequenceNamedIn(target.sistema, target.programa, row),
                           true);
}

/// The sheet of a routine, a module or a state that the program has with its blocks.
std::optional<int> sheetHere(const Pasting &paste, const ComponentBlock &block) {
    const Sistema61 &sistema = paste.target.sistema;
    const Registroconfiguracion *record = paste.record(block.number);
    const QString name = Propfunciones::presenta(paste.valueOf(block.number));
    std::optional<int> segment;
    if (record && block.isCallee())
        segment = routineNamed(sistema, name);
    if (record && block.kind == ComponentBlock::state)
        if (const std::optional<int> sequence = sequenceOfRecord(paste, *record))
            if (const auto state = findStateNamed(sistema, *sequence, name))
                segment = segment::firstState(*sequence) + *state;
    const bool hasBlocks =
        segment && paste.target.programa.Mapa(Programa61::RowCount, *segment) > 0;
    return hasBlocks ? segment : std::nullopt;
}

/// Whoever calls the module here gives it other arguments.
bool hasOtherRegisters(const Pasting &paste, const ComponentBlock &block, int segment) {
    if (block.kind != ComponentBlock::module || segment::moduleOf(segment) < 0)
        return false;
    return Propfunciones::presfunc(paste.target.sistema[nameCellOf(segment)])
           != Propfunciones::presfunc(moduleAsBrought(paste, block));
}

bool worksAsBrought(const Pasting &paste, const ComponentBlock &block, int segment) {
    const TextTable rows = boundRows(paste, block);
    return meaningOf(paste.target.programa, segment) == meaningOf(rows, 0, rows.rows());
}

void insertRows(Pasting &paste, const TextTable &rows, int row, int segment) {
    if (!Insertarsegmento(paste.target.programa, rows, row, segment))
        return;
    paste.filledSheets += segment;
    noteStateCalls(paste.target, row, rows.rows());
}

} // namespace

TextTable boundRows(const Pasting &paste, const ComponentBlock &block) {
    TextTable rows = block.table();
    for (int row = 0; row < rows.rows(); ++row)
        for (int operand = 0; operand < Programa61::operandCount; ++operand) {
            const int column = Programa61::OperandValue + operand;
            rows.set(column, row, Resuelvereferencia(paste, rows(column, row)));
        }
    return rows;
}

Programa61 boundProgram(const Pasting &paste) {
    Programa61 programa;
    for (int segment = 0; const ComponentBlock &block : paste.component.Objeto)
        Insertarsegmento(programa, boundRows(paste, block), programa.Cantidadmain() + 1, segment++);
    return programa;
}

bool isPartHere(const Pasting &paste, const ComponentBlock &block) {
    const std::optional<int> present = sheetHere(paste, block);
    return present && worksAsBrought(paste, block, *present);
}

QString placeBlock(Pasting &paste, const ComponentBlock &block, int cursorRow) {
    Programa61 &programa = paste.target.programa;
    const QString name = Propfunciones::presenta(paste.valueOf(block.number));
    if (block.isCallee() && name.startsWith(u'['))
        return {};
    if (const std::optional<int> present = sheetHere(paste, block)) {
        if (hasOtherRegisters(paste, block, *present))
            paste.leftOut += name + u": ya Existe, con Otros Argumentos"_s;
        else if (!worksAsBrought(paste, block, *present))
            paste.otherHere[*present] = block.number;
        return {};
    }

    const TextTable rows = boundRows(paste, block);
    if (isTaskHere(paste, block, rows))
        return {};
    const bool fits = programa.Cantidadmain() + block.rowCount() < Programa61::Entradas;
    const std::optional<BlockPlace> place =
        fits ? Asignasegmento(paste, block, cursorRow) : std::nullopt;
    if (!place) {
        paste.leftOut += name.isEmpty() ? referenceTo(block.number) : name;
        return {};
    }
    paste.doubled += tasksWithSameWork(paste, place->segment, rows);
    insertRows(paste, rows,
               place->row.value_or(programa.Mapa(Programa61::LastRow, place->segment) + 1),
               place->segment);
    return place->name;
}

QString replaceSheet(Pasting &paste, const ComponentBlock &block, int segment) {
    Programa61 &programa = paste.target.programa;
    const QString name = Propfunciones::presenta(paste.valueOf(block.number));
    const int first = programa.Mapa(Programa61::FirstRow, segment);
    const int present = programa.Mapa(Programa61::RowCount, segment);
    if (programa.Cantidadmain() - present + block.rowCount() >= Programa61::Entradas) {
        paste.leftOut += name;
        return {};
    }
    Borrarsegmento(programa, first, first + present - 1, segment);
    insertRows(paste, boundRows(paste, block), first, segment);
    return block.kind == ComponentBlock::module ? moduleAsBrought(paste, block) : name;
}
