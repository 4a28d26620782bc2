#include "components/present_tasks.h"

#include "build/resources/scan_tasks.h"
#include "components/pin_scan.h"
#include "components/task_places.h"
#include "model/configuration/repeated_names.h"
#include "model/program/rows.h"
#include "model/program/state_owner.h"
#include "platform/numbers.h"
#include "project/block_meaning.h"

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
    QList<QStringList> lines = linesOf(programa, segment);
    for (QStringList &line : lines)
        for (QString &operand : line)
            operand = inNormalGroup(paste.target.sistema, operand);
    return lines;
}

QList<QStringList> linesBrought(const Pasting &paste, const TextTable &rows) {
    Programa61 programa;
    Insertarsegmento(programa, rows, 1, segment::normalTasks);
    return linesIn(paste, programa, segment::normalTasks);
}

/// Not what every program has, nor the code of a block.
bool isOwnName(const Sistema61 &sistema, const QString &text) {
    return text.startsWith(u'[') ? sequenceNamedBy(sistema, text).has_value()
                                 : !text.isEmpty() && !text.endsWith(u'_') && !isNumber(text);
}

/// One of them does its work again whenever the other does, which may stand under more conditions.
/// A corrected one may have other numbers.
bool isSameWork(const Sistema61 &sistema, const QStringList &one, const QStringList &other) {
    const qsizetype count = std::min(one.size(), other.size());
    const QStringList work = one.last(count);
    return std::ranges::any_of(work, [&](const QString &text) { return isOwnName(sistema, text); })
           && std::ranges::equal(work, other.last(count),
                                 [](const QString &own, const QString &theirs) {
                                     return own == theirs || (isNumber(own) && isNumber(theirs));
                                 });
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

} // namespace

bool isTaskHere(Pasting &paste, const ComponentBlock &task, const TextTable &rows) {
    const Sistema61 &sistema = paste.target.sistema;
    const QList<QStringList> wanted = linesBrought(paste, rows);
    QList<int> sheets = sheetsFor(paste, task);
    sheets.removeIf([&](int sheet) {
        const QList<QStringList> present = linesIn(paste, paste.blocksBefore, sheet);
        return std::ranges::search(present, wanted).empty();
    });
    if (sheets.isEmpty())
        return false;
    for (const int sheet : std::as_const(sheets))
        paste.heldLines[sheet] += wanted.size();
    const int group = groupHere(sistema, *ownSheet(paste, task));
    if (std::ranges::find(sheets, group, groupOfTask) == sheets.end())
        paste.inOtherGroup += nameOfTask(sistema, sheets.first());
    return true;
}

QStringList tasksWithSameLines(const Pasting &paste, const ComponentBlock &task,
                               const TextTable &rows) {
    const QList<QStringList> brought = linesBrought(paste, rows);
    const auto isSame = [&](const QStringList &own, const QStringList &theirs) {
        return isSameWork(paste.target.sistema, own, theirs);
    };
    QStringList names;
    for (const int sheet : sheetsFor(paste, task))
        if (const QList<QStringList> present = linesIn(paste, paste.blocksBefore, sheet);
            std::ranges::find_first_of(present, brought, isSame) != present.end())
            names += nameOfTask(paste.target.sistema, sheet);
    return names;
}

QStringList tasksWithMoreLines(const Pasting &paste) {
    QStringList names;
    for (const auto &[sheet, lines] : paste.heldLines.asKeyValueRange()) {
        const QString name = nameOfTask(paste.target.sistema, sheet);
        if (linesIn(paste, paste.blocksBefore, sheet).size() > lines
            && std::ranges::any_of(paste.component.Objeto, [&](const ComponentBlock &block) {
                   return block.kind == ComponentBlock::task && paste.valueOf(block.number) == name
                          && !isGivenTaskName(name);
               }))
            names += name;
    }
    return names;
}
