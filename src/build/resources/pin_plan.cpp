#include "build/resources/pin_plan.h"

#include "build/resources/ports.h"
#include "build/resources/scan_groups.h"
#include "model/configuration/chip_timers.h"
#include "platform/numbers.h"

#include <algorithm>

namespace {

/// What the rows of the pins say about one.
struct PinSettings {
    bool isInput, isOutput, pullsUp;
    bool negatesInput, negatesOutput, startsAtOne;

    static PinSettings of(const Sistema61 &sistema, int pin) {
        constexpr int pullUp = 1, firstOutputNature = 2;
        const auto isNamed = [&](int row) { return !sistema.Interfaz(pin, row).isEmpty(); };
        const int nature = wholeNumber(sistema.Interfaz(pin, row::pinNatures));
        const bool output = isNamed(row::outputs) || nature >= firstOutputNature;
        return {isNamed(row::inputLevels) || isNamed(row::inputRises) || isNamed(row::inputFalls),
                output,
                bool(nature & pullUp),
                hasOption(sistema, pin, NegatesInput),
                output && hasOption(sistema, pin, NegatesOutput),
                output && hasOption(sistema, pin, StartsAtOne)};
    }
};

/// Its pull-up would switch it on from the reset until it is an output: it has to wait until then.
/// (A button that was there once leaves its pull-up.)
bool isSwitchedOnByPullUp(const PinSettings &pin) {
    return pin.pullsUp && pin.isOutput && !pin.isInput && pin.startsAtOne == pin.negatesOutput;
}

bool isInAGroup(const Sistema61 &sistema, int bit) {
    return std::ranges::any_of(scanGroups, [&](int groupRow) {
        return isRunning(sistema, groupRow)
               && wholeNumber(sistema.Interfaz(group::ports, groupRow)) >> bit & 1;
    });
}

void planPin(ServicePlan &plan, const Port &port, const QString &name, const PinSettings &pin) {
    const bool isButton = pin.pullsUp && !pin.isOutput;
    if (pin.isInput)
        plan.claim(name, isButton ? PinUse::Input : PinUse::Read);
    if (pin.isOutput)
        plan.claim(name, PinUse::Output);
    if (pin.pullsUp && plan.sistema[inRows(cell::pullUpAddress, port.number)].isEmpty())
        plan.refuse(u"LOS PUERTOS B Y E NO TIENEN PULL UP", name);
    if ((pin.isInput && pin.negatesInput && !isScannedInput(plan.sistema, port.number))
        || (pin.negatesOutput && !isScannedOutput(plan.sistema, port.number)))
        plan.refuse(needsScannedPort, name);
}

void planPort(ServicePlan &plan, const Port &port) {
    int negatedInputs = 0, negatedOutputs = 0, outputsAtOne = 0, latePullUps = 0;
    for (const PortPin &pin : port.pins) {
        const PinSettings settings = PinSettings::of(plan.sistema, pin.number);
        planPin(plan, port, port.suffix + pin.bit, settings);
        const int bit = wholeNumber(pin.bit);
        negatedInputs |= settings.negatesInput << bit;
        negatedOutputs |= settings.negatesOutput << bit;
        outputsAtOne |= settings.startsAtOne << bit;
        latePullUps |= isSwitchedOnByPullUp(settings) << bit;
    }
    plan.tell(u"negatedInputs"_s + port.suffix, negatedInputs);
    plan.tell(u"negatedOutputs"_s + port.suffix, negatedOutputs);
    plan.tell(u"outputsAtOne"_s + port.suffix, outputsAtOne);
    plan.tell(u"latePullUps"_s + port.suffix, latePullUps);
    plan.tell(u"serviceOutputs"_s + port.suffix, 0);
    plan.tell(u"busPins"_s + port.suffix, 0);
    plan.tell(u"servicePullUps"_s + port.suffix, 0);
}

void refuseNamesWithoutPin(ServicePlan &plan, int pins) {
    for (int pin = pins; pin < Port::mostPins; ++pin)
        for (const PinKind &kind : pinKinds)
            if (const QString name = plan.sistema.Interfaz(pin, kind.row); !name.isEmpty())
                plan.refuse(noSuchPin, name);
}

void claimSystemPins(ServicePlan &plan) {
    const Sistema61 &sistema = plan.sistema;
    const auto claim = [&plan](const QString &pin, PinUse use) {
        if (pin != u"IRQ" || use > PinUse::Input)
            plan.claim(right(pin, 2), use);
    };
    const Sampler sampler = presentSampler(sistema);
    if (sampler == Sampler::RisingEdge || sampler == Sampler::FallingEdge)
        claim(argumentOfSampler(sistema), PinUse::Signal);
    if (!sistema[cell::lowVoltageBit].isEmpty())
        claim(sistema[cell::lowVoltageBit], PinUse::Input);
    if (!sistema[cell::tracePin].isEmpty() && plan.groupOf(group::tracing, u"TRAZADO"_s))
        claim(sistema[cell::tracePin], PinUse::Line);
}

} // namespace

bool isScannedInput(const Sistema61 &sistema, int port) {
    return isInAGroup(sistema, port);
}

bool isScannedOutput(const Sistema61 &sistema, int port) {
    return isInAGroup(sistema, portCount + port);
}

void planPins(ServicePlan &plan) {
    int pins = 0;
    for (const Port &port : portsOf(plan.sistema)) {
        planPort(plan, port);
        pins += int(port.pins.size());
        if (port.pins.isEmpty()
            && (isScannedInput(plan.sistema, port.number)
                || isScannedOutput(plan.sistema, port.number)))
            plan.refuse(noSuchPin, QChar(u'A' + port.number));
    }
    refuseNamesWithoutPin(plan, pins);
    claimSystemPins(plan);
}
