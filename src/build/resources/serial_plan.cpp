#include "build/resources/serial_plan.h"

#include "build/resources/scan_groups.h"
#include "build/resources/serial.h"
#include "build/resources/serial_frame_plan.h"
#include "build/resources/serial_times.h"
#include "model/configuration/symbol_areas.h"
#include "platform/numbers.h"

#include <algorithm>
#include <cmath>

namespace {

class SerialPlanner {
public:
    SerialPlanner(ServicePlan &plan, int groupRow)
        : m_plan(plan), m_sistema(plan.sistema), m_settings(plan, u"SERIAL SCI"_s) {
        m_traffic.groupRow = groupRow;
    }

    void run() {
        planTraffic();
        m_frames = planSerialFrames(m_plan, m_traffic);
        planBuffers();
        planOrders();
        planRegisters();
        planSerialTimes(m_plan, m_traffic, checkedCharacterTime());
        planPinsAndVectors();
    }

private:
    template<class Figure>
    void tell(QStringView name, const Figure &figure) {
        m_plan.tell(u"serial"_s + name.toString(), figure);
    }

    void planTraffic() {
        readMark();
        m_traffic.isDuplex = m_settings.isOn(cell::serialDuplex);
        const int mode = m_settings.value(cell::serialMode, 0, 3, serial::binary);
        m_traffic.isHexadecimal = !(mode & serial::binary);
        m_traffic.controlsFlow = mode & serial::flowControl;
        m_traffic.hasTransceiver = m_settings.isSet(cell::serialControlPin);
        m_traffic.isMaster = m_settings.isSet(cell::serialPolledStation);
        m_traffic.dataBits = wholeNumber(m_settings.text(cell::serialDataBits));
        m_traffic.hasParity = m_settings.isSet(cell::serialParityFlag);

        tell(u"Receives", m_traffic.receives);
        tell(u"Sends", m_traffic.sends);
        tell(u"Free", m_traffic.hasFreeFrames);
        tell(u"TakesTurns", m_traffic.takesTurns());
        tell(u"Asks", m_traffic.asks());
        // Behind a transceiver that sends, the line is open and may look like a break.
        const bool mayHearItself = m_traffic.takesTurns() && !m_traffic.controlsFlow;
        tell(u"DeafMeanwhile", mayHearItself && m_traffic.hasTransceiver);
        tell(u"DropsEcho", mayHearItself && !m_traffic.hasTransceiver);
    }

    void readMark() {
        constexpr int everyBit = serial::receives | serial::sends | serial::freeFrames;
        const Cell place{group::serialPort, m_traffic.groupRow};
        const int mark = m_settings.value(place, 1, everyBit);
        if (mark == serial::freeFrames)
            m_settings.refuseValue(place);
        m_traffic.receives = mark & serial::receives;
        m_traffic.sends = mark & serial::sends;
        m_traffic.hasFreeFrames = mark & serial::freeFrames;
    }

    void planBuffers() {
        const auto length = [this](Cell place) {
            return m_settings.value(place, serial::shortestBuffer, 127, serial::shortestBuffer);
        };
        const bool isShared = m_settings.isOn(cell::serialSharedBuffer) && m_traffic.goesBothWays();
        if (isShared && m_traffic.isDuplex)
            m_plan.refuse(u"UN SOLO BUFFER NO PUEDE RECIBIR Y TRANSMITIR A LA VEZ");
        const int received = m_traffic.receives ? length(cell::serialReceiveLength) : 0;
        tell(u"Shared", isShared);
        m_plan.tell(u"receivedLength"_s, received);
        m_plan.tell(u"sentLength"_s, isShared          ? received
                                     : m_traffic.sends ? length(cell::serialTransmitLength)
                                                       : 0);
        // A computer sends what its port has taken already, and the XOFF needs some time as well.
        constexpr int sentInSpiteOfXoff = 16 + 4;
        // A frame that an XOFF may have stopped goes on behind the XON, and so may join another
        // one.
        constexpr int unstopped = 6;
        // Only bare data can be parted, or wait behind others.
        const bool isBare = m_traffic.hasFreeFrames && m_frames.received.isBareData();
        m_plan.tell(u"receivedUnstopped"_s, unstopped);
        m_plan.tell(u"receivedSpare"_s,
                    m_traffic.controlsFlow && isBare ? unstopped + sentInSpiteOfXoff : 0);
    }

    void planOrders() {
        const int orders = m_settings.value(cell::serialCommands, 0, 3);
        int bytes = 0;
        for (const Symbol &variable : symbolsOf(m_sistema, SymbolArea::Variables))
            bytes += wholeNumber(variable.name);
        tell(u"Orders", orders);
        tell(u"VariableBytes", bytes);
        if (orders == 0)
            return;
        const auto carriesOrders = [](const SerialFrame &frame) {
            return frame.has(SerialFrame::Kind::Data)
                   && std::min({frame.addressField, frame.countField, frame.functionField}) >= 0;
        };
        if (!carriesOrders(m_frames.received))
            refuseFrameTable(m_plan, row::serialReceive);
        if (!carriesOrders(m_frames.sent))
            refuseFrameTable(m_plan, row::serialTransmit);
        if (m_traffic.isMaster) // it would obey the answers
            m_settings.refuseValue(cell::serialCommands);
    }

    void planRegisters() {
        constexpr int enabled = 0x40, nineBits = 0x10, withParity = 0x02, oddParity = 0x01;
        constexpr int transmitter = 0x08, receiver = 0x24, firstInterrupt = 0x80;
        const bool parity = m_traffic.hasParity;
        const int bits = m_traffic.dataBits + parity;
        if (bits != 8 && bits != 9)
            m_plan.refuse(
                u"EL PUERTO SERIAL ADMITE 7 BITS CON PARIDAD, 8 BITS, O 9 BITS SIN PARIDAD");
        const bool odd = parity && !m_settings.isOn(cell::serialParity);
        tell(u"DataBits", m_traffic.dataBits);
        tell(u"Parity", parity);
        tell(u"Control1", enabled + (bits == 9) * nineBits + parity * withParity + odd * oddParity);
        tell(u"Control2", m_traffic.controlsFlow
                              ? transmitter + receiver + firstInterrupt
                              : m_traffic.sends * transmitter + m_traffic.receives * receiver);
        tell(u"RateVariable", m_settings.variable(cell::serialRateRegister));
    }

    /// In seconds. Refuses a rate that the module misses, or that leaves the program too few
    /// cycles.
    double checkedCharacterTime() {
        constexpr double largestError = 0.03, fewestCycles = 600, roundingOfOscillator = 4;
        const double bus = number(m_sistema[cell::busFrequency]);
        const double crystal = number(m_sistema[cell::crystal]);
        const bool fromBus = m_sistema[cell::configRegister2].endsWith(u'1');
        const bool multiplies =
            std::abs(number(m_sistema[cell::oscillator]) - crystal) >= roundingOfOscillator;
        const double rate = (fromBus ? bus : crystal)
                            / serial::clocksInBit(wholeNumber(m_sistema[cell::serialDivider]));
        const double time = m_traffic.bitsOfCharacter() / std::max(rate, 1.0);
        if (std::abs(rate / number(m_sistema[cell::serialRate]) - 1) > largestError
            || time * bus < fewestCycles * (m_frames.hasCrc() ? 2 : 1) || (!fromBus && multiplies))
            m_plan.refuse(u"LA VELOCIDAD DEL PUERTO SERIAL NO SE LOGRA CON ESTE RELOJ");
        return time;
    }

    void planPinsAndVectors() {
        for (const QString &pin : {u"E0"_s, u"E1"_s})
            m_settings.claim(pin);
        m_settings.tellOutput(u"serialPin"_s, cell::serialControlPin, PortSettings::Level::Low);
        if (number(m_sistema[cell::serialPinShared]) != 0)
            m_plan.refuse(u"ESTE MICROCONTROLADOR NO PUEDE RECIBIR POR EL PIN TXD");
        for (const int vector : {12, 13, 14})
            if (hasRoutine(m_sistema, vector))
                m_plan.refuse(u"EL PUERTO YA USA LA INTERRUPCION DEL SCI");
    }

    ServicePlan &m_plan;
    Sistema61 &m_sistema;
    PortSettings m_settings;
    SerialTraffic m_traffic;
    SerialFrames m_frames;
};

} // namespace

void planSerialPort(ServicePlan &plan) {
    const Sistema61 &sistema = plan.sistema;
    for (const int groupRow : scanGroups)
        if (const Cell mark{group::serialPort, groupRow}; number(sistema[mark]) == 0)
            PortSettings(plan, {}).value(mark, 0, 0);
    const std::optional<int> groupRow = plan.groupOf(group::serialPort, u"SERIAL SCI"_s);
    plan.tell(u"serialGroup"_s, groupRow.value_or(0));
    plan.tell(u"serialPin"_s, QString());
    plan.tell(u"serialSilenceApart"_s, 0);
    if (number(sistema[cell::serialPortsExchanged]) != 0
        && !sistema[cell::communicationPorts].contains(u'C'))
        plan.refuse(onlyOneSerialPort);
    if (groupRow)
        SerialPlanner(plan, *groupRow).run();
}
