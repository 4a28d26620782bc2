#include "build/codegen/kept_pins.h"

#include "build/codegen/operand_use.h"
#include "build/codegen/program_flow.h"
#include "build/codegen/registers_set_up.h"
#include "build/resources/ports.h"
#include "build/resources/scan_groups.h"
#include "model/program/name_uses.h"
#include "platform/numbers.h"
#include "platform/text.h"

namespace {

/// "SALEB_", which a block reads or writes by "[SALIDA_B]", or as a byte behind "[SALIDA_A]".
QSet<QString> bytesInBlocks(const BuildContext &context, const QStringList &bytesOfPorts) {
    const Programa61 &programa = context.programa;
    const AliasTable &aliases = context.prepared.aliases;
    QSet<QString> used;
    for (int segment = 0; segment < segment::count; ++segment)
        for (const int row : blocksIn(programa, segment))
            for (int index = 0; index < Programa61::operandCount; ++index) {
                const auto part =
                    OperandPart::of(programa.Main(Programa61::OperandValue + index, row));
                const qsizetype port = bytesOfPorts.indexOf(Aliastoreal(aliases, part.name).text);
                if (port < 0)
                    continue;
                const bool isAlone = part.first == 0 && !part.isIndexed
                                     && bytesUsed(programa, aliases, row, index) == 1;
                for (const QString &byte : bytesOfPorts.mid(port, isAlone ? 1 : -1))
                    used += byte;
            }
    return used;
}

} // namespace

void markKeptPins(BuildContext &context) {
    const Sistema61 &sistema = context.sistema;
    QHash<QString, QString> &figures = context.prepared.figures;
    const RegistersSetUp setUp(context);
    const QString assembly = context.programa.Rutinas + context.programa.Devices;
    const QString tracer = ofAllGroups(sistema, group::tracing).isEmpty()
                               ? QString()
                               : right(sistema[cell::tracePin], 2);
    const QList<Port> ports = portsOf(sistema);
    QStringList bytes;
    for (const Port &port : ports)
        bytes += u"SALE%1_"_s.arg(port.suffix);
    const QSet<QString> inBlocks = bytesInBlocks(context, bytes);
    for (const Port &port : ports) {
        int pins = wholeNumber(figures[u"serviceOutputs"_s + port.suffix])
                   | wholeNumber(figures[u"busPins"_s + port.suffix]);
        if (!tracer.isEmpty() && tracer.startsWith(port.suffix))
            pins |= 1 << wholeNumber(tracer.last(1));
        const QString &byte = bytes[port.number];
        const QString name = u"[%1_%2]"_s.arg(sistema[cell::outputPrefix], port.suffix);
        const bool isUsed = pins != 0
                            && (inBlocks.contains(byte) || setUp.contains(byte)
                                || assembly.contains(name) || isUsedInSettings(sistema, name));
        figures[u"keptPins"_s + port.suffix] = decimal(isUsed ? pins : 0);
    }
}
