#include "build/codegen/bus_calls.h"

#include "build/codegen/nesting.h"
#include "build/codegen/operand_use.h"
#include "build/codegen/program_flow.h"
#include "build/resources/scan_tasks.h"
#include "platform/numbers.h"

#include <algorithm>
#include <bit>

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
    const auto callsInTurn = [&](int group) { // -1: none, only interrupts transfer
        const double inTurn = group < 0 ? 1 : calls / turnsOf(group);
        return decimal(int(std::clamp<double>(rounded(inTurn), 1, 255)));
    };
    const auto fastestOf = [](Runners runners) {
        return someAreGroups(runners) ? std::countr_zero(runners) : -1;
    };
    context.prepared.figures.insert(u"i2cReadCalls"_s, callsInTurn(fastestOf(reading)));
    context.prepared.figures.insert(u"i2cWriteCalls"_s, callsInTurn(fastestOf(writing)));
    context.prepared.figures.insert(u"i2cCalls"_s, callsInTurn(slowestGroupOf(reading | writing)));
}
