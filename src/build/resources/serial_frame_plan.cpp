#include "build/resources/serial_frame_plan.h"

#include "build/resources/serial.h"

#include <QRegularExpression>

#include <algorithm>
#include <cctype>

namespace {

using StepKind = SerialFrame::Kind;

constexpr int lastByte = 255, lrcBytes = 1, crcBytes = 2;

/// What a character adds to a check that came out as zero. A CRC has its low byte first.
int checkBehind(int character, int polynomial) {
    if (polynomial == 0)
        return character;
    int crc = character;
    for (int bit = 0; bit < 8; ++bit)
        crc = crc / 2 ^ (crc % 2 ? polynomial : 0);
    return crc % 256 * 256 + crc / 256;
}

class FramePlanner {
public:
    FramePlanner(ServicePlan &plan, const SerialTraffic &traffic)
        : m_plan(plan),
          m_settings(plan, {}),
          m_traffic(traffic),
          m_hasStrayTables(traffic.hasFreeFrames && serial::hasFrameTables(plan.sistema)) {
        m_rules.isHexadecimal = traffic.isHexadecimal;
    }

    SerialFrames run() {
        planCharacters();
        planLimits();
        planCheck();
        checkStrayTables();
        planIdentity();
        planFrames();
        planTail();
        checkChange();
        checkFlowControl();
        checkSevenBits();
        checkLimits();
        return m_frames;
    }

private:
    template<class Figure>
    void tell(QStringView name, const Figure &figure) {
        m_plan.tell(u"serial"_s + name.toString(), figure);
    }
    int character(Cell place) { return m_settings.value(place, 0, lastByte); }
    int lastCharacter() const { return m_traffic.dataBits == 7 ? 127 : lastByte; }

    void planCharacters() {
        m_rules.xon = character(cell::serialXon);
        m_rules.xoff = character(cell::serialXoff);
        if (m_traffic.controlsFlow && m_rules.xon == m_rules.xoff)
            m_settings.refuseValue(cell::serialXoff);
        if (m_traffic.isHexadecimal)
            m_change = m_settings.value(cell::serialModeCharacter, 0, lastCharacter());
        m_mayBeBinary = !m_traffic.isHexadecimal || m_change > 0;
        tell(u"Ascii", m_traffic.isHexadecimal);
        tell(u"Change", m_change);
        tell(u"Flow", m_traffic.controlsFlow);
        tell(u"Xon", m_rules.xon);
        tell(u"Xoff", m_rules.xoff);
    }

    /// Of the characters that free frames may bring. Other frames have a table in that row.
    void planLimits() {
        const Sistema61 &sistema = m_plan.sistema;
        const qsizetype limits = m_traffic.hasFreeFrames && !m_hasStrayTables
                                     ? serial::frameEntries(sistema, row::serialReceive).size()
                                     : 0;
        const auto limit = [&](Cell place) { return place.cell < limits ? character(place) : 0; };
        m_smallest = limit(cell::serialSmallest);
        m_largest = limit(cell::serialLargest);
        if (m_largest == 0)
            m_largest = lastByte;
        if (m_traffic.receives && m_smallest > m_largest)
            m_settings.refuseValue(cell::serialSmallest);
        tell(u"Smallest", m_smallest);
        tell(u"Largest", m_largest);
    }

    /// Sixteen binary digits are the polynomial of a CRC; a 0 asks for an LRC.
    void planCheck() {
        static const QRegularExpression sixteenBits(u"^[01]{16}$"_s);
        const QString text = m_settings.text(cell::serialCheck);
        m_polynomial = text.contains(sixteenBits) ? text.toInt(nullptr, 2)
                                                  : m_settings.value(cell::serialCheck, 0, 0);
        m_frames.checkBytes = m_polynomial > 0 ? crcBytes : lrcBytes;
        tell(u"Polynomial", m_polynomial);
    }

    void checkStrayTables() {
        if (m_hasStrayTables)
            m_plan.refuse(u"EL PUERTO SERIAL ESTA MARCADO PARA TRAMAS LIBRES, Y TIENE TABLAS: "
                          "MARQUE 1, 2 O 3, O BORRELAS");
    }

    /// A master has that of the station that it asks.
    void planIdentity() {
        m_rules.hasIdentity = m_settings.tellNumberOrVariable(
            u"serialIdentity"_s, cell::serialIdentity, cell::serialIdentityRegister);
        if (m_traffic.isMaster) {
            m_rules.hasIdentity = true;
            tell(u"Identity", m_settings.variable(cell::serialPolledStation));
        } else {
            m_identity = m_settings.value(cell::serialIdentity, 0, lastByte, -1);
        }
    }

    void planFrames() {
        auto &[received, sent, checkBytes] = m_frames;
        if (m_traffic.receives)
            received = frameOf(row::serialReceive);
        if (m_traffic.sends)
            sent = frameOf(row::serialTransmit);
        if (m_traffic.sends && hasFinalCharacter())
            sent.steps.append({StepKind::Literal, finalCharacter()});
        if (!someFrameHas(StepKind::Check))
            checkBytes = 0;
        tell(u"Check", checkBytes);
        tellFrame(m_plan, u"received"_s, received, checkBytes);
        tellFrame(m_plan, u"sent"_s, sent, checkBytes);
    }

    /// Behind hexadecimal digits one more would be taken for half a byte.
    int finalCharacter() {
        const int code = m_settings.value(cell::serialFinalCharacter, 0, lastCharacter());
        if (m_traffic.isHexadecimal && std::isxdigit(code))
            m_plan.refuse(u"EL CARACTER FINAL DE UNA TRAMA CONVERTIDA A ASCII NO PUEDE SER UN "
                          "DIGITO HEXADECIMAL",
                          m_settings.text(cell::serialFinalCharacter));
        return code;
    }

    bool hasFinalCharacter() const {
        return m_traffic.hasFreeFrames
               && !serial::endsTable(m_settings.text(cell::serialFinalCharacter));
    }

    /// A peer with the same settings ends its frames with a character behind the check. Others may
    /// not. In binary frames only the check tells; a 0 would not change it.
    void planTail() {
        const bool mayHaveTail =
            hasFinalCharacter() && m_mayBeBinary && m_frames.received.has(StepKind::Check);
        const int tail = mayHaveTail ? character(cell::serialFinalCharacter) : 0;
        m_plan.tell(u"receivedTail"_s, tail);
        m_plan.tell(u"receivedTailCheck"_s, checkBehind(tail, m_polynomial));
    }

    SerialFrame frameOf(int row) {
        if (m_traffic.hasFreeFrames)
            return freeFrame(m_rules.hasIdentity, m_settings.isSet(cell::serialCheck));
        const std::optional<SerialFrame> frame = tableFrame(m_settings, row, m_rules);
        if (!frame)
            refuseFrameTable(m_plan, row);
        return frame.value_or(SerialFrame());
    }

    bool someFrameHas(StepKind kind) const {
        return m_frames.received.has(kind) || m_frames.sent.has(kind);
    }

    /// It goes in front of hexadecimal frames by itself. A binary one that begins with it would
    /// always pass for such a frame. A station whose identity it is still has the hexadecimal ones.
    void checkChange() {
        const auto beginsWithIt = [this](const SerialFrame &frame) {
            const SerialFrame::Step first = frame.steps.value(0, {StepKind::Data});
            return first.kind == StepKind::Literal && first.value == m_change;
        };
        if (m_change > 0 && (beginsWithIt(m_frames.received) || beginsWithIt(m_frames.sent)))
            m_plan.refuse(u"EL CARACTER DE CAMBIO VA DELANTE DE LAS TRAMAS EN ASCII, Y LAS DEMAS "
                          "NO PUEDEN EMPEZAR POR EL",
                          m_settings.text(cell::serialModeCharacter));
    }

    /// The port takes XON and XOFF out of what arrives, wherever they stand.
    void checkFlowControl() {
        if (!m_traffic.controlsFlow)
            return;
        const bool checksBinary = m_frames.checkBytes > 0 && m_mayBeBinary;
        if (m_traffic.hasTransceiver || checksBinary || hasFlowCharacter(m_frames.received)
            || hasFlowCharacter(m_frames.sent) || (m_change > 0 && isFlowCharacter(m_change)))
            m_plan.refuse(u"XON / XOFF NO SIRVE CON ESTAS TRAMAS NI CON PIN DE CONTROL");
        if (someFrameHas(StepKind::Identity) && m_mayBeBinary && isFlowCharacter(m_identity))
            m_plan.refuse(u"CON XON / XOFF, LA IDENTIDAD NO PUEDE SER %1 NI %2"_s.arg(m_rules.xon)
                              .arg(m_rules.xoff));
    }

    bool isFlowCharacter(int code) const { return code == m_rules.xon || code == m_rules.xoff; }

    bool hasFlowCharacter(const SerialFrame &frame) const {
        return std::ranges::any_of(frame.steps, [this](const SerialFrame::Step &step) {
            return (step.kind == StepKind::Literal || step.kind == StepKind::Ending)
                   && isFlowCharacter(step.value);
        });
    }

    void checkSevenBits() {
        if (m_traffic.dataBits != 7 || m_traffic.isHexadecimal)
            return;
        const auto &[received, sent, checkBytes] = m_frames;
        if (checkBytes > 0 || received.hasWords || sent.hasWords)
            m_plan.refuse(u"CON 7 BITS, LA DETECCION Y LOS ENTEROS SOLO VIAJAN COMO ASCII");
        if (someFrameHas(StepKind::Identity) && m_identity > lastCharacter())
            m_plan.refuse(u"CON 7 BITS, UNA IDENTIDAD MAYOR QUE 127 SOLO VIAJA COMO ASCII");
    }

    /// They drop a character wherever it stands: also a hexadecimal digit, the character that such
    /// frames begin with, the station's number, which is 0 in an order to all of them, and any
    /// check.
    void checkLimits() {
        const SerialFrame &frame = m_frames.received;
        int smallest = lastByte, largest = 0; // that the frames need
        if (m_traffic.isHexadecimal) {
            smallest = m_change > 0 ? std::min<int>('0', m_change) : '0';
            largest = std::max<int>('F', m_change);
        }
        if (m_mayBeBinary && !frame.isBareData()) {
            smallest = 0;
            largest = std::max(largest, frame.has(StepKind::Check) ? lastByte : m_identity);
        }
        if (m_traffic.receives && (m_smallest > smallest || m_largest < largest))
            m_plan.refuse(u"EL MINIMO Y EL MAXIMO CARACTER A RECIBIR QUITAN PARTE DE ALGUNAS "
                          "TRAMAS: DEJELOS EN 0 Y 255");
    }

    ServicePlan &m_plan;
    PortSettings m_settings;
    const SerialTraffic &m_traffic;
    bool m_hasStrayTables; ///< which free frames don't use
    FrameRules m_rules;
    int m_change = 0;           ///< hexadecimal frames begin with it; 0: all frames are such
    bool m_mayBeBinary = false; ///< not all frames are hexadecimal digits
    int m_polynomial = 0;       ///< of a CRC; 0: the check is an LRC
    int m_identity = -1;        ///< of this station when it starts; -1: a variable has it
    int m_smallest = 0, m_largest = lastByte;
    SerialFrames m_frames;
};

} // namespace

void refuseFrameTable(ServicePlan &plan, int row) {
    plan.refuse(u"REVISE LA TABLA DE %1 DEL PUERTO SERIAL"_s.arg(
        row == row::serialReceive ? u"RECEPCION"_s : u"TRANSMISION"_s));
}

SerialFrames planSerialFrames(ServicePlan &plan, const SerialTraffic &traffic) {
    return FramePlanner(plan, traffic).run();
}
