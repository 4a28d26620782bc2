#include "components/present_tasks.h"

#include "build/resources/scan_tasks.h"
#include "components/pin_scan.h"
#include "components/task_places.h"
#include "model/configuration/repeated_names.h"
#include "model/program/structure_check.h"
#include "platform/numbers.h"
#include "project/block_meaning.h"

#include <algorithm>

namespace {

using Work = QList<QStringList>; ///< a list for each row

/// What the normal group calls an input: "PIEZA_N" for "PIEZA_R". "MOTOR_L" may be an output.
QString inNormalGroup(const Sistema61 &sistema, const QString &operand) {
    for (const int group : {row::fastGroup, row::slowGroup})
        if (const QString suffix = groupSuffix(group);
            operand.endsWith(suffix) && !findName(sistema, operand))
            return operand.chopped(suffix.size()) + groupSuffix(row::normalGroup);
    return operand;
}

/// So that the blocks of all groups can be compared.
Work inNormalGroup(const Pasting &paste, Work work) {
    for (QStringList &row : work)
        for (QString &operand : row)
            operand = inNormalGroup(paste.target.sistema, operand);
    return work;
}

Work workBrought(const Pasting &paste, const TextTable &rows) {
    return inNormalGroup(paste, meaningOf(rows, 0, rows.rows()));
}

Work workHere(const Pasting &paste, int segment) {
    return inNormalGroup(paste, meaningOf(paste.blocksBefore, segment));
}

/// Not within a conditional block, where they only work at times.
bool standsIn(const Pasting &paste, int segment, const Work &wanted) {
    const Programa61 &programa = paste.blocksBefore;
    const Work present = workHere(paste, segment);
    const int first = programa.Mapa(Programa61::FirstRow, segment);
    for (int row = first; row < first + present.size(); ++row) {
        if (present.mid(row - first, wanted.size()) == wanted)
            return true;
        if (opensBlock(programa, row))
            row = endOfBlock(programa, row, segment);
    }
    return false;
}

/// The sheet that a task had in its own program. None: it goes where the cursor is.
std::optional<int> ownSheet(const Pasting &paste, const ComponentBlock &block) {
    const Registroconfiguracion *record = paste.record(block.number);
    return record && block.kind == ComponentBlock::task ? record->segment() : std::nullopt;
}

/// Where its blocks may be: the user may have moved them, and a paste finds another place when its
/// own is taken. A sheet that runs once is the same in every program.
QList<int> sheetsFor(const Pasting &paste, const ComponentBlock &task) {
    const Sistema61 &sistema = paste.target.sistema;
    const std::optional<int> own = ownSheet(paste, task);
    if (!own)
        return {};
    if (groupOfTask(*own) == noGroup)
        return {*own};
    QList<int> sheets;
    for (const int group : runningGroups(sistema))
        for (const Cell name : taskCells(sistema, group))
            sheets += segmentNamedIn(name).value();
    return sheets;
}

/// What blocks work on, but for numbers and what every program has.
QSet<QString> ownOperandsOf(const Work &work) {
    constexpr int firstOperand = 2;
    QSet<QString> operands;
    for (const QStringList &row : work)
        for (const QString &operand : row.mid(firstOperand))
            if (!operand.isEmpty() && !operand.startsWith(u'[') && !isNumber(operand))
                operands += operand;
    return operands;
}

bool isNameOf(const Pasting &paste, const ComponentBlock &task, const QString &name) {
    return task.kind == ComponentBlock::task && paste.valueOf(task.number) == name
           && !isGivenTaskName(name);
}

} // namespace

bool isTaskHere(Pasting &paste, const ComponentBlock &task, const TextTable &rows) {
    const Sistema61 &sistema = paste.target.sistema;
    const Work wanted = workBrought(paste, rows);
    QList<int> sheets = sheetsFor(paste, task);
    sheets.removeIf([&](int sheet) { return !standsIn(paste, sheet, wanted); });
    if (sheets.isEmpty())
        return false;
    for (const int sheet : std::as_const(sheets))
        paste.heldRows[sheet] += rows.rows();
    const int group = groupHere(sistema, *ownSheet(paste, task));
    if (std::ranges::find(sheets, group, groupOfTask) == sheets.end())
        paste.inOtherGroup += nameOfTask(sistema, sheets.first());
    return true;
}

QStringList otherVersionsOf(const Pasting &paste, const ComponentBlock &task,
                            const TextTable &rows) {
    const Work wanted = workBrought(paste, rows);
    Work missing = wanted;
    missing.removeIf([](const QStringList &row) {
        return structureOf(row.first()) != Structure::None; // by itself it does nothing
    });
    const qsizetype count = missing.size();
    QStringList namesakes, alike;
    for (const int sheet : sheetsFor(paste, task)) {
        const Work present = workHere(paste, sheet);
        const QString name = nameOfTask(paste.target.sistema, sheet);
        const bool hasSome =
            missing.removeIf([&](const QStringList &row) { return present.contains(row); }) > 0;
        if (hasSome)
            alike += name;
        if (isNameOf(paste, task, name)
            && (hasSome || ownOperandsOf(present).intersects(ownOperandsOf(wanted))))
            namesakes += name;
    }
    return 2 * missing.size() <= count ? namesakes + alike : namesakes;
}

QStringList tasksWithMoreBlocks(const Pasting &paste) {
    QStringList names;
    for (const auto &[sheet, rows] : paste.heldRows.asKeyValueRange()) {
        const QString name = nameOfTask(paste.target.sistema, sheet);
        if (paste.blocksBefore.Mapa(Programa61::RowCount, sheet) > rows
            && std::ranges::any_of(paste.component.Objeto, [&](const ComponentBlock &block) {
                   return isNameOf(paste, block, name);
               }))
            names += name;
    }
    return names;
}
