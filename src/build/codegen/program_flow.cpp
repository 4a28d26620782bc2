#include "build/codegen/program_flow.h"

#include "build/codegen/block_level.h"
#include "build/templates/alias_names.h"
#include "model/configuration/name_marks.h"
#include "model/program/editable_devices.h"
#include "model/program/name_uses.h"
#include "model/program/structure_check.h"
#include "platform/numbers.h"

#include <QRegularExpression>

#include <algorithm>
#include <utility>

namespace {

/// The segment whose number the label holds; -1: the text has no such label.
int segmentIn(const QString &text, const QRegularExpression &label) {
    const auto match = label.match(text);
    const int segment = match.hasMatch() ? wholeNumber(match.captured(1)) : -1;
    return segment < segment::count ? segment : -1;
}

/// The segment of a routine or a functional module by its label, "RUT130_"; -1: it is none.
int segmentOf(const QString &real) {
    static const QRegularExpression label(u"^RUT(\\d{3})_"_s);
    return segmentIn(real, label);
}

/// The segment of a state by the expression that it stands for, "{(EST066_ - ROMES0_) | $4000}";
/// -1: it is none.
int segmentOfState(const QString &real) {
    static const QRegularExpression label(u"(?:EST|STD)(\\d{3})_"_s);
    return segmentIn(real, label);
}

/// A sequence can go on in the next one.
void callStates(const Sistema61 &sistema, int from, int sequence, int row,
                QList<SegmentCall> &calls) {
    for (bool goesOn = true; goesOn && sequence < segment::sequenceCount; ++sequence) {
        for (int state = 0; state < segment::statesPerSequence; ++state)
            calls.append({from, segment::firstState(sequence) + state, row});
        goesOn = sistema.Enlace(sequence) == 1;
    }
}

/// What the text of a device calls that the user has written.
void readCallsOfDevice(const Programa61 &programa, const AliasTable &aliases, int segment, int row,
                       const QString &device, QList<SegmentCall> &calls) {
    for (const QString &name : namesInDevices(findDevice(programa.Devices, device)))
        if (const int routine = segmentOf(Aliastoreal(aliases, name).text); routine >= 0)
            calls.append({segment, routine, row});
}

/// What a block calls from a segment.
void readCalls(const Sistema61 &sistema, const Programa61 &programa, const AliasTable &aliases,
               int segment, int row, QList<SegmentCall> &calls) {
    const QString operation = left(programa.Main(Programa61::Instruction, row), 2);
    for (int i = 0; i < Programa61::operandCount; ++i) {
        const QString kind = mid(programa.Main(Programa61::OperandType + i, row), 2, 1);
        if (kind != u"M" && kind != u"X")
            continue;
        const QString &operand = programa.Main(Programa61::OperandValue + i, row);
        const QString called = Aliastoreal(aliases, operand).text;
        if (operand.startsWith(u"[["))
            readCallsOfDevice(programa, aliases, segment, row, operand, calls);
        else if (const int routine = segmentOf(called); routine >= 0)
            calls.append({segment, routine, row});
        else if (operation == u"SE" && isNumber(left(called, 1)))
            callStates(sistema, segment, wholeNumber(left(called, 1)), row, calls);
        else if (const int state = segmentOfState(called); operation == u"PE" && state >= 0)
            calls.append({segment, state, row});
    }
}

/// The blocks up to the end of this structure get no code.
bool removesBlocks(const Programa61 &programa, int row) {
    return programa.Main(Programa61::Instruction, row) == u"JPBANNNN_"
           && programa.Main(Programa61::OperandValue, row) == u"[[ QUITAR CODIGO ]]";
}

/// A task, or a routine or module that a setting or the user's own assembly may call.
bool runsWithoutCall(const Sistema61 &sistema, const Programa61 &programa, int segment) {
    const std::optional<Cell> own = nameOfCalled(segment);
    if (!own)
        return segment::sequenceOf(segment) < 0;
    const QString name = Propfunciones::presenta(sistema[*own]);
    const QRegularExpression whole(
        uR"((?<!\w)(?:%1|RUT%2_)(?!\w))"_s.arg(QRegularExpression::escape(name), decimal(segment)),
        QRegularExpression::UseUnicodePropertiesOption);
    return isUsedInSettings(sistema, name) || programa.Rutinas.contains(whole)
           || programa.Devices.contains(whole);
}

/// Where the scan groups and the interrupts begin.
ProgramFlow startingPoints(const Sistema61 &sistema, const AliasTable &aliases) {
    const Runners groups = groupsIn(sistema);
    ProgramFlow flow{};
    for (int segment = 0; segment < segment::count; ++segment)
        if (isScanTask(segment))
            flow[std::size_t(segment)] = groups & groupBit(segment::groupOfTask(segment));
    for (int vector = vectors::first; vector <= vectors::last; ++vector) {
        const QString &routine = sistema.Interfaz(vector, row::interruptVectors);
        if (const int segment = segmentOf(Aliastoreal(aliases, routine).text); segment >= 0)
            flow[std::size_t(segment)] |= interruptBit(vector);
    }
    return flow;
}

} // namespace

std::optional<Cell> nameOfCalled(int segment) {
    if (const int module = segment::moduleOf(segment); module >= 0)
        return moduleName(module);
    return segment::isRoutine(segment) ? std::optional(routineName(segment - segment::routines))
                                       : std::nullopt;
}

bool servesInterrupts(const Sistema61 &sistema) {
    return sistema[cell::vectorsUsed] == u"1";
}

QList<int> blocksIn(const Programa61 &programa, int segment) {
    QList<int> rows;
    const int last = programa.Mapa(Programa61::LastRow, segment);
    int removed = 0; // structures that are open since blocks are removed
    for (int row = std::max(1, programa.Mapa(Programa61::FirstRow, segment)); row <= last; ++row) {
        if (isCommentedOut(programa, row))
            continue;
        if (removed == 0 && !removesBlocks(programa, row)) {
            rows.append(row);
            continue;
        }
        const Structure structure = structureOf(programa, row);
        removed += structure == Structure::Condition || structure == Structure::Selector;
        removed -= structure == Structure::End;
    }
    return rows;
}

Runners groupsIn(const Sistema61 &sistema) {
    Runners groups = groupBit(0);
    for (int group = 1; group < scanGroupCount; ++group)
        if (isRunning(sistema, scanGroups[group]))
            groups |= groupBit(group);
    return groups;
}

QList<SegmentCall> callsOf(const Sistema61 &sistema, const Programa61 &programa,
                           const AliasTable &aliases) {
    QList<SegmentCall> calls;
    for (int segment = 0; segment < segment::count; ++segment)
        for (const int row : blocksIn(programa, segment))
            readCalls(sistema, programa, aliases, segment, row, calls);
    return calls;
}

CalledSegments calledSegments(const QList<SegmentCall> &calls) {
    CalledSegments called;
    for (const SegmentCall &call : calls)
        called[std::size_t(call.from)].set(std::size_t(call.to));
    return called;
}

Segments reachedFrom(Segments segments, const CalledSegments &called) {
    for (std::size_t before = 0; std::exchange(before, segments.count()) != segments.count();)
        for (std::size_t segment = 0; segment < segments.size(); ++segment)
            if (segments[segment])
                segments |= called[segment];
    return segments;
}

AliasTable namesOfCalled(const Sistema61 &sistema) {
    AliasTable names;
    for (const auto add : {addSequenceNames, addStateNames, addRoutineNames, addModuleNames})
        add(sistema, names);
    return names;
}

Segments segmentsRunBy(const Sistema61 &sistema, const Programa61 &programa,
                       const Programa61 &blocks, const QList<int> &rows) {
    const AliasTable names = namesOfCalled(sistema);
    Programa61 brought = blocks;
    brought.Devices = programa.Devices;
    Segments called;
    for (const SegmentCall &call : callsOf(sistema, brought, names))
        if (rows.contains(call.row))
            called.set(std::size_t(call.to));
    return reachedFrom(called, calledSegments(callsOf(sistema, programa, names)));
}

ProgramFlow flowOf(const Sistema61 &sistema, const Programa61 &programa,
                   const AliasTable &aliases) {
    ProgramFlow flow = startingPoints(sistema, aliases);
    const QList<SegmentCall> calls = callsOf(sistema, programa, aliases);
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

Segments runningSegments(const Sistema61 &sistema, const Programa61 &programa,
                         const AliasTable &aliases) {
    const ProgramFlow flow = flowOf(sistema, programa, aliases);
    Segments running;
    for (int segment = 0; segment < segment::count; ++segment) {
        const Runners runners = flow[std::size_t(segment)];
        running[std::size_t(segment)] =
            runners != 0
            || (!isIdleTask(segment, runners) && runsWithoutCall(sistema, programa, segment));
    }
    return reachedFrom(running, calledSegments(callsOf(sistema, programa, aliases)));
}

bool isForgotten(const Sistema61 &sistema, const Programa61 &programa, int segment) {
    const std::optional<Cell> own = nameOfCalled(segment);
    if (!own || runsWithoutCall(sistema, programa, segment))
        return false;
    const QString name = Propfunciones::presenta(sistema[*own]);
    for (int each = 0; each < segment::count; ++each)
        for (const int row : blocksIn(programa, each))
            for (int operand = 0; operand < Programa61::operandCount; ++operand)
                if (programa.Main(Programa61::OperandValue + operand, row) == name)
                    return false;
    return true;
}

bool isScanTask(int segment) {
    return segment::groupOfTask(segment) >= 0;
}

bool isIdleTask(int segment, Runners runners) {
    return runners == 0 && isScanTask(segment);
}

QList<CodedSheet> codedSheets(const Sistema61 &sistema, const Programa61 &programa,
                              const AliasTable &aliases) {
    const ProgramFlow flow = flowOf(sistema, programa, aliases);
    QList<CodedSheet> sheets;
    for (int segment = 0; segment < segment::count; ++segment) {
        const Runners runners = flow[std::size_t(segment)];
        const QList<int> rows = blocksIn(programa, segment);
        if (!rows.isEmpty() && !isIdleTask(segment, runners))
            sheets.append(
                {runners, runners != 0 || !isForgotten(sistema, programa, segment), rows});
    }
    return sheets;
}
