#include "build/codegen/operand_use.h"
#include "build/codegen/program_flow.h"
#include "build/remarks/finders.h"

#include <algorithm>

namespace {

constexpr int input = Programa61::OperandValue;

/// It begins anew when its input falls, which this one never does.
bool isDelayWithoutEnd(const Programa61 &programa, int row) {
    const QString &instruction = programa.Main(Programa61::Instruction, row);
    return (instruction.startsWith(u"NDB") || instruction.startsWith(u"NLB"))
           && programa.Main(input, row) == u"[VERDADERO]";
}

bool isWrittenByOthers(const BuildContext &context, int delay, const QString &count) {
    const Programa61 &programa = context.programa;
    const auto writesIt = [&](int row) {
        for (int index = 0; index < Programa61::operandCount; ++index)
            if (OperandUse::of(programa, row, index).writes
                && programa.Main(Programa61::OperandValue + index, row) == count)
                return true;
        return false;
    };
    for (int segment = 0; segment < segment::count; ++segment)
        for (const int row : blocksIn(programa, segment))
            if (row != delay && writesIt(row))
                return true;
    return false;
}

} // namespace

std::optional<BuildRemark> findSpentDelay(const BuildContext &context) {
    const Programa61 &programa = context.programa;
    const ProgramFlow flow = flowOf(context.sistema, programa, context.prepared.aliases);
    for (int segment = 0; segment < segment::count; ++segment) {
        if (segment::sequenceOf(segment) < 0 || flow[std::size_t(segment)] == 0)
            continue;
        for (const int row : blocksIn(programa, segment)) {
            const QString &count = programa.Main(
                Programa61::OperandValue + std::max(memoryOperand(programa, row), 0), row);
            if (isDelayWithoutEnd(programa, row) && !isWrittenByOthers(context, row, count))
                return BuildRemark{
                    u"Este RETARDO Solo Espera la Primera Vez: Cuando la Secuencia Vuelve a Este "
                    "Estado, su Cuenta ya Está Completa. Use el TEMPORIZADOR de Estados"_s,
                    row};
        }
    }
    return {};
}
