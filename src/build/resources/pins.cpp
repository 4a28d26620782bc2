#include "build/resources/pins.h"

#include "build/resources/caption_places.h"
#include "build/resources/converter_channel.h"
#include "build/resources/scan_groups.h"
#include "platform/numbers.h"

namespace {

constexpr int pinNameCount = 48;
constexpr int captionedPinCount = 36;

/// A bit for each of the ports "A" to "F" in the list.
int portMask(const QString &letters) {
    int mask = 0;
    for (int port = 0; port < portCount; ++port)
        if (letters.contains(QChar(u'A' + port)))
            mask |= 1 << port;
    return mask;
}

/// Two port lists in one number, `low` in its lower bits.
int portMasks(const QString &low, const QString &high) {
    return portMask(low) | portMask(high) << portCount;
}

/// The input ports that the dialog of the digital inputs asks for.
QString usedInputPorts(const Sistema61 &sistema) {
    QString letters;
    for (int port = 0; port < portCount; ++port)
        letters += sistema.Interfaz(cell::usedInputPorts.cell, cell::usedInputPorts.row + port);
    return letters;
}

/// Input ports, output ports and, in the highest bit, the input "Z".
int groupMask(const Sistema61 &sistema, int groupRow) {
    if (!isRunning(sistema, groupRow))
        return 0;
    QString inputs = sistema.Interfaz(group::inputPorts, groupRow);
    QString outputs = sistema.Interfaz(group::outputPorts, groupRow);
    const int z = inputs.contains(u'Z') ? 1 << 2 * portCount : 0;
    if (groupRow == row::fastGroup) {
        // Here port "G" takes the place of "F".
        inputs += usedInputPorts(sistema);
        inputs.replace(u'G', u'F');
        outputs.replace(u'G', u'F');
    }
    return portMasks(inputs, outputs) | z;
}

} // namespace

QStringList pinNames(const Sistema61 &sistema) {
    QStringList names;
    for (int port = 0; port < portCount; ++port) {
        const QString bits = sistema.Interfaz(cell::portBits.cell + port, cell::portBits.row);
        if (bits.isEmpty())
            break;
        const QString suffix = sistema[inPairs(cell::portSuffixes, port)];
        for (const QString &bit : bits.split(u','))
            names += suffix + bit;
    }
    return names;
}

void Conformapuertos(Sistema61 &sistema) {
    const QStringList names = pinNames(sistema);
    for (int pin = 0; pin < pinNameCount; ++pin)
        sistema.Puertos(pin, names.value(pin));
    for (int pin = 0; pin < captionedPinCount; ++pin) {
        const QString &name = sistema.Puertos(pin);
        sistema.Variables(caption::placeOf(pin), caption::pins,
                          name.isEmpty() ? name : u"PORT"_s + name);
    }

    for (const int groupRow : scanGroups)
        sistema.Interfaz(group::ports, groupRow, decimal(groupMask(sistema, groupRow)));
    sistema.set(cell::fastAndNormalFilters, decimal(portMasks(sistema[cell::filteredFastPorts],
                                                              sistema[cell::filteredNormalPorts])));
    sistema.set(cell::slowFiltersAndShared,
                decimal(portMasks(sistema[cell::filteredSlowPorts], sistema[cell::sharedPorts])));
}

void Conformaanalogos(Sistema61 &sistema) {
    static const QString captions[] = {u"@__VARIABLE / VECTOR CONFIGURA DEL ADC_%1   !$/"_s,
                                       u" INTEGRACIONES / FORMATO DEL ADC_! ~%1"_s,
                                       u" VALOR MEDIDO DESDE EL ADC_%1"_s,
                                       u" VALOR A PRESENTAR PARA ADC_%1"_s};
    int cell = 0;
    for (int channel = 0; channel < converterChannelCount; ++channel) {
        const bool present = !sistema[inPairs(cell::converterChannels, channel)].isEmpty();
        for (const QString &text : captions)
            sistema.Variables(caption::placeOf(cell++), caption::converter,
                              present ? text.arg(channel) : QString());
    }
}

Cell filteredPortsOf(int groupRow) {
    return groupRow == row::normalGroup ? cell::filteredNormalPorts
           : groupRow == row::slowGroup ? cell::filteredSlowPorts
                                        : cell::filteredFastPorts;
}
