#include "components/present_tasks.h"

#include "build/codegen/operand_use.h"
#include "build/resources/scan_tasks.h"
#include "components/pin_scan.h"
#include "components/task_places.h"
#include "model/configuration/repeated_names.h"
#include "model/program/comments.h"
#include "model/program/rows.h"
#include "model/program/state_owner.h"
#include "model/program/wires.h"
#include "platform/numbers.h"
#include "platform/text.h"
#include "project/block_meaning.h"

#include <QSet>

#include <algorithm>

namespace {

/// What the normal group calls an input: "PIEZA_N" for "PIEZA_R". "MOTOR_L" may be an output.
QString inNormalGroup(const Sistema61 &sistema, const QString &operand) {
    for (const int group : {row::fastGroup, row::slowGroup})
        if (const QString suffix = groupSuffix(group);
            operand.endsWith(suffix) && !findName(sistema, operand))
            return operand.chopped(suffix.size()) + groupSuffix(row::normalGroup);
    return operand;
}

/// So that the tasks of all groups can be compared.
QList<QStringList> linesIn(const Pasting &paste, const Programa61 &programa, int segment) {
    QList<QStringList> lines;
    for (const QList<int> &rows : linesOf(programa, segment)) {
        QStringList line = meaningOfLine(programa, rows);
        for (QString &text : line)
            text = inNormalGroup(paste.target.sistema, text);
        lines += line;
    }
    return lines;
}

Programa61 programWith(const TextTable &rows) {
    Programa61 programa;
    Insertarsegmento(programa, rows, 1, segment::normalTasks);
    return programa;
}

/// Not what every program has.
bool isOwnName(const Sistema61 &sistema, const QString &text) {
    return text.startsWith(u'[') ? sequenceNamedBy(sistema, text).has_value()
                                 : !text.isEmpty() && !text.endsWith(u'_') && !isNumber(text);
}

/// What a line does. A corrected one may have other conditions, numbers and limits.
struct Work {
    QSet<QString> results; ///< what it changes
    QSet<QString> inputs;  ///< what else that depends on
};

Work workOf(const Sistema61 &sistema, const Programa61 &programa, const QList<int> &rows) {
    Work work;
    for (const int row : rows)
        for (int operand = 0; operand < Programa61::operandCount; ++operand) {
            const QString name =
                inNormalGroup(sistema, programa.Main(Programa61::OperandValue + operand, row));
            const QChar kind = OperandUse::of(programa, row, operand).kind;
            const bool isRegister = name.startsWith(u"[_"); // for the next block only
            if (isWire(name) || isRegister || kind == u'A')
                continue;
            if (kind == u'M') // to run a sequence is another thing than to change its state
                work.results += left(programa.Main(Programa61::Instruction, row), 2) + name;
            else if (changesOperand(programa, row, operand))
                work.results += name;
            else if (QStringView(u"BFW").contains(kind) && name != u"[VERDADERO]")
                work.inputs += name;
        }
    work.inputs -= work.results;
    return work;
}

/// Without those that are switched off.
QList<QList<int>> workingLines(const Programa61 &programa, int segment) {
    QList<QList<int>> lines = linesOf(programa, segment);
    lines.removeIf(
        [&](const QList<int> &rows) { return RowComment::of(programa, rows.last()).off; });
    return lines;
}

QList<Work> worksIn(const Sistema61 &sistema, const Programa61 &programa, int segment) {
    QList<Work> works;
    for (const QList<int> &rows : workingLines(programa, segment))
        works += workOf(sistema, programa, rows);
    return works;
}

/// One of them does its work again when the other does.
bool isSameWork(const Sistema61 &sistema, const Work &one, const Work &other) {
    const auto hasOwn = [&](const QSet<QString> &names) {
        return std::ranges::any_of(names,
                                   [&](const QString &name) { return isOwnName(sistema, name); });
    };
    const QSet<QString> results = one.results & other.results, inputs = one.inputs & other.inputs;
    const bool isAlways = one.inputs.isEmpty() || other.inputs.isEmpty();
    return !results.isEmpty()
           && (hasOwn(inputs) || (hasOwn(results) && (isAlways || !inputs.isEmpty())));
}

/// Where the blocks of a task may be: the user may have moved them, and a paste finds another place
/// when its own is taken. A sheet that runs once is the same in every program.
QList<int> sheetsFor(const Sistema61 &sistema, int own) {
    if (groupOfTask(own) == noGroup)
        return {own};
    QList<int> sheets;
    for (const int group : runningGroups(sistema))
        for (const Cell name : taskCells(sistema, group))
            sheets += segmentNamedIn(name).value();
    return sheets;
}

} // namespace

std::optional<int> ownSheet(const Pasting &paste, const ComponentBlock &block) {
    const Registroconfiguracion *record = paste.record(block.number);
    return record && block.kind == ComponentBlock::task ? record->segment() : std::nullopt;
}

QList<TaskPlace> placesOfTask(const Pasting &paste, const Programa61 &programa,
                              const ComponentBlock &task, const TextTable &rows) {
    const std::optional<int> own = ownSheet(paste, task);
    if (!own)
        return {};
    const QList<QStringList> wanted = linesIn(paste, programWith(rows), segment::normalTasks);
    QList<TaskPlace> places;
    for (const int sheet : sheetsFor(paste.target.sistema, *own)) {
        const QList<QStringList> present = linesIn(paste, programa, sheet);
        if (const auto found = std::ranges::search(present, wanted); !found.empty())
            places += {sheet, found.begin() - present.begin(), wanted.size()};
    }
    return places;
}

bool isTaskHere(Pasting &paste, const ComponentBlock &task, const TextTable &rows) {
    const Sistema61 &sistema = paste.target.sistema;
    const QList<TaskPlace> places = placesOfTask(paste, paste.blocksBefore, task, rows);
    if (places.isEmpty())
        return false;
    const qsizetype lines = workingLines(programWith(rows), segment::normalTasks).size();
    for (const TaskPlace &place : places)
        paste.heldLines[place.segment] += lines;
    const int group = groupHere(sistema, *ownSheet(paste, task));
    if (std::ranges::none_of(
            places, [&](const TaskPlace &place) { return groupOfTask(place.segment) == group; }))
        paste.inOtherGroup += nameOfTask(sistema, places.first().segment);
    return true;
}

QStringList tasksWithSameWork(const Pasting &paste, int sheet, const TextTable &rows) {
    const Sistema61 &sistema = paste.target.sistema;
    const QList<Work> brought = worksIn(sistema, programWith(rows), segment::normalTasks);
    const auto isSame = [&](const Work &own, const Work &theirs) {
        return isSameWork(sistema, own, theirs);
    };
    QStringList names;
    for (const int own : sheetsFor(sistema, sheet))
        if (const QList<Work> present = worksIn(sistema, paste.blocksBefore, own);
            std::ranges::find_first_of(present, brought, isSame) != present.end())
            names += nameOfTask(sistema, own);
    names.removeAll(QString()); // whoever pastes into a state sees its blocks
    return names;
}

QStringList tasksWithMoreLines(const Pasting &paste) {
    QStringList names;
    for (const auto &[sheet, lines] : paste.heldLines.asKeyValueRange()) {
        const QString name = nameOfTask(paste.target.sistema, sheet);
        const bool isShared = !listOfTask(sheet); // as those that run at the start
        if (!isShared && workingLines(paste.blocksBefore, sheet).size() > lines
            && std::ranges::any_of(paste.component.Objeto, [&](const ComponentBlock &block) {
                   return block.kind == ComponentBlock::task && paste.valueOf(block.number) == name
                          && !isGivenTaskName(name);
               }))
            names += name;
    }
    return names;
}
