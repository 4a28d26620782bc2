#include "components/shared_memory.h"

#include "build/resources/scan_tasks.h"
#include "components/name_check.h"
#include "components/named_records.h"
#include "components/task_places.h"
#include "model/configuration/name_marks.h"
#include "model/configuration/repeated_names.h"

#include <algorithm>
#include <array>

namespace {

using RecordsByNumber = QMap<int, Registroconfiguracion>;

/// What keeps a value or a signal that one part can change or see while another one works.
RecordsByNumber memoryOf(const Archivocomponente &component, const ComponentBlock &block) {
    const QStringList kinds{recordKind::variable, recordKind::vector, recordKind::flag,
                            recordKind::digital};
    RecordsByNumber memory = recordsUsedIn(component, block);
    memory.removeIf([&](const auto &used) {
        return used.value().type != Registroconfiguracion::Type::Internal
               || !kinds.contains(used.value().kind);
    });
    return memory;
}

/// A flag is a part of its byte.
bool overlap(const Registroconfiguracion &one, const Registroconfiguracion &other) {
    const auto isIn = [](const Registroconfiguracion &flag, const Registroconfiguracion &byte) {
        return flag.kind == recordKind::flag && flag.flagByte() == byte.number;
    };
    return one.number == other.number || nameSamePin(one, other) || isIn(one, other)
           || isIn(other, one);
}

/// The names that a group gives its first task are those of every program.
bool hasTask(const Sistema61 &program, const Registroconfiguracion &task) {
    if (!task.segment() || !listOfTask(*task.segment()) || isGivenTaskName(task.value))
        return true;
    return std::ranges::any_of(std::array{fastGroup, normalGroup, slowGroup}, [&](int group) {
        return std::ranges::any_of(taskCells(program, group),
                                   [&](Cell name) { return program[name] == task.value; });
    });
}

bool hasSequence(const Sistema61 &program, const Archivocomponente &component,
                 const Registroconfiguracion &state) {
    const int sequence = state.sequence().value_or(0);
    return findSequenceNamed(program, component.Configobjetos.value(sequence).value).has_value();
}

/// The program has the part, and all that it works on.
bool mayBeFrom(const Sistema61 &program, const Archivocomponente &component,
               const ComponentBlock &block) {
    const auto isThere = [&](const Registroconfiguracion &record) {
        return findName(program, Propfunciones::presenta(record.value)).has_value();
    };
    const Registroconfiguracion part = component.Configobjetos.value(block.number);
    const bool hasPart = part.kind == recordKind::code      ? hasTask(program, part)
                         : part.kind == recordKind::routine ? isThere(part)
                         : part.kind == recordKind::state   ? hasSequence(program, component, part)
                                                            : true;
    return hasPart && std::ranges::all_of(memoryOf(component, block), isThere);
}

/// It is called, or is a state of a sequence that is run, changed or asked for.
bool worksWith(const RecordsByNumber &used, const Registroconfiguracion &part) {
    const auto isOfSequence = [&](const Registroconfiguracion &record) {
        return record.number == part.sequence() || record.sequence() == part.sequence();
    };
    return used.contains(part.number)
           || (part.kind == recordKind::state && std::ranges::any_of(used, isOfSequence));
}

/// Those that are surely from another program, and what they call: that came with them, although
/// this program may have it, too.
QList<ComponentBlock> blocksOfOthers(const Sistema61 &program, const Archivocomponente &component) {
    QList<ComponentBlock> rest = component.Objeto;
    const auto surely = std::ranges::stable_partition(
        rest, [&](const ComponentBlock &block) { return mayBeFrom(program, component, block); });
    QList<ComponentBlock> others(surely.begin(), surely.end());
    rest.erase(surely.begin(), surely.end());
    for (qsizetype next = 0; next < others.size(); ++next) {
        const RecordsByNumber used = recordsUsedIn(component, others[next]);
        rest.removeIf([&](const ComponentBlock &block) {
            const bool isUsed = worksWith(used, component.Configobjetos.value(block.number));
            if (isUsed)
                others += block;
            return isUsed;
        });
    }
    return others;
}

} // namespace

QStringList sharedWithOtherPrograms(const Archivocomponente &before, const Archivocomponente &after,
                                    const Sistema61 &source) {
    RecordsByNumber own, others;
    const QList<ComponentBlock> blocksOfOther = blocksOfOthers(source, before);
    for (const ComponentBlock &block : before.Objeto)
        (blocksOfOther.contains(block) ? others : own).insert(memoryOf(before, block));
    QStringList shared;
    for (const ComponentBlock &block : after.Objeto) {
        if (before.Objeto.contains(block))
            continue;
        for (const Registroconfiguracion &record : memoryOf(after, block))
            for (const Registroconfiguracion &other : std::as_const(others)) {
                const auto hasOther = [&](const Registroconfiguracion &present) {
                    return overlap(present, other);
                };
                // The user has been asked when its own program brought it first.
                if (overlap(record, other) && std::ranges::none_of(own, hasOther))
                    shared += record.kind == recordKind::flag ? other.value : record.value;
            }
    }
    shared.removeDuplicates();
    return shared;
}
