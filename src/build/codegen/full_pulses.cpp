#include "build/codegen/full_pulses.h"

#include "build/codegen/program_flow.h"
#include "platform/numbers.h"

namespace {

/// Bit 0 is the flag.
bool isMaximumFlag(const QString &real) {
    return (real.startsWith(u"0,T") || real.startsWith(u'T'))
           && (real.endsWith(u"SC0_") || real.endsWith(u"SC1_"));
}

bool setsMaximumFlags(const BuildContext &context) {
    const Programa61 &programa = context.programa;
    const QString assembly = programa.Rutinas + programa.Devices;
    if (assembly.contains(u"SC0_", Qt::CaseInsensitive)
        || assembly.contains(u"SC1_", Qt::CaseInsensitive))
        return true;
    for (int segment = 0; segment < segment::count; ++segment)
        for (const int row : blocksIn(programa, segment))
            for (int i = 0; i < Programa61::operandCount; ++i)
                if (isMaximumFlag(Aliastoreal(context.prepared.aliases,
                                              programa.Main(Programa61::OperandValue + i, row))
                                      .text))
                    return true;
    return false;
}

} // namespace

void markFullPulses(BuildContext &context) {
    context.prepared.figures.insert(u"fullPulses"_s, decimal(int(!setsMaximumFlags(context))));
}
