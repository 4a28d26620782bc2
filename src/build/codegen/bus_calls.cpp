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
    const auto turnsOf = [&](Runners runners) { // in a second, of the fastest group
        return turnsInSecond(context.sistema, scanGroups[std::countr_zero(runners)]);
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
                calls += turnsOf(runners);
        }
    }
    for (const auto &[figure, runners] :
         {std::pair(u"i2cReadCalls"_s, reading), {u"i2cWriteCalls"_s, writing}}) {
        const double inTurn = someAreGroups(runners) ? calls / turnsOf(runners) : 0;
        context.prepared.figures.insert(figure,
                                        decimal(int(std::clamp<double>(rounded(inTurn), 1, 255))));
    }
}
