#include "build/codegen/program_flow.h"
#include "build/remarks/finders.h"
#include "build/resources/state_machines.h"

#include <QHash>

#include <algorithm>

namespace {

/// Who looks at the state of another sequence waits for it.
bool looksAtState(const BuildContext &context, int segment, int sequence) {
    const Sistema61 &sistema = context.sistema;
    const QString present =
        u"[%1_%2]"_s.arg(sistema[cell::stateRegisterPrefix], sistema[sequenceNameCell(sequence)]);
    return std::ranges::any_of(blocksIn(context.programa, segment), [&](int row) {
        for (int operand = 0; operand < Programa61::operandCount; ++operand)
            if (context.programa.Main(Programa61::OperandValue + operand, row) == present)
                return true;
        return false;
    });
}

/// The sequences by the flags that their states begin and end with, "[INICIO_BOMBA]".
QHash<QString, int> sequencesByFlag(const Sistema61 &sistema) {
    QHash<QString, int> sequences;
    for (int sequence = 0; sequence < segment::sequenceCount; ++sequence)
        for (const QString &flag : stateFlagsOf(sistema, sequence))
            sequences[flag] = sequence;
    return sequences;
}

Segments statesOf(int sequence) {
    Segments states;
    for (int state = 0; state < segment::statesPerSequence; ++state)
        states.set(std::size_t(segment::firstState(sequence) + state));
    return states;
}

} // namespace

std::optional<BuildRemark> findForeignStateFlag(const BuildContext &context) {
    const Sistema61 &sistema = context.sistema;
    const Programa61 &programa = context.programa;
    const AliasTable &aliases = context.prepared.aliases;
    const QHash<QString, int> sequences = sequencesByFlag(sistema);
    const ProgramFlow flow = flowOf(sistema, programa, aliases);
    CalledSegments called;
    for (const SegmentCall &call : callsOf(sistema, programa, aliases))
        called[std::size_t(call.from)].set(std::size_t(call.to));
    const auto runs = [&](int sequence, int other) {
        return (reachedFrom(statesOf(sequence), called) & statesOf(other)).any();
    };
    for (int segment = 0; segment < segment::count; ++segment) {
        const int own = segment::sequenceOf(segment);
        if (own < 0 || flow[std::size_t(segment)] == 0)
            continue;
        for (const int row : blocksIn(programa, segment))
            for (int operand = 0; operand < Programa61::operandCount; ++operand) {
                const QString &flag = programa.Main(Programa61::OperandValue + operand, row);
                const int owner = sequences.value(flag, own);
                if (countingSequence(sistema, owner) != countingSequence(sistema, own)
                    && !runs(owner, own) && !runs(own, owner)
                    && !looksAtState(context, segment, owner))
                    return BuildRemark{
                        u"Este Dispositivo Está en un Estado de %1 y Usa %2, que es de Otra "
                        "Secuencia. Si lo Copió de Allí, Elija la Bandera de la Suya"_s.arg(
                            sistema[sequenceNameCell(own)], flag),
                        row};
            }
    }
    return {};
}
