#include "components/block_placement.h"

#include "build/resources/display.h"
#include "build/resources/scan_tasks.h"
#include "components/called_parts.h"
#include "components/name_check.h"
#include "components/task_places.h"
#include "model/configuration/name_marks.h"
#include "model/program/rows.h"
#include "names/sequences.h"
#include "platform/numbers.h"
#include "platform/prompts.h"
#include "tasks/sequences.h"

#include <algorithm>

namespace {

struct BlockPlace {
    int segment;
    QString name;
    std::optional<int> row = {}; ///< none: behind those that the segment has
};

/// Comments do not count, nor the labels of a structure, which follow from its place, nor the text
/// that may stand behind the number of a format.
QStringList meaningOf(const TextTable &rows, int row) {
    const QString instruction = rows(Programa61::Instruction, row);
    QStringList meaning{instruction};
    for (int operand = 0; operand < Programa61::operandCount; ++operand) {
        const QString value = rows(Programa61::OperandValue + operand, row);
        if (mid(rows(Programa61::OperandType + operand, row), 2, 1) != u"A")
            meaning += callsFormat(instruction, value) ? decimal(formatOfOperand(value)) : value;
    }
    return meaning;
}

/// Pasted a second time with the same names, the rows would do their work twice in each turn.
bool holdsRows(const Programa61 &programa, int segment, const TextTable &rows) {
    QList<QStringList> present, wanted;
    for (int row = programa.Mapa(Programa61::FirstRow, segment);
         row <= programa.Mapa(Programa61::LastRow, segment); ++row)
        present += meaningOf(programa.Arrmain(), row);
    for (int row = 0; row < rows.rows(); ++row)
        wanted += meaningOf(rows, row);
    return std::search(present.cbegin(), present.cend(), wanted.cbegin(), wanted.cend())
           != present.cend();
}

/// One that is there without its blocks, as after "Deshacer", gets them.
std::optional<BlockPlace> placeOfCallee(Sistema61 &sistema, const QString &name, SymbolArea area) {
    if (const std::optional<int> present = routineNamed(sistema, Propfunciones::presenta(name)))
        return BlockPlace{*present, name};
    const QString stored = area == SymbolArea::Modules
                               ? Propfunciones::modifica(name, Propfunciones::presenta(name))
                               : name;
    const std::optional<int> entry = findSymbol(sistema, area, {});
    if (!entry)
        return {};
    setSymbol(sistema, area, *entry, {stored});
    return BlockPlace{segmentNamedIn(symbolCell(area, *entry)).value(), stored};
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

/// The task at the place where it stood in its own program; without one there, a new one.
std::optional<BlockPlace> placeOfTask(Pasting &paste, const Registroconfiguracion &record,
                                      int own) {
    Sistema61 &sistema = paste.target.sistema;
    std::optional<TaskList> list = listOfTask(own);
    const int slowest = runningGroups(sistema).last();
    const int wanted = list == TaskList::Slow     ? slowGroup
                       : list == TaskList::Normal ? normalGroup
                                                  : fastGroup;
    countTasks(sistema);
    if (wanted <= slowest && !nameOfTask(sistema, own).isEmpty())
        return BlockPlace{own, record.value};
    if (!list)
        return {};

    const int group = std::min(wanted, slowest);
    if (group != wanted)
        list = group == normalGroup ? TaskList::Normal : TaskList::Previous;
    if (!hasRoomForName(sistema, *list) || (group != fastGroup && !hasFreeTick(sistema, group)))
        return {};
    const QString name = Verificaoperando(paste, record, record.value);
    const QList<Cell> before = taskCells(sistema, group);
    addTask(sistema, *list, name);
    for (const Cell task : taskCells(sistema, group))
        if (!before.contains(task)) {
            if (group != wanted)
                paste.prompts.message(
                    {.text = u"La Tarea %1 Era de un Grupo Más Lento, que Este Programa No Tiene: "
                             "lo que Hace en Cada Vuelta va Aquí Más Rápido"_s.arg(name)});
            return BlockPlace{segmentNamedIn(task).value(), name};
        }
    return {};
}

/// Before the line of the cursor, and never before the first block of the program.
BlockPlace placeOfCursor(const Programa61 &programa, int cursorRow, const QString &name) {
    const int segment = programa.Tarea;
    const int behind = programa.Mapa(Programa61::LastRow, segment) + 1;
    const int row =
        std::min(std::max({cursorRow, programa.Mapa(Programa61::FirstRow, segment), 2}), behind);
    return {segment, name, lineStart(programa, row)};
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
        return placeOfCallee(paste.target.sistema, name, SymbolArea::Modules);
    if (block.kind == ComponentBlock::state)
        return placeOfState(paste, *record, name);
    if (block.kind != ComponentBlock::task)
        return {};
    return record->segment() ? placeOfTask(paste, *record, *record->segment())
                             : placeOfCursor(paste.target.programa, cursorRow, name);
}

/// A sequence whose states are called has to keep the one to return to.
void noteStateCalls(ProgramDocument &target, int firstRow, int count) {
    for (int row = firstRow; row < firstRow + count; ++row)
        if (const QString code = target.programa.Main(Programa61::Instruction, row);
            code.startsWith(u"CC") && code.contains(u"MM"))
            setCallsStates(target.sistema, sequenceNamedIn(target.sistema, target.programa, row),
                           true);
}

} // namespace

TextTable boundRows(const Pasting &paste, const ComponentBlock &block) {
    TextTable rows(Programa61::Campos, block.rowCount());
    for (int row = 0; row < block.rows.size(); ++row) {
        const QStringList cells = block.rows[row].split(u'\t');
        for (int column = 0; column + 1 < cells.size(); ++column) {
            const int operand = column - Programa61::OperandValue;
            rows.set(column, row,
                     operand >= 0 && operand < Programa61::operandCount
                         ? Resuelvereferencia(paste, cells[column])
                         : cells[column]);
        }
    }
    return rows;
}

QString placeBlock(Pasting &paste, const ComponentBlock &block, int cursorRow) {
    Programa61 &programa = paste.target.programa;
    const QString name = Propfunciones::presenta(paste.valueOf(block.number));
    if (block.kind == ComponentBlock::routine || block.kind == ComponentBlock::module) {
        const std::optional<int> present = routineNamed(paste.target.sistema, name);
        if (name.startsWith(u'[') || (present && programa.Mapa(Programa61::RowCount, *present) > 0))
            return {};
    }

    const bool fits = programa.Cantidadmain() + block.rowCount() < Programa61::Entradas;
    const std::optional<BlockPlace> place =
        fits ? Asignasegmento(paste, block, cursorRow) : std::nullopt;
    if (!place) {
        paste.leftOut += name.isEmpty() ? referenceTo(block.number) : name;
        return {};
    }
    const TextTable rows = boundRows(paste, block);
    // Who shares a sequence shares its states as they are.
    const bool isThere = block.kind == ComponentBlock::state
                             ? programa.Mapa(Programa61::RowCount, place->segment) > 0
                             : !place->row && holdsRows(programa, place->segment, rows);
    if (isThere)
        return {};
    const int row = place->row.value_or(programa.Mapa(Programa61::LastRow, place->segment) + 1);
    if (Insertarsegmento(programa, rows, row, place->segment)) {
        paste.filledSheets += place->segment;
        noteStateCalls(paste.target, row, rows.rows());
    }
    return place->name;
}
