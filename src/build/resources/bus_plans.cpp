#include "build/resources/bus_plans.h"

#include "build/resources/port_settings.h"
#include "build/resources/scan_groups.h"
#include "platform/numbers.h"

#include <algorithm>
#include <cmath>

namespace {

constexpr int largestByte = 255;

int spiGroupRow(ServicePlan &plan) {
    for (const int groupRow : scanGroups) {
        if (!plan.sistema.Interfaz(group::communication, groupRow).contains(u'S'))
            continue;
        if (!isRunning(plan.sistema, groupRow))
            plan.refuse(needsOneRunningGroup, u"SPI"_s);
        return groupRow;
    }
    return 0;
}

void planSpiEmulator(ServicePlan &plan, PortSettings &settings) {
    settings.require(cell::spiClockPin);
    settings.require(cell::spiShiftRegister);
    if (!settings.isSet(cell::spiInputPin))
        settings.require(cell::spiOutputPin);
    plan.tell(u"spiShiftVariable"_s, settings.variable(cell::spiShiftRegister));
    settings.tellOutput(u"spiClock"_s, cell::spiClockPin, PortSettings::Level::High);
    settings.tellOutput(u"spiOutput"_s, cell::spiOutputPin, PortSettings::Level::Low);
    settings.tellPin(u"spiInput"_s, cell::spiInputPin);
}

/// Answers how many bytes a master moves in one turn.
int planSpiModule(ServicePlan &plan, PortSettings &settings, bool isMaster) {
    constexpr int master = 0x20, polarityAndPhase = 0x18, wiredOr = 0x04;
    plan.tell(u"spiControl"_s,
              isMaster * master + polarityAndPhase + settings.isOn(cell::spiWiredOr) * wiredOr);

    constexpr struct { int divider, bytesInTurn; } rates[] = {{2, 4}, {8, 2}, {32, 0}, {128, 0}};
    const int divider = settings.value(cell::spiRate, 2, 128, usualSpiDivider);
    int code = 0;
    while (rates[code].divider < divider)
        ++code;
    if (rates[code].divider != divider)
        settings.refuseValue(cell::spiRate);
    plan.tell(u"spiRateCode"_s, code);
    plan.tell(u"spiBytesInTurn"_s, rates[code].bytesInTurn);

    for (const QString &pin : {u"D1"_s, u"D2"_s, u"D3"_s})
        settings.claim(pin);
    if (!isMaster)
        settings.claim(u"D0"_s);
    return std::max(1, rates[code].bytesInTurn);
}

/// Answers the length of a frame.
int planSpiFrames(ServicePlan &plan, PortSettings &settings) {
    constexpr int longestBuffer = 127;
    const int received = settings.value(cell::spiReceiveLength, 0, longestBuffer);
    const int sent = settings.value(cell::spiTransmitLength, 0, longestBuffer);
    const bool addressed =
        settings.tellNumberOrVariable(u"spiAddress"_s, cell::spiAddress, cell::spiAddressRegister);
    const bool flagged = settings.flag(cell::spiControlFlag);
    plan.tell(u"spiReceived"_s, received);
    plan.tell(u"spiSent"_s, sent);
    plan.tell(u"spiAddressed"_s, addressed);
    plan.tell(u"spiFlag"_s, flagged);
    plan.tell(u"spiRestTurns"_s,
              std::max(1, settings.value(cell::spiRestoreCycles, 0, largestByte)));
    if (received + sent > 0)
        return std::max(received, sent) + addressed;
    if (addressed || flagged)
        plan.refuse(u"FALTA ASIGNAR LA LONGITUD DE UN BUFFER DEL SPI");
    return 0;
}

} // namespace

void planSpi(ServicePlan &plan) {
    const int groupRow = spiGroupRow(plan);
    plan.tell(u"spiGroup"_s, groupRow);
    plan.tell(u"spiInterrupts"_s, 0);
    if (groupRow == 0)
        return;

    PortSettings settings(plan, u"SPI"_s);
    const bool isMaster = settings.isOn(cell::spiMaster);
    const bool isEmulated = settings.isSet(cell::spiClockPin) || settings.isSet(cell::spiInputPin)
                            || settings.isSet(cell::spiOutputPin);
    const int frame = planSpiFrames(plan, settings);
    plan.tell(u"spiMaster"_s, isMaster);
    plan.tell(u"spiEmulated"_s, isEmulated);
    plan.tell(u"spiFrame"_s, frame);
    plan.tell(u"spiInterrupts"_s, !isMaster && frame > 0);
    if (isEmulated && (!isMaster || frame > 0))
        plan.refuse(u"EL EMULADOR DE SPI ES MAESTRO Y NO USA BUFFERS");
    if (frame > 0 && (hasRoutine(plan.sistema, 10) || hasRoutine(plan.sistema, 11)))
        plan.refuse(u"EL PUERTO YA USA LA INTERRUPCION DEL SPI");
    int bytesInTurn = 0;
    if (isEmulated)
        planSpiEmulator(plan, settings);
    else
        bytesInTurn = planSpiModule(plan, settings, isMaster);
    // Else tasks would part the frame, or find its first bytes beside the last ones of another. One
    // that is longer than any value may be parted: it would take too much memory and time twice.
    constexpr int longestApart = 32;
    plan.tell(u"spiHandsOver"_s, isMaster && frame > bytesInTurn && frame <= longestApart);
}

void planI2c(ServicePlan &plan) {
    PortSettings settings(plan, u"I2C"_s);
    const bool isOn =
        settings.isSet(cell::softwareI2cData) && settings.isSet(cell::softwareI2cClock);
    plan.tell(u"i2cOn"_s, isOn);
    if (!isOn)
        return;
    settings.tellPin(u"i2cData"_s, cell::softwareI2cData);
    settings.tellPin(u"i2cClock"_s, cell::softwareI2cClock);
    for (const Cell pin : {cell::softwareI2cData, cell::softwareI2cClock})
        plan.markPin(u"busPins"_s, right(settings.text(pin), 2));
    for (const Cell flag : {cell::softwareI2cWrite, cell::softwareI2cRead}) {
        settings.require(flag);
        settings.flag(flag);
    }

    constexpr int extendedBus = 1, extendedRam = 2;
    const int mode = settings.value(cell::softwareI2cMode, 0, extendedBus + extendedRam);
    plan.tell(u"i2cExtended"_s, mode & extendedBus);
    plan.tell(u"i2cShortRam"_s, !(mode & extendedRam));

    constexpr double patience = 0.02, shortestLow = 4.7e-6; // seconds
    constexpr int fewestTries = 3, cyclesOfLow = 12;
    const double calls = std::ceil(patience * number(plan.sistema[cell::scanFrequency]));
    const double low = std::ceil(shortestLow * number(plan.sistema[cell::busFrequency]));
    plan.tell(u"i2cTries"_s, int(std::clamp<double>(calls, fewestTries, largestByte)));
    plan.tell(u"i2cPause"_s, std::max(0, int(low) - cyclesOfLow));
}

void planNrz(ServicePlan &plan) {
    PortSettings settings(plan, u"NRZ"_s);
    const bool receives = settings.isSet(cell::frameInputPin);
    const bool sends = settings.isSet(cell::frameOutputPin);
    plan.tell(u"nrzOn"_s, receives || sends);
    plan.tell(u"nrzOutput"_s, QString());
    if (!receives && !sends)
        return;
    settings.tellPin(u"nrzInput"_s, cell::frameInputPin);
    settings.tellOutput(u"nrzOutput"_s, cell::frameOutputPin, PortSettings::Level::High);
    const QString counter = settings.variable(cell::frameCounter);
    plan.tell(u"nrzCounter"_s, counter);
    plan.tell(u"nrzSum"_s, settings.variable(cell::frameSum));
    if (receives) {
        const auto [label, length] = settings.storage(cell::frameInputStart);
        const int most = std::clamp(length, 1, largestByte);
        plan.tell(u"nrzReceived"_s, label);
        plan.tell(u"nrzReceivedCount"_s, settings.value(cell::frameInputLength, 1, most, most));
    }
    if (sends) {
        const auto [label, length] = settings.storage(cell::frameOutputStart);
        plan.tell(u"nrzSent"_s, label);
        plan.tell(u"nrzSentLength"_s, std::min(length, largestByte));
        plan.tell(u"nrzSentCount"_s, settings.variable(cell::frameOutputLength));
        plan.tell(u"nrzSentPlace"_s, receives ? u"NRZLUGAR_"_s : counter);
    }
}
