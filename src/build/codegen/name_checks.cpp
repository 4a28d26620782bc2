#include "build/codegen/name_checks.h"

#include "build/codegen/program_flow.h"
#include "model/program/name_uses.h"
#include "platform/numbers.h"

namespace {

QString refusalOf(const AmbiguousName &name) {
    if (name.readsAsNumber())
        return u"EL NOMBRE %1 (%2) NO PUEDE EMPEZAR POR UN NUMERO"_s.arg(name.name, name.first);
    return u"EL NOMBRE %1 ESTA REPETIDO (%2 / %3). CAMBIE UNO DE LOS DOS"_s.arg(
        name.name, name.first, name.second);
}

/// Where a constant is wanted, "24" is the number, whatever else has that name.
bool isPlainNumber(const Programa61 &programa, int row, int index, const AmbiguousName &name) {
    const QString type = programa.Main(Programa61::OperandType + index, row);
    return isNumber(name.name) && type.size() > 1 && u"KÑD"_s.contains(type[1]);
}

/// A routine that the user wrote in assembly is called by its label, unless something else has that
/// name.
QString hiddenRoutine(const BuildContext &context, int row) {
    const Programa61 &programa = context.programa;
    if (!programa.Main(Programa61::Instruction, row).startsWith(u"LL"))
        return {};
    for (int index = 0; index < Programa61::operandCount; ++index)
        if (const QString called = programa.Main(Programa61::OperandValue + index, row);
            !called.isEmpty() && context.prepared.aliases.find(called)
            && (lineEnd + programa.Rutinas).contains(lineEnd + called + u':'))
            return called;
    return {};
}

QString refusalOfBlock(const BuildContext &context, int row) {
    const Programa61 &programa = context.programa;
    for (int index = 0; index < Programa61::operandCount; ++index)
        for (const AmbiguousName &name : context.prepared.aliases.ambiguousNames())
            if (usesName(programa.Main(Programa61::OperandValue + index, row), name.name)
                && !isPlainNumber(programa, row, index, name))
                return refusalOf(name);
    if (const QString routine = hiddenRoutine(context, row); !routine.isEmpty())
        return u"LA RUTINA %1 DE RUTINAS_ASM TIENE EL NOMBRE DE OTRA COSA. CAMBIE UNO DE LOS DOS"_s
            .arg(routine);
    return {};
}

} // namespace

std::optional<CompileFailure> checkNames(const BuildContext &context) {
    const AliasTable &aliases = context.prepared.aliases;
    const auto isIdle = [&](int segment) {
        const ProgramFlow flow = flowOf(context.sistema, context.programa, aliases);
        return isIdleTask(segment, flow[std::size_t(segment)]);
    };
    for (int segment = 0; segment < segment::count; ++segment)
        for (const int row : blocksIn(context.programa, segment))
            if (const QString refusal = refusalOfBlock(context, row);
                !refusal.isEmpty() && !isIdle(segment))
                return CompileFailure{refusal, row};
    for (const AmbiguousName &name : aliases.ambiguousNames())
        if (!isNumber(name.name) && isUsedInSettings(context.sistema, name.name))
            return CompileFailure{refusalOf(name)};
    return {};
}
