#include "build/resources/ports.h"
#include "build/templates/conditioning.h"
#include "model/configuration/tareaveloz.h"
#include "platform/numbers.h"

namespace {

bool isServed(const Sistema61 &sistema, int vector) {
    return !sistema.Interfaz(vector, row::interruptVectors).startsWith(u"__NO");
}

/// Number 1 to 8 of the fast task that the interrupt has, 0: none.
int fastTaskOf(const Sistema61 &sistema, int vector) {
    for (int slot = 0; slot < Tareaveloz::slotCount; ++slot)
        if (Tareaveloz::vectors[std::size_t(slot)] == vector && fastTaskIn(sistema, slot))
            return slot + 1;
    return 0;
}

/// "#", and for each interrupt that a routine of the program serves "@RUT130_" with the number of
/// its fast task.
QString interruptRoutines(const Sistema61 &sistema, const AliasTable &aliases) {
    QString list = u"#"_s;
    for (int vector = vectors::first; vector <= vectors::last; ++vector) {
        if (!isServed(sistema, vector))
            continue;
        const QString label =
            Aliastoreal(aliases, sistema.Interfaz(vector, row::interruptVectors)).text;
        if (label.startsWith(u"RUT"))
            list += u'@' + label + decimal(fastTaskOf(sistema, vector));
    }
    return list;
}

/// The label that tracing starts from; a sequence, "3,I", is traced by its state register.
QString tracedLabel(const Sistema61 &sistema, const AliasTable &aliases, const QString &name) {
    // A port whose edges alone have names keeps its levels too, and they can be traced.
    for (const Port &port : portsOf(sistema))
        for (const PortImage &image : imagesOf(sistema, port, Images::All))
            if (name == u'[' + image.name + u']')
                return image.label;
    const QString label = trim(Aliastoreal(aliases, name).text);
    return label.contains(u',') ? u"ESTD"_s + label.front() + u'_' : label;
}

/// Buffers of the communication ports are vectors that the user chose by name. One that is gone is
/// no longer a buffer.
void measureBuffers(Sistema61 &sistema, const AliasTable &aliases) {
    static constexpr struct {
        Cell name, length;
    } buffers[] = {
        {cell::serial2ReceiveBuffer, cell::serial2ReceiveLength},
        {cell::serial2TransmitBuffer, cell::serial2TransmitLength},
        {cell::i2cReceiveBuffer, cell::i2cReceiveLength},
        {cell::i2cTransmitBuffer, cell::i2cTransmitLength},
    };
    for (const auto &buffer : buffers) {
        if (sistema[buffer.name].isEmpty())
            continue;
        const QString *length = aliases.find(u"LV["_s + sistema[buffer.name] + u']');
        if (!length)
            sistema.set(buffer.name, {});
        sistema.set(buffer.length, length ? *length : QString());
    }
}

} // namespace

void markUsedVectors(BuildContext &context) {
    for (int vector = vectors::first; vector <= vectors::last; ++vector)
        if (isServed(context.sistema, vector))
            context.sistema.set(cell::vectorsUsed, u"1"_s);
}

void prepareForTemplate(BuildContext &context) {
    Sistema61 &sistema = context.sistema;
    const AliasTable &aliases = context.prepared.aliases;
    markUsedVectors(context);
    context.prepared.Interrupciones = interruptRoutines(sistema, aliases);
    sistema.set(cell::firstTracedLabel, tracedLabel(sistema, aliases, sistema[cell::firstTraced]));
    measureBuffers(sistema, aliases);
}
