#include "build/templates/service_plans.h"

#include "build/resources/bus_plans.h"
#include "build/resources/converter_plan.h"
#include "build/resources/display_plan.h"
#include "build/resources/flash_plan.h"
#include "build/resources/keypad_plan.h"
#include "build/resources/pin_plan.h"
#include "build/resources/port_settings.h"
#include "build/resources/ports.h"
#include "build/resources/scan_groups.h"
#include "build/resources/serial.h"
#include "build/resources/serial_plan.h"
#include "build/resources/timer_plan.h"
#include "build/resources/vectors.h"
#include "build/templates/data_table.h"
#include "model/configuration/chip_timers.h"
#include "model/configuration/symbol_areas.h"
#include "platform/numbers.h"

#include <QRegularExpression>

namespace {

constexpr int mostOfByte = 0xFF, mostOfWord = 0xFFFF;

void checkConfigRegisters(ServicePlan &plan) {
    static const QRegularExpression eightBits(u"^[01]{8}$"_s);
    for (const Cell place : {cell::configRegister1, cell::configRegister2})
        if (const QString bits = plan.sistema[place];
            !bits.isEmpty() && !eightBits.match(bits).hasMatch())
            plan.refuse(u"LOS REGISTROS CONFIG SE ESCRIBEN CON OCHO DIGITOS BINARIOS", bits);
}

/// "16:Hola" or "(00A0):", an external address.
bool isFlashPlaceClear(const QString &data) {
    static const QRegularExpression address(u"^\\([0-9A-Fa-f]{1,4}\\)$"_s);
    const QString length = data.left(std::max<qsizetype>(data.indexOf(u':'), 0));
    return trim(length).isEmpty() || bytesOfLength(length) == wholeNumber(length)
           || address.match(length).hasMatch();
}

/// What is not understood would be an array that is too short, or the address 0.
void checkVectors(ServicePlan &plan) {
    const auto check = [&plan](const Symbol &vector, bool isClear) {
        if (!vector.name.isEmpty() && !isClear)
            plan.refuse(u"LA LONGITUD DE %1 NO ES VALIDA"_s.arg(vector.name),
                        vector.companion.section(u':', 0, 0));
    };
    for (const Symbol &vector : symbolsOf(plan.sistema, SymbolArea::Vectors))
        check(vector, trim(vector.companion).isEmpty() || bytesOfLength(vector.companion));
    for (int entry = 0; entry < Capacidadsimbolos(SymbolArea::Flash); ++entry) {
        const Symbol vector = symbolAt(plan.sistema, SymbolArea::Flash, entry);
        check(vector, isFlashPlaceClear(vector.companion));
    }
}

void checkMemory(ServicePlan &plan) {
    PortSettings settings(plan, u"MEMORIA"_s);
    settings.value(cell::ramOffset, 0, mostOfWord);
    settings.value(cell::stackLength, 0, mostOfWord);
    // Two letters may stand behind this number, or alone.
    static const QRegularExpression others(u"[^0-9LP ]"_s);
    if (const QString checks = plan.sistema[cell::integrityBytes];
        checks.contains(others) || wholeNumber(checks) > mostOfByte)
        settings.refuseValue(cell::integrityBytes);
}

/// Settings that the plans read as numbers, up to the largest one, and the service that needs them.
constexpr int always = -1, mostChoices = 9;
constexpr struct {
    int service;
    Cell place;
    int most;
} figures[] = {
    {always, cell::startDelay, mostOfWord},
    {always, cell::outputDelay, mostOfByte},
    {always, cell::onlineProgramming, mostChoices},
    {always, cell::flashEraseCycles, mostOfByte},
    {always, cell::flashWriteCycles, mostOfByte},
    {always, timerCell(timer::prescaler, 1), mostOfByte},
    {always, timerCell(timer::prescaler, 2), mostOfByte},
    {group::keypad, cell::keyDelay, mostOfWord},
    {group::keypad, cell::keyFrequency, mostOfWord},
    {group::keypad, cell::keyScanLogic, 1},
    {group::keypad, cell::keyReturnPullUps, 1},
    {group::keypad, cell::keyReturnLogic, 1},
    {group::display, cell::displayRefresh, 1},
    {group::display, cell::displayDataLogic, 1},
    {group::display, cell::displayScanLogic, 1},
    {group::display, cell::displayPointBit, 7},
    {group::display, cell::segmentBase, mostOfByte},
};

/// A word would be 0: "SI" would switch off what the user wants. So would "1 SI" where there are
/// only two choices.
void checkFigures(ServicePlan &plan) {
    PortSettings settings(plan, {});
    const auto check = [&settings](Cell place, int most) {
        const QString text = settings.text(place);
        if (settings.isSet(place) && (!text.front().isDigit() || (most == 1 && text.size() > 1)))
            settings.refuseValue(place);
        settings.value(place, 0, most);
    };
    for (const auto &[service, place, most] : figures)
        if (service == always || someGroupServes(plan.sistema, service))
            check(place, most);
    for (const int mark : {group::timing, group::converter, group::serialPort, group::display,
                           group::keypad, group::flash})
        for (const int groupRow : scanGroups)
            check({mark, groupRow}, mostChoices);
}

/// "A,B". A word would leave a button without its filter.
void checkPortLists(ServicePlan &plan) {
    static const QRegularExpression otherLetters(u"[G-Y]"_s); // Z watches the supply
    PortSettings settings(plan, {});
    QList<Cell> lists{cell::filteredFastPorts, cell::filteredNormalPorts, cell::filteredSlowPorts};
    for (const int groupRow : scanGroups)
        lists += {{group::inputPorts, groupRow}, {group::outputPorts, groupRow}};
    for (const Cell list : std::as_const(lists))
        if (settings.text(list).contains(otherLetters))
            settings.refuseValue(list);
}

/// The bootloader has the pins of the serial port, unless the program uses that port itself.
void claimBootloaderPins(ServicePlan &plan) {
    const auto isOn = [&plan](const QString &figure) {
        return number(plan.prepared.figures.value(figure)) != 0;
    };
    if (number(plan.sistema[cell::onlineProgramming]) != serial::programsTheChip
        || isOn(u"serialGroup"_s) || isOn(u"displayOnSci"_s))
        return;
    for (const QString &pin : {u"E0"_s, u"E1"_s}) {
        if (!plan.isFree(pin, PinUse::Analog))
            plan.refuse(u"LOS PINES E0 Y E1 SON DEL BOOTLOADER. USE OTROS O CAMBIE EL MODO DE "
                        "PROGRAMACION EN LINEA");
        plan.claim(pin, PinUse::Analog);
    }
}

/// Of two that want a pin, the later one is refused.
constexpr void (*planners[])(ServicePlan &) = {
    checkConfigRegisters, planPins,    planClocks,   planTimers,     planConverter, planFlash,
    planSerialPort,       planSpi,     planI2c,      planNrz,        planDisplay,   planKeypad,
    claimBootloaderPins,  checkMemory, checkFigures, checkPortLists, checkVectors};

void runPlanners(ServicePlan &plan) {
    for (const auto planner : planners)
        planner(plan);
}

struct Conflicts {
    QStringList pins;
    QString timers; ///< the objection

    static Conflicts of(Sistema61 sistema) {
        Prepared prepared;
        ServicePlan timers(sistema, prepared, {}), all(sistema, prepared, {});
        planTimers(timers);
        runPlanners(all);
        return {all.pinsWithTwoUses(), timers.refusal()};
    }
};

} // namespace

QString newConflict(const Sistema61 &before, const Sistema61 &after) {
    const Conflicts known = Conflicts::of(before), found = Conflicts::of(after);
    for (const QString &pin : found.pins)
        if (!known.pins.contains(pin))
            return u"%1 (%2)"_s.arg(pinInUse, pin);
    return found.timers == known.timers ? QString() : found.timers;
}

QList<FlashArray> flashArraysOf(const Sistema61 &sistema) {
    QList<FlashArray> arrays;
    for (int entry = 0; entry < Capacidadsimbolos(SymbolArea::Flash); ++entry)
        if (const auto [name, data] = symbolAt(sistema, SymbolArea::Flash, entry);
            !name.isEmpty() && !data.startsWith(u'('))
            arrays.append({name, bytesOfTable(data)});
    return arrays;
}

QString planServices(BuildContext &context) {
    ServicePlan plan(context.sistema, context.prepared, flashArraysOf(context.sistema));
    runPlanners(plan);
    return plan.refusal();
}

QStringList unusedPins(Sistema61 sistema) {
    Prepared prepared; // without the names of a build: what they would refuse does not count here
    ServicePlan plan(sistema, prepared, flashArraysOf(sistema));
    runPlanners(plan);
    QStringList pins;
    for (const Port &port : portsOf(sistema))
        for (const PortPin &pin : port.pins)
            if (const QString name = port.suffix + pin.bit; plan.isFree(name, PinUse::Analog))
                pins += name;
    return pins;
}
