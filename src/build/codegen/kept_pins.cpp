#include "build/codegen/kept_pins.h"

#include "build/codegen/registers_set_up.h"
#include "build/resources/ports.h"
#include "build/resources/scan_groups.h"
#include "platform/numbers.h"
#include "platform/text.h"

void markKeptPins(BuildContext &context) {
    const Sistema61 &sistema = context.sistema;
    QHash<QString, QString> &figures = context.prepared.figures;
    const RegistersSetUp setUp(context);
    const QString assembly = context.programa.Rutinas + context.programa.Devices;
    const QString tracer = ofAllGroups(sistema, group::tracing).isEmpty()
                               ? QString()
                               : right(sistema[cell::tracePin], 2);
    for (const Port &port : portsOf(sistema)) {
        int pins = wholeNumber(figures[u"serviceOutputs"_s + port.suffix])
                   | wholeNumber(figures[u"busPins"_s + port.suffix]);
        if (!tracer.isEmpty() && tracer.startsWith(port.suffix))
            pins |= 1 << wholeNumber(tracer.last(1));
        const QString name = u"[%1_%2]"_s.arg(sistema[cell::outputPrefix], port.suffix);
        const bool isWritten =
            setUp.contains(u"SALE%1_"_s.arg(port.suffix)) || assembly.contains(name);
        figures[u"keptPins"_s + port.suffix] = decimal(isWritten ? pins : 0);
    }
}
