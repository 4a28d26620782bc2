#include "names/pins.h"

#include "build/resources/pins.h"
#include "build/resources/ports.h"
#include "names/listing.h"

namespace {

QStringList inputNames(const Sistema61 &sistema, int row, InputsListed how) {
    if (how == InputsListed::Bare)
        return namesPastGaps(sistema, {0, row}, Port::mostPins);

    QStringList letters; // of each pin's port
    for (const Port &port : portsOf(sistema))
        for (const PortPin &pin : port.pins)
            letters += pin.port;
    const QList<ReadingGroup> groups = readingGroups(sistema);
    QStringList names;
    for (int pin = 0; pin < Port::mostPins; ++pin)
        if (const QString name = sistema.Interfaz(pin, row); !name.isEmpty())
            for (const ReadingGroup &group : groups)
                if (find(group.ports, letters.value(pin)) > 0)
                    names += name + u'_' + group.letter;
    return names;
}

} // namespace

QStringList Listapines(const Sistema61 &sistema, PinsListed which) {
    QStringList names = pinNames(sistema).mid(0, Port::mostPins);
    if (which == PinsListed::WithIrq)
        names += u"_IRQ"_s;
    for (QString &name : names)
        name.prepend(u"PORT");
    return names;
}

QStringList Listapuertosbus(const Sistema61 &sistema) {
    QStringList suffixes;
    for (const Port &port : portsOf(sistema)) {
        if (port.suffix.isEmpty() || port.pins.isEmpty())
            break;
        suffixes += port.suffix;
    }
    return suffixes;
}

QStringList Listaentradas(const Sistema61 &sistema, InputsListed how) {
    return inputNames(sistema, row::inputLevels, how);
}

QStringList Listaascendentes(const Sistema61 &sistema, InputsListed how) {
    return inputNames(sistema, row::inputRises, how);
}

QStringList Listadescendentes(const Sistema61 &sistema, InputsListed how) {
    return inputNames(sistema, row::inputFalls, how);
}

QStringList Listasalidas(const Sistema61 &sistema) {
    return namesPastGaps(sistema, {0, row::outputs}, Port::mostPins);
}

QStringList namesWithoutOutput(const Sistema61 &sistema) {
    constexpr auto bare = InputsListed::Bare;
    QStringList names = Listaentradas(sistema, bare) + Listaascendentes(sistema, bare)
                        + Listadescendentes(sistema, bare);
    const QStringList outputs = Listasalidas(sistema);
    names.removeIf([&](const QString &name) { return name.isEmpty() || outputs.contains(name); });
    return names;
}

QStringList Listalogport() {
    const QString polarities[] = {u"Positivo"_s, u"Negativo"_s};
    QStringList modes;
    for (const int level : {0, 1})
        for (const QString &in : polarities)
            for (const QString &out : polarities)
                modes += u"%1 (%2 / %3 / %4) Inicia en %2 Entra %5 Sale %6"_s.arg(modes.size())
                             .arg(level)
                             .arg(left(in, 1), left(out, 1), in, out);
    return modes;
}
