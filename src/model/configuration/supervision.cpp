#include "model/configuration/supervision.h"

#include "model/configuration/letter_lists.h"
#include "model/configuration/sistema61.h"
#include "platform/numbers.h"
#include "platform/text.h"

#include <algorithm>

StartChecks StartChecks::parse(QString text) {
    StartChecks checks{.lowPower = text.contains(u'L'), .powerOnReset = text.contains(u'P')};
    checks.integrityBytes = std::clamp(wholeNumber(text.remove(u'L').remove(u'P')), 0, mostBytes);
    return checks;
}

QString StartChecks::text() const {
    return (integrityBytes > 0 ? decimal(integrityBytes) : QString())
           + (lowPower ? u"L"_s : QString()) + (powerOnReset ? u"P"_s : QString());
}

void watchLowVoltage(Sistema61 &sistema, const QString &pin, std::optional<int> groupRow) {
    sistema.set(cell::lowVoltageBit, groupRow ? pin : QString());
    for (const int each : {row::fastGroup, row::normalGroup, row::slowGroup}) {
        QStringList ports = sistema.Interfaz(group::inputPorts, each)
                                .remove(lowVoltagePort) // "D,Z" or "ZD"
                                .split(u',', Qt::SkipEmptyParts);
        if (each == groupRow && !pin.isEmpty())
            ports.append(lowVoltagePort);
        sistema.Interfaz(group::inputPorts, each, ports.join(u','));
    }
}
