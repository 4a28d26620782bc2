#include "project/import_order.h"

#include "build/codegen/task_effects.h"
#include "model/program/comments.h"
#include "model/program/segment_lists.h"
#include "model/program/wires.h"
#include "platform/text.h"
#include "project/block_meaning.h"

#include <QHash>
#include <QSet>

#include <algorithm>
#include <limits>
#include <utility>

namespace {

struct Task {
    QString name;
    int segment = 0;
    bool hasCome = false;
};

/// Those that have blocks, in the order in which they run.
QList<Task> tasksIn(const ProgramDocument &program, const Import &import, SheetKind kind) {
    QList<Task> tasks;
    for (const SegmentList &list : segmentLists(kind)) {
        const QStringList names = namesOf(program.sistema, list);
        for (int entry = 0; entry < names.size(); ++entry)
            if (hasBlocks(program.programa, list, entry)) {
                const QString name = upper(names[entry]);
                const bool hasCome = std::ranges::any_of(import.rows, [&](const ImportRow &row) {
                    return row.kind == ImportRow::Kind::Task && row.mode != ImportMode::None
                           && upper(row.name) == name;
                });
                tasks += {name, list.segment(entry), hasCome};
            }
    }
    return tasks;
}

constexpr SheetKind taskKinds[] = {SheetKind::EarlyTask, SheetKind::LateTask, SheetKind::NormalTask,
                                   SheetKind::SlowTask};

/// A line that works, with the conditions that it stands under.
struct Line {
    QString task;
    int turn = 0;
    QList<int> rows;
    QString text;
};

QList<Line> linesOfTasks(const ProgramDocument &program, const QList<Task> &tasks) {
    const Programa61 &programa = program.programa;
    QList<Line> lines;
    for (const Task &task : tasks)
        for (const QList<int> &rows : linesOf(programa, task.segment))
            if (!RowComment::of(programa, rows.last()).off)
                lines += {task.name, int(lines.size()), rows,
                          lineAsText(program.sistema, programa, rows)};
    return lines;
}

/// When the lines of a group work. One that a program has not works with the task of its name.
class Turns {
public:
    explicit Turns(const QList<Line> &lines) {
        for (const Line &line : lines)
            for (const QString &name : {line.text, line.task})
                m_turns[name] = {m_turns.value(name, {line.turn, 0}).first, line.turn};
    }
    int last(const Line &line) const { return turnsOf(line).second; }
    bool isBefore(const Line &line, const Line &other) const {
        return last(line) < turnsOf(other).first;
    }

private:
    using FirstAndLast = std::pair<int, int>;
    FirstAndLast turnsOf(const Line &line) const {
        constexpr FirstAndLast any{std::numeric_limits<int>::min(),
                                   std::numeric_limits<int>::max()};
        return m_turns.value(line.text, m_turns.value(line.task, any));
    }
    QHash<QString, FirstAndLast> m_turns;
};

/// "PARO_N, ORDEN": the user finds the line by them.
QString namesIn(const Programa61 &programa, const Line &line) {
    QStringList names;
    for (const int row : line.rows)
        for (int operand = 0; operand < Programa61::operandCount; ++operand)
            if (const QString name = programa.Main(Programa61::OperandValue + operand, row);
                !name.isEmpty() && !isWire(name) && !name.endsWith(u'_'))
                names += name;
    names.removeDuplicates();
    return names.join(u", ");
}

QStringList blocksOf(const Programa61 &programa, int segment) {
    QStringList blocks;
    for (int row = programa.Mapa(Programa61::FirstRow, segment);
         row <= programa.Mapa(Programa61::LastRow, segment); ++row) {
        blocks += programa.Main(Programa61::Instruction, row);
        for (int operand = 0; operand < Programa61::operandCount; ++operand)
            blocks += programa.Main(Programa61::OperandValue + operand, row);
    }
    return blocks;
}

} // namespace

QStringList tasksInOtherOrder(const Import &import, const ProgramDocument &program,
                              const QList<int> &brought) {
    const TaskEffects effects(program.sistema, program.programa);
    const QSet<int> newRows(brought.begin(), brought.end());
    QStringList names;
    for (const SheetKind kind : taskKinds) {
        const QList<Task> tasks = tasksIn(program, import, kind);
        const QList<Line> lines = linesOfTasks(program, tasks);
        const Turns here(lines),
            there(linesOfTasks(import.other, tasksIn(import.other, import, kind)));
        QList<TaskEffects::Effects> done;
        for (const Line &line : lines)
            done += effects.effectsOf(line.rows);
        const auto isOtherOrder = [&](const Line &line, const Line &later) {
            return (newRows.contains(line.rows.last()) || newRows.contains(later.rows.last()))
                   && here.last(line) < later.turn && there.isBefore(later, line)
                   && done[line.turn].areLinked(done[later.turn]);
        };
        for (const Task &task : tasks) {
            const Line *moved = nullptr, *last = nullptr; // of those that it has to follow
            for (const Line &line : lines)
                for (const Line &later : lines)
                    if (line.task == task.name && (!last || later.turn > last->turn)
                        && isOtherOrder(line, later)) {
                        moved = &line;
                        last = &later;
                    }
            if (last)
                names += u"%1, Detrás de %2"_s.arg(
                    last->task == task.name
                        ? u"%1 en %2"_s.arg(namesIn(program.programa, *moved), task.name)
                        : task.name,
                    last->task == task.name ? namesIn(program.programa, *last) : last->task);
        }
    }
    return names;
}

QStringList tasksTwice(const Import &import, const ProgramDocument &program) {
    QList<Task> tasks;
    for (const SheetKind kind : taskKinds)
        tasks += tasksIn(program, import, kind);
    QStringList names;
    for (const Task &task : std::as_const(tasks))
        for (const Task &own : std::as_const(tasks))
            if (task.hasCome && !own.hasCome
                && blocksOf(program.programa, task.segment)
                       == blocksOf(program.programa, own.segment))
                names += u"%1 y %2"_s.arg(own.name, task.name);
    return names;
}
