#include "build/resources/service_plan.h"

#include "build/resources/ports.h"
#include "build/resources/scan_groups.h"
#include "platform/numbers.h"

#include <QRegularExpression>

#include <algorithm>

namespace {

bool goTogether(PinUse one, PinUse other) {
    const auto [weaker, stronger] = std::minmax(one, other);
    switch (stronger) {
    case PinUse::Read:
    case PinUse::Signal:
    case PinUse::Input:
        return true;
    case PinUse::Pulses:
        return weaker <= PinUse::Signal;
    case PinUse::Output:
        return weaker == PinUse::Read;
    default:
        return false;
    }
}

} // namespace

ServicePlan::ServicePlan(Sistema61 &configuration, Prepared &preparation,
                         const QList<FlashArray> &flashArrays)
    : sistema(configuration),
      aliases(preparation.aliases),
      prepared(preparation),
      arrays(flashArrays),
      m_figures(preparation.figures) {
    m_figures.clear();
    static const QRegularExpression nameOfPin(u"^[A-Z][0-7]$"_s); // a damaged program has others
    for (const Port &port : portsOf(sistema))
        for (const PortPin &pin : port.pins)
            if (const QString name = port.suffix + pin.bit; name.contains(nameOfPin))
                m_pins.insert(name, {});
}

void ServicePlan::tell(const QString &name, const QString &text) {
    m_figures.insert(name, text);
}

void ServicePlan::tell(const QString &name, int value) {
    tell(name, decimal(value));
}

void ServicePlan::markPin(const QString &masks, const QString &pin) {
    if (!hasPin(pin))
        return;
    const QString name = masks + pin.front();
    tell(name, wholeNumber(m_figures.value(name)) | 1 << pin.back().digitValue());
}

void ServicePlan::refuse(QStringView text, const QString &subject) {
    if (m_refusal.isEmpty())
        m_refusal = subject.isEmpty() ? text.toString() : u"%1 (%2)"_s.arg(text, subject);
}

bool ServicePlan::isFree(const QString &pin, PinUse use) const {
    return hasPin(pin) && std::ranges::all_of(m_pins[pin], [use](PinUse other) {
               return goTogether(use, other);
           });
}

void ServicePlan::claim(const QString &pin, PinUse use) {
    if (isFree(pin, use)) {
        m_pins[pin].append(use);
    } else if (hasPin(pin)) {
        m_pinsWithTwoUses += pin;
        refuse(pinInUse, pin);
    } else {
        refuse(noSuchPin, pin);
    }
}

std::optional<int> ServicePlan::groupOf(int markCell, const QString &service) {
    std::optional<int> found;
    for (const int groupRow : scanGroups) {
        const QString mark = trim(sistema.Interfaz(markCell, groupRow));
        // The time base begins its mark with the clock of the pulses, which may be none. The trace
        // takes any mark.
        const bool takesText = markCell == group::timing || markCell == group::tracing;
        if (takesText ? mark.isEmpty() : number(mark) == 0)
            continue;
        if (found || !isRunning(sistema, groupRow))
            refuse(needsOneRunningGroup, service);
        found = groupRow;
    }
    return found;
}

bool hasRoutine(const Sistema61 &sistema, int vector) {
    const QString routine = sistema.Interfaz(vector, row::interruptVectors);
    return !routine.isEmpty() && !routine.startsWith(u"__NO");
}

bool servesInterrupt(const Sistema61 &sistema, const QString &routine) {
    for (int vector = 1; vector < listLength; ++vector)
        if (sistema.Interfaz(vector, row::interruptVectors) == routine)
            return !routine.isEmpty();
    return false;
}
