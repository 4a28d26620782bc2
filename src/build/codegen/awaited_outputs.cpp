#include "build/codegen/awaited_outputs.h"

#include "build/codegen/operand_use.h"
#include "build/codegen/program_flow.h"
#include "platform/numbers.h"

#include <QRegularExpression>

#include <algorithm>
#include <array>

namespace {

/// The first scan group that writes an output, "3,SALEB_", or all of its port. No bit: the operand
/// is none.
Runners groupThatWrites(const Sistema61 &sistema, const QString &operand) {
    static const QRegularExpression output(u"^(?:\\d,)?SALE([A-Z])_$"_s);
    const QString port = output.match(operand).captured(1);
    if (!port.isEmpty())
        for (int group = 0; group < scanGroupCount; ++group)
            if (isRunning(sistema, scanGroups[group])
                && sistema.Interfaz(group::outputPorts, scanGroups[group]).contains(port))
                return groupBit(group);
    return 0;
}

/// The row of the slowest group that writes an output which is set by those who make the request,
/// too: by a task with all that it calls. Outputs that change later than the task runs are lamps
/// when it also sets others.
int awaitedBy(const BuildContext &context, const QString &request) {
    const Programa61 &programa = context.programa;
    const AliasTable &aliases = context.prepared.aliases;
    Segments asking;
    std::array<Runners, segment::count> outputs{};
    for (std::size_t segment = 0; segment < asking.size(); ++segment)
        for (const int row : blocksIn(programa, int(segment)))
            for (int i = 0; i < Programa61::operandCount; ++i) {
                if (!OperandUse::of(programa, row, i).writes)
                    continue;
                const QString operand =
                    Aliastoreal(aliases, programa.Main(Programa61::OperandValue + i, row)).text;
                asking[segment] = asking[segment] || operand == request;
                outputs[segment] |= groupThatWrites(context.sistema, operand);
            }
    if (asking.none())
        return 0;

    const CalledSegments called = calledSegments(callsOf(context.sistema, programa, aliases));
    Segments callees;
    for (const Segments &byOne : called)
        callees |= byOne;
    const ProgramFlow flow = flowOf(context.sistema, programa, aliases);
    int awaited = 0;
    for (std::size_t task = 0; task < asking.size(); ++task) {
        const Segments together = reachedFrom(Segments().set(task), called);
        if (flow[task] == 0 || callees[task] || (together & asking).none())
            continue;
        Runners set = 0;
        for (std::size_t segment = 0; segment < together.size(); ++segment)
            if (together[segment])
                set |= outputs[segment];
        const Runners inTime = set & ~groupsSlowerThan(slowestGroupOf(flow[task]));
        if (const int group = slowestGroupOf(inTime != 0 ? inTime : set); group >= 0)
            awaited = std::max(awaited, scanGroups[group]);
    }
    return awaited;
}

} // namespace

void markAwaitedOutputs(BuildContext &context) {
    QHash<QString, QString> &figures = context.prepared.figures;
    int ofSpi = 0;
    if (number(figures[u"spiMaster"_s]) != 0 && number(figures[u"spiFlag"_s]) != 0)
        ofSpi = awaitedBy(
            context,
            Aliastoreal(context.prepared.aliases, context.sistema[cell::spiControlFlag]).text);
    // A frame begins a turn of its group later anyway.
    figures[u"spiAwaited"_s] = decimal(ofSpi > wholeNumber(figures[u"spiGroup"_s]) ? ofSpi : 0);

    const QString count =
        figures[u"nrzOutput"_s].isEmpty() ? QString() : figures[u"nrzSentCount"_s];
    figures[u"nrzAwaited"_s] = decimal(count.isEmpty() ? 0 : awaitedBy(context, count));
}
