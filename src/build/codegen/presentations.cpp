#include "build/codegen/presentations.h"

#include "build/codegen/program_flow.h"
#include "build/resources/display.h"
#include "platform/numbers.h"

#include <algorithm>
#include <array>
#include <bitset>

namespace {

/// What blocks can present: the format, and behind it the value of each field.
constexpr std::size_t format = 0, firstField = 1, count = firstField + visualizerCount;

std::bitset<count> presentedBy(const BuildContext &context, int row) {
    const Programa61 &programa = context.programa;
    std::bitset<count> presented;
    for (int i = 0; i < Programa61::operandCount; ++i) {
        const QString operand = programa.Main(Programa61::OperandValue + i, row);
        const QString real = Aliastoreal(context.prepared.aliases, operand).text;
        if (real == u"LOADVISA_")
            presented.set();
        else if (real == u"IVS0H_"
                 || callsFormat(programa.Main(Programa61::Instruction, row), operand))
            presented.set(format);
        else if (const int field = wholeNumber(mid(real, 5, 1)); real.startsWith(u"PVIS"))
            presented.set(firstField + std::size_t(field));
    }
    return presented;
}

/// They end a turn of the fast group, in which those of the other groups have had theirs.
bool hasLateFastTasks(const Programa61 &programa) {
    for (int slot = segment::fastTaskCount / 2; slot < segment::fastTaskCount; ++slot)
        if (programa.Mapa(Programa61::RowCount, segment::fastTask(slot)) > 0)
            return true;
    return false;
}

} // namespace

void markPresentations(BuildContext &context) {
    struct Presenters {
        int blocks = 0;
        Runners runners = 0;
    };
    std::array<Presenters, count> presenters;
    const ProgramFlow flow = flowOf(context.sistema, context.programa, context.prepared.aliases);
    for (int segment = 0; segment < segment::count; ++segment)
        for (const int row : blocksIn(context.programa, segment)) {
            const std::bitset<count> presented = presentedBy(context, row);
            for (std::size_t each = 0; each < count; ++each)
                if (presented[each] && flow[std::size_t(segment)] != 0) {
                    ++presenters[each].blocks;
                    presenters[each].runners |= flow[std::size_t(segment)];
                }
        }

    int awaited = 0;
    for (const auto &[blocks, runners] : presenters)
        if (const int group = slowestGroupOf(runners); blocks > 1 && group >= 0)
            awaited = std::max(awaited, scanGroups[group]);
    QHash<QString, QString> &figures = context.prepared.figures;
    const int served = wholeNumber(figures[u"displayGroup"_s]);
    const bool isReadTooEarly =
        awaited > served
        || (awaited == row::fastGroup && awaited < served && hasLateFastTasks(context.programa));
    figures[u"displayAwaits"_s] = decimal(served > 0 && isReadTooEarly ? awaited : 0);
}
