#include "project/import_order.h"

#include "build/codegen/task_effects.h"
#include "model/program/segment_lists.h"
#include "model/program/structure_check.h"
#include "platform/text.h"

#include <algorithm>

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

QStringList tasksInOtherOrder(const Import &import, const ProgramDocument &program) {
    const TaskEffects effects(program.sistema, program.programa);
    const auto matters = [&](const Task &one, const Task &other) {
        return effects.areLinked(blocksIn(program.programa, one.segment),
                                 blocksIn(program.programa, other.segment));
    };
    QStringList names;
    for (const SheetKind kind : taskKinds) {
        const QList<Task> here = tasksIn(program, import, kind),
                          there = tasksIn(import.other, import, kind);
        const auto turnThere = [&there](const Task &task) {
            return std::ranges::find(there, task.name, &Task::name) - there.begin();
        };
        for (auto task = here.begin(); task != here.end(); ++task) {
            const Task *last = nullptr; // of those that it has to follow
            for (auto later = task + 1; later != here.end(); ++later)
                if (turnThere(*task) < there.size() && turnThere(*later) < turnThere(*task)
                    && (task->hasCome || later->hasCome) && matters(*task, *later))
                    last = &*later;
            if (last)
                names += u"%1, Detrás de %2"_s.arg(task->name, last->name);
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
