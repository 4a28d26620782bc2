#include "build/resources/serial_plan.h"

#include "build/resources/scan_groups.h"
#include "build/resources/scan_tasks.h"
#include "build/resources/serial.h"
#include "build/resources/serial_frames.h"
#include "model/configuration/symbol_areas.h"
#include "platform/numbers.h"

#include <QRegularExpression>

#include <algorithm>
#include <cmath>

namespace {

class SerialPlanner {
public:
    SerialPlanner(ServicePlan &plan, int groupRow)
        : m_plan(plan),
          m_sistema(plan.sistema),
          m_settings(plan, u"SERIAL SCI"_s),
          m_mark{group::serialPort, groupRow},
          m_turnsInSecond(turnsInSecond(m_sistema, groupRow)) {}

    void run() {
        planDirections();
        planCharacters();
        planCheck();
        planFrames();
        checkLimits();
        planBuffers();
        planOrders();
        planFormat();
        planTimes();
        planPinsAndVectors();
    }

private:
    static constexpr int lastByte = 255, lrc = 1, crc = 2;
    static constexpr double silentCharacters = 3.5; ///< behind a frame

    template<class Figure>
    void tell(QStringView name, const Figure &figure) {
        m_plan.tell(u"serial"_s + name.toString(), figure);
    }
    bool bothDirections() const { return m_receives && m_sends; }

    void planDirections() {
        constexpr int lastMark = 7;
        const int mark = m_settings.value(m_mark, 1, lastMark);
        if (mark == serial::freeFrames)
            m_settings.refuseValue(m_mark);
        m_receives = mark & serial::receives;
        m_sends = mark & serial::sends;
        m_isFree = mark & serial::freeFrames;
        m_isDuplex = m_settings.isOn(cell::serialDuplex);
        tell(u"Receives", m_receives);
        tell(u"Sends", m_sends);
        tell(u"Free", m_isFree);
        tell(u"TakesTurns", bothDirections() && !m_isDuplex);
    }

    void planCharacters() {
        const int mode = m_settings.value(cell::serialMode, 0, 3, serial::binary);
        m_rules.isHexadecimal = !(mode & serial::binary);
        m_controlsFlow = mode & serial::flowControl;
        m_rules.xon = character(cell::serialXon);
        m_rules.xoff = character(cell::serialXoff);
        if (m_controlsFlow && m_rules.xon == m_rules.xoff)
            m_settings.refuseValue(cell::serialXoff);
        m_change = m_rules.isHexadecimal ? character(cell::serialModeCharacter) : 0;
        tell(u"Ascii", m_rules.isHexadecimal);
        tell(u"Change", m_change);
        tell(u"Flow", m_controlsFlow);
        tell(u"Xon", m_rules.xon);
        tell(u"Xoff", m_rules.xoff);

        const qsizetype limits = m_isFree && !serial::hasFrameTables(m_sistema)
                                     ? serial::frameEntries(m_sistema, row::serialReceive).size()
                                     : 0;
        const auto limit = [&](Cell place) { return place.cell < limits ? character(place) : 0; };
        m_smallest = limit(cell::serialSmallest);
        m_largest = limit(cell::serialLargest) > 0 ? limit(cell::serialLargest) : lastByte;
        if (m_smallest > m_largest)
            m_settings.refuseValue(cell::serialSmallest);
        tell(u"Smallest", m_smallest);
        tell(u"Largest", m_largest);
    }

    int character(Cell place) { return m_settings.value(place, 0, lastByte); }

    void planCheck() {
        static const QRegularExpression sixteenBits(u"^[01]{16}$"_s);
        const QString text = m_settings.text(cell::serialCheck);
        int polynomial = 0;
        if (text.contains(sixteenBits))
            for (const QChar digit : text)
                polynomial = 2 * polynomial + digit.digitValue();
        else
            m_settings.value(cell::serialCheck, 0, 0);
        m_check = polynomial > 0 ? crc : lrc;
        tell(u"Polynomial", polynomial);
    }

    SerialFrame frameOf(int row) {
        if (m_isFree)
            return freeFrame(m_rules.hasIdentity, m_settings.isSet(cell::serialCheck));
        const std::optional<SerialFrame> frame = tableFrame(m_settings, row, m_rules);
        if (!frame)
            refuseTable(row);
        return frame.value_or(SerialFrame());
    }

    void refuseTable(int row) {
        m_plan.refuse(u"REVISE LA TABLA DE %1 DEL PUERTO SERIAL"_s.arg(
            row == row::serialReceive ? u"RECEPCION"_s : u"TRANSMISION"_s));
    }

    void planFrames() {
        if (m_isFree && serial::hasFrameTables(m_sistema))
            m_plan.refuse(u"EL PUERTO SERIAL ESTA MARCADO PARA TRAMAS LIBRES, Y TIENE TABLAS: "
                          "MARQUE 1, 2 O 3, O BORRELAS");
        m_rules.hasIdentity = m_settings.tellNumberOrVariable(
            u"serialIdentity"_s, cell::serialIdentity, cell::serialIdentityRegister);
        if (m_settings.isSet(cell::serialPolledStation)) {
            m_rules.hasIdentity = true;
            tell(u"Identity", m_settings.variable(cell::serialPolledStation));
        }
        if (m_receives)
            m_received = frameOf(row::serialReceive);
        if (m_sends)
            m_sent = frameOf(row::serialTransmit);
        if (m_isFree && !serial::endsTable(m_settings.text(cell::serialFinalCharacter)))
            m_sent.steps.append(
                {SerialFrame::Kind::Literal, character(cell::serialFinalCharacter)});

        if (!m_received.has(SerialFrame::Kind::Check) && !m_sent.has(SerialFrame::Kind::Check))
            m_check = 0;
        tell(u"Check", m_check);
        tellFrame(m_plan, u"received"_s, m_received, m_check);
        tellFrame(m_plan, u"sent"_s, m_sent, m_check);

        const bool checksBinary = m_check > 0 && (!m_rules.isHexadecimal || m_change > 0);
        if (m_controlsFlow
            && (m_settings.isSet(cell::serialControlPin) || checksBinary
                || hasFlowCharacters(m_received) || hasFlowCharacters(m_sent)))
            m_plan.refuse(u"XON / XOFF NO SIRVE CON ESTAS TRAMAS NI CON PIN DE CONTROL");
        checkIdentity();
        const bool hasWords = m_received.hasWords || m_sent.hasWords;
        if (dataBits() == 7 && !m_rules.isHexadecimal && (m_check > 0 || hasWords))
            m_plan.refuse(u"CON 7 BITS, LA DETECCION Y LOS ENTEROS SOLO VIAJAN COMO ASCII");
    }

    bool isFlowCharacter(int code) const { return code == m_rules.xon || code == m_rules.xoff; }

    bool hasFlowCharacters(const SerialFrame &frame) const {
        using Kind = SerialFrame::Kind;
        return std::ranges::any_of(frame.steps, [this](const SerialFrame::Step &step) {
            return (step.kind == Kind::Literal || step.kind == Kind::Ending)
                   && isFlowCharacter(step.value);
        });
    }

    /// That the frames begin with as long as the program runs; -1: a variable has it.
    int fixedIdentity() {
        return m_settings.isSet(cell::serialPolledStation)
                   ? -1
                   : m_settings.value(cell::serialIdentity, 0, lastByte, -1);
    }

    /// In a binary frame, flow control would take it out.
    void checkIdentity() {
        const bool travels =
            m_received.has(SerialFrame::Kind::Identity) || m_sent.has(SerialFrame::Kind::Identity);
        const bool isBinary = !m_rules.isHexadecimal || m_change > 0;
        if (m_controlsFlow && travels && isBinary && isFlowCharacter(fixedIdentity()))
            m_plan.refuse(u"CON XON / XOFF, LA IDENTIDAD NO PUEDE SER %1 NI %2"_s.arg(m_rules.xon)
                              .arg(m_rules.xoff));
    }

    /// They drop a character wherever it stands: also the station's number, which is 0 in an order
    /// to all of them, and any check.
    void checkLimits() {
        const bool asDigits = m_rules.isHexadecimal && m_change == 0;
        const int largest = m_received.has(SerialFrame::Kind::Check) ? lastByte : fixedIdentity();
        if (m_received.steps.size() > 1
            && (m_smallest > (asDigits ? '0' : 0) || m_largest < (asDigits ? 'F' : largest)))
            m_plan.refuse(u"EL MINIMO Y EL MAXIMO CARACTER A RECIBIR QUITAN LA IDENTIDAD O EL "
                          "CHEQUEO DE ALGUNAS TRAMAS: DEJELOS EN 0 Y 255");
    }

    void planBuffers() {
        const auto length = [this](Cell place) { return m_settings.value(place, 4, 127, 4); };
        const bool shared = m_settings.isOn(cell::serialSharedBuffer) && bothDirections();
        if (shared && m_isDuplex)
            m_plan.refuse(u"UN SOLO BUFFER NO PUEDE RECIBIR Y TRANSMITIR A LA VEZ");
        const int received = m_receives ? length(cell::serialReceiveLength) : 0;
        tell(u"Shared", shared);
        m_plan.tell(u"receivedLength"_s, received);
        m_plan.tell(u"sentLength"_s, shared    ? received
                                     : m_sends ? length(cell::serialTransmitLength)
                                               : 0);
        // A peer that stops ends the frame, which only bare data can bear.
        const bool mayBeCut = m_isFree && m_received.steps.size() == 1;
        tell(u"PauseAt", m_controlsFlow && mayBeCut ? received * 3 / 4 : 0);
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
        if (!carriesOrders(m_received))
            refuseTable(row::serialReceive);
        if (!carriesOrders(m_sent))
            refuseTable(row::serialTransmit);
        if (m_settings.isSet(cell::serialPolledStation)) // it would obey the answers
            m_settings.refuseValue(cell::serialCommands);
    }

    int dataBits() const { return wholeNumber(m_settings.text(cell::serialDataBits)); }

    void planFormat() {
        constexpr int enabled = 0x40, nineBits = 0x10, withParity = 0x02, oddParity = 0x01;
        constexpr int transmitter = 0x08, receiver = 0x24, firstInterrupt = 0x80;
        const bool parity = m_settings.isSet(cell::serialParityFlag);
        const int bits = dataBits() + parity;
        if (bits != 8 && bits != 9)
            m_plan.refuse(
                u"EL PUERTO SERIAL ADMITE 7 BITS CON PARIDAD, 8 BITS, O 9 BITS SIN PARIDAD");
        m_characterBits = bits + 2;
        const bool odd = parity && !m_settings.isOn(cell::serialParity);
        tell(u"DataBits", dataBits());
        tell(u"Parity", parity);
        tell(u"Control1", enabled + (bits == 9) * nineBits + parity * withParity + odd * oddParity);
        tell(u"Control2", m_controlsFlow ? transmitter + receiver + firstInterrupt
                                         : m_sends * transmitter + m_receives * receiver);
        tell(u"RateVariable", m_settings.variable(cell::serialRateRegister));

        // Behind a transceiver that sends, the line is open and may look like a break.
        const bool letsEchoPass = bothDirections() && !m_isDuplex && !m_controlsFlow;
        const bool hasTransceiver = m_settings.isSet(cell::serialControlPin);
        tell(u"DeafMeanwhile", letsEchoPass && hasTransceiver);
        tell(u"DropsEcho", letsEchoPass && !hasTransceiver);
    }

    /// Seconds that a character takes.
    double checkedCharacterTime() {
        constexpr double largestError = 0.03, fewestCycles = 600, roundingOfOscillator = 4;
        const double bus = number(m_sistema[cell::busFrequency]);
        const double crystal = number(m_sistema[cell::crystal]);
        const bool fromBus = m_sistema[cell::configRegister2].endsWith(u'1');
        const bool multiplies =
            std::abs(number(m_sistema[cell::oscillator]) - crystal) >= roundingOfOscillator;
        const double rate = (fromBus ? bus : crystal)
                            / serial::clocksInBit(wholeNumber(m_sistema[cell::serialDivider]));
        const double time = m_characterBits / std::max(rate, 1.0);
        if (std::abs(rate / number(m_sistema[cell::serialRate]) - 1) > largestError
            || time * bus < fewestCycles * (m_check == crc ? 2 : 1) || (!fromBus && multiplies))
            m_plan.refuse(u"LA VELOCIDAD DEL PUERTO SERIAL NO SE LOGRA CON ESTE RELOJ");
        return time;
    }

    void planTimes() {
        constexpr double loan = 0.2, longestPause = 10;
        const double characterTime = checkedCharacterTime();
        int silence = m_settings.value(cell::serialRestoreCycles, 0, lastByte);
        const bool apart = silence == 0 && m_receives && m_mark.row != row::fastGroup;
        const double turnsInCharacter =
            characterTime * (apart ? turnsInSecond(m_sistema, row::fastGroup) : m_turnsInSecond);
        if (silence == 0)
            silence =
                int(std::min<double>(std::ceil(silentCharacters * turnsInCharacter), lastByte));
        tell(u"Silence", silence);
        tell(u"SilenceApart", apart);
        tell(u"WatchesLine",
             silence < 2 * turnsInCharacter || m_settings.isSet(cell::serialRateRegister));
        tell(u"LoanTurns", int(std::ceil(loan * m_turnsInSecond)) + 1);
        tell(u"PauseTurns", std::clamp(int(longestPause * m_turnsInSecond), 1, 0xFFFF));

        // Only a break gets the PC past this program to its bootloader.
        constexpr int usualBreak = 20;
        const int shortestBreak = std::max(usualBreak, int(2000 * characterTime));
        if (number(m_sistema[cell::onlineProgramming]) == serial::programsTheChip
            && number(m_sistema[cell::breakTime]) < shortestBreak)
            m_sistema.set(cell::breakTime, decimal(shortestBreak));
        planPauses(characterTime);
    }

    /// What the port waits for before it sends.
    void planPauses(double characterTime) {
        // Stations take the question for one of them for the rest of the answer of another, unless
        // they have noticed its end.
        const bool asks =
            m_settings.isSet(cell::serialPolledStation) && bothDirections() && !m_isDuplex;
        tell(u"Asks", asks);

        // A frame is complete in the middle of its last bit, which the peer still drives.
        const bool sharesLine =
            m_settings.isSet(cell::serialControlPin) && bothDirections() && !asks;
        const double turnsInHalfBit = m_turnsInSecond * characterTime / m_characterBits / 2;
        // No program answers faster. The steps of a slower group take a turn of the fast one each.
        const double negligible =
            std::min(0.1, 2 * m_turnsInSecond / turnsInSecond(m_sistema, row::fastGroup));
        tell(u"Turnaround",
             sharesLine ? int(std::ceil(std::max(turnsInHalfBit - negligible, 0.0))) : 0);

        // A peer like this one takes up to a turn more to notice the silence that ends a frame. Its
        // XOFF comes behind the two characters that it may be sending.
        const double fastTurns = turnsInSecond(m_sistema, row::fastGroup);
        constexpr int charactersWithXoff = 3;
        const double answered = m_controlsFlow ? charactersWithXoff * characterTime * fastTurns : 0;
        const double noticed =
            std::ceil(silentCharacters * characterTime * fastTurns) + 1 + std::ceil(answered);
        const double chosen = m_settings.value(cell::serialRestoreCycles, 0, lastByte);
        const double pause = std::max(std::ceil(noticed * m_turnsInSecond / fastTurns), chosen + 1);
        tell(u"SentSilence", int(std::min<double>(pause, lastByte)));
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
    Cell m_mark;
    double m_turnsInSecond;

    bool m_receives = false, m_sends = false, m_isFree = false, m_isDuplex = false;
    bool m_controlsFlow = false;
    int m_smallest = 0, m_largest = lastByte;
    int m_change = 0, m_check = 0, m_characterBits = 0;
    FrameRules m_rules;
    SerialFrame m_received, m_sent;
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
