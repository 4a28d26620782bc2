#include "build/codegen/program_flow.h"

#include "build/codegen/block_level.h"
#include "platform/numbers.h"

#include <algorithm>

namespace {

struct SegmentCall {
    int from, to; ///< segments
};

/// The segment of a routine or a functional module by its label, "RUT130_"; -1: it is none.
int segmentOf(const QString &label) {
    constexpr QStringView start = u"RUT";
    constexpr qsizetype digits = 3;
    const int segment =
        label.startsWith(start) ? wholeNumber(label.sliced(start.size()).left(digits)) : 0;
    return segment > 0 && segment < segment::count ? segment : -1;
}

/// A sequence can go on in the next one.
void callStates(const Sistema61 &sistema, int from, int sequence, QList<SegmentCall> &calls) {
    for (bool goesOn = true; goesOn && sequence < segment::sequenceCount; ++sequence) {
        for (int state = 0; state < segment::statesPerSequence; ++state)
            calls.append({from, segment::firstState(sequence) + state});
        goesOn = sistema.Enlace(sequence) == 1;
    }
}

/// What a block calls from a segment.
void readCalls(const Sistema61 &sistema, const Programa61 &programa, const AliasTable &aliases,
               int segment, int row, QList<SegmentCall> &calls) {
    constexpr int operands = 6;
    const QString operation = left(programa.Main(Programa61::Instruction, row), 2);
    const bool runsState = operation == u"SE" || operation == u"PE";
    for (int i = 0; i < operands; ++i) {
        const QString kind = mid(programa.Main(Programa61::OperandType + i, row), 2, 1);
        if (kind != u"M" && kind != u"X")
            continue;
        const QString called =
            Aliastoreal(aliases, programa.Main(Programa61::OperandValue + i, row)).text;
        if (const int routine = segmentOf(called); routine >= 0)
            calls.append({segment, routine});
        else if (runsState && isNumber(left(called, 1)))
            callStates(sistema, segment, wholeNumber(left(called, 1)), calls);
    }
}

/// Where the scan groups and the interrupts begin.
ProgramFlow startingPoints(const Sistema61 &sistema, const AliasTable &aliases) {
    const Runners groups = groupsIn(sistema);
    ProgramFlow flow{};
    for (int task = 0; task < segment::fastTaskCount; ++task)
        flow[std::size_t(segment::fastTask(task))] = groupBit(0);
    for (int task = 0; task < segment::scanTasksPerGroup; ++task) {
        flow[std::size_t(segment::normalTasks + task)] = groups & groupBit(1);
        flow[std::size_t(segment::slowTasks + task)] = groups & groupBit(2);
    }
    constexpr int lastVector = 24;
    for (int vector = 1; vector <= lastVector; ++vector) {
        const QString &routine = sistema.Interfaz(vector, row::interruptVectors);
        if (const int segment = segmentOf(Aliastoreal(aliases, routine).text); segment >= 0)
            flow[std::size_t(segment)] |= interruptBit(vector);
    }
    return flow;
}

} // namespace

QList<int> blocksIn(const Programa61 &programa, int segment) {
    QList<int> rows;
    const int last = programa.Mapa(Programa61::LastRow, segment);
    for (int row = std::max(1, programa.Mapa(Programa61::FirstRow, segment)); row <= last; ++row)
        if (!isCommentedOut(programa, row))
            rows.append(row);
    return rows;
}

Runners groupsIn(const Sistema61 &sistema) {
    Runners groups = groupBit(0);
    for (int group = 1; group < scanGroupCount; ++group)
        if (!sistema.Interfaz(group::divider, scanGroups[group]).isEmpty())
            groups |= groupBit(group);
    return groups;
}

ProgramFlow flowOf(const Sistema61 &sistema, const Programa61 &programa,
                   const AliasTable &aliases) {
    ProgramFlow flow = startingPoints(sistema, aliases);
    QList<SegmentCall> calls;
    for (int segment = 0; segment < segment::count; ++segment)
        for (const int row : blocksIn(programa, segment))
            readCalls(sistema, programa, aliases, segment, row, calls);
    for (bool changed = true; changed;) {
        changed = false;
        for (const SegmentCall &call : calls) {
            Runners &runners = flow[std::size_t(call.to)];
            const Runners all = runners | flow[std::size_t(call.from)];
            changed |= all != runners;
            runners = all;
        }
    }
    return flow;
}

bool isIdleTask(int segment, Runners runners) {
    const auto isOf = [segment](int first) {
        return segment >= first && segment < first + segment::scanTasksPerGroup;
    };
    return runners == 0 && (isOf(segment::normalTasks) || isOf(segment::slowTasks));
}
