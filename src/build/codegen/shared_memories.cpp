#include "build/codegen/shared_memories.h"

#include "build/codegen/operand_use.h"
#include "build/codegen/program_flow.h"
#include "model/program/structure_check.h"

#include <QHash>

#include <algorithm>

namespace {

/// The operand in which a block remembers something; -1: it remembers nothing.
int memoryOperand(const Programa61 &programa, int row) {
    constexpr int clockOfTimer = 2, memoryOfEdge = 1;
    if (OperandUse::of(programa, row, clockOfTimer).isClock)
        return clockOfTimer + 1;
    const QString &code = programa.Main(Programa61::Instruction, row);
    return code.startsWith(u"FL") || code.startsWith(u"FC") ? memoryOfEdge : -1;
}

bool isScanTask(int segment) {
    if (segment >= segment::normalTasks
        && segment < segment::slowTasks + segment::scanTasksPerGroup)
        return true;
    for (int task = 0; task < segment::fastTaskCount; ++task)
        if (segment == segment::fastTask(task))
            return true;
    return false;
}

struct Place {
    int segment;
    QList<int> branches = {}; ///< of conditional blocks, by the rows where they begin

    void goOn(Structure structure, int row) {
        if (structure == Structure::Condition || structure == Structure::Selector)
            branches.append(row);
        else if (structure == Structure::Alternative && !branches.isEmpty())
            branches.last() = row;
        else if (structure == Structure::End && !branches.isEmpty())
            branches.removeLast();
    }
};

/// Whenever the program comes to the second place, it comes to the first one too. States, and blocks
/// under conditions of their own, may take turns with one memory.
bool runsWith(const Place &place, const Place &other) {
    if (place.segment != other.segment)
        return place.branches.isEmpty() && isScanTask(place.segment);
    return other.branches.first(std::min(place.branches.size(), other.branches.size()))
           == place.branches;
}

} // namespace

QStringList sharedMemories(const BuildContext &context) {
    const Programa61 &programa = context.programa;
    const AliasTable &aliases = context.prepared.aliases;
    const ProgramFlow flow = flowOf(context.sistema, programa, aliases);
    QHash<QString, QList<Place>> users;
    QStringList shared;
    for (int segment = 0; segment < segment::count; ++segment) {
        if (flow[std::size_t(segment)] == 0) // nobody runs it
            continue;
        Place place{segment};
        for (const int row : blocksIn(programa, segment)) {
            place.goOn(structureOf(programa, row), row);
            const int operand = memoryOperand(programa, row);
            if (operand < 0 || OperandUse::of(programa, row, operand).isIndirect)
                continue;
            const QString &memory = programa.Main(Programa61::OperandValue + operand, row);
            const OperandPart part = OperandPart::of(memory);
            if (part.isIndexed)
                continue;
            QList<Place> &others = users[Aliastoreal(aliases, memory).text];
            const bool isShared = std::ranges::any_of(others, [&place](const Place &other) {
                return runsWith(place, other) || runsWith(other, place);
            });
            if (isShared && !shared.contains(part.name))
                shared.append(part.name);
            others.append(place);
        }
    }
    return shared;
}
