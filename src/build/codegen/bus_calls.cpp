#include "build/codegen/bus_calls.h"

#include "build/codegen/nesting.h"
#include "build/codegen/operand_use.h"
#include "build/codegen/program_flow.h"
#include "build/codegen/transfer_ends.h"
#include "build/resources/scan_tasks.h"
#include "platform/numbers.h"

#include <algorithm>
#include <bit>
#include <cmath>

void markBusCalls(BuildContext &context) {
    const Programa61 &programa = context.programa;
    const ProgramFlow flow = flowOf(context.sistema, programa, context.prepared.aliases);
    const auto turnsOf = [&](int group) { // in a second
        return turnsInSecond(context.sistema, scanGroups[group]);
    };
    double calls = 0;
    Runners reading = 0, writing = 0;
    for (int segment = 0; segment < segment::count; ++segment) {
        const Runners runners = flow[std::size_t(segment)];
        if (!someAreGroups(runners))
            continue;
        for (Nesting nesting; const int row : blocksIn(programa, segment)) {
            nesting.goOn(programa, row);
            if (usesI2cBus(programa, row))
                (operationOf(programa, row) == u"RD" ? reading : writing) |= runners;
            else if (isScanTask(segment) && nesting.branches.isEmpty()
                     && programa.Main(Programa61::OperandValue, row) == u"[VERDADERO]"
                     && programa.Main(Programa61::OperandValue + 1, row) == u"I2CDEVICE")
                calls += turnsOf(std::countr_zero(runners));
        }
    }
    const auto callsInTurn = [&](Runners runners) { // of the slowest; interrupts have none
        const int group = slowestGroupOf(runners);
        const double inTurn = group < 0 ? 1 : calls / turnsOf(group);
        return std::max(1, int(std::ceil(inTurn - 0.01)));
    };
    // A byte counts them, by several at a time where they are too many.
    constexpr int most = 120;
    const int unit = (callsInTurn(reading | writing) + most - 1) / most;
    QHash<QString, QString> &figures = context.prepared.figures;
    const auto tell = [&](const QString &name, Runners runners, int turns = 1) {
        const int units = (turns * callsInTurn(runners) + unit - 1) / unit;
        figures.insert(name, decimal(unit > 1 ? units + 1 : units));
    };
    tell(u"i2cReadCalls"_s, reading);
    tell(u"i2cWriteCalls"_s, writing);
    tell(u"i2cCalls"_s, reading | writing, 2);
    figures.insert(u"i2cUnit"_s, decimal(unit));
    const auto groupsOf = [](Runners runners) { return std::popcount(runners % interruptBit(1)); };
    figures.insert(u"i2cGroups"_s, decimal(std::max(groupsOf(reading), groupsOf(writing))));
    markTransferEnds(context, flow);
}
