#include "build/resources/display_drivers.h"

#include "build/resources/bit_lists.h"
#include "build/resources/display_plan.h"
#include "build/resources/keypad_plan.h"
#include "build/resources/lcd_script.h"
#include "build/resources/scan_groups.h"
#include "build/resources/segment_patterns.h"
#include "model/configuration/chip_timers.h"

#include <algorithm>
#include <cmath>

namespace {

constexpr QStringView tooManyCharacters = u"EL DISPLAY NO PUEDE TENER TANTOS CARACTERES";
constexpr QStringView displayDataBits = u"DE DATOS DEL DISPLAY",
                      displayDigitBits = u"DE BARRIDO DEL DISPLAY",
                      displayPointBits = u"DEL PUNTO DEL DISPLAY",
                      displayDataPin = u"EL PIN DE DATOS DEL DISPLAY",
                      displayClockPin = u"EL PIN DE RELOJ DEL DISPLAY";

class DriverPlanner {
public:
    DriverPlanner(ServicePlan &plan, ServiceLines &lines, const ChosenDisplay &display,
                  double frequency)
        : m_plan(plan),
          m_lines(lines),
          m_sistema(plan.sistema),
          m_display(display),
          m_frequency(frequency),
          m_bus(number(m_sistema[cell::busFrequency])) {}

    int run() {
        m_plan.tell(u"displayKind"_s, m_display.isLcd() ? 1 : int(m_display.type));
        m_plan.tell(u"displayLength"_s, m_display.length);
        m_plan.tell(u"displayPlaces"_s, m_display.length);
        tellBus(0, {}, cell::displayDataLogic);
        tellBus(1, {}, cell::displayScanLogic);
        return m_display.isLcd() ? lcd() : m_display.hasDigits() ? digits() : stream();
    }

private:
    QString pinAt(Cell bit) const {
        return m_sistema.Interfaz(bit.cell, bit.row + 1) + m_sistema[bit];
    }
    bool negates(Cell logic) const { return m_sistema[logic] == u"0"; }

    void needFrequency(int least) {
        if (m_frequency < least)
            m_plan.refuse(u"EL DISPLAY NECESITA UNA TAREA DE AL MENOS %1 HZ"_s.arg(least));
    }

    PortBits dataLines() {
        return m_lines.bits(cell::displayDataPort, cell::displayDataBits,
                            u"EL PUERTO DE DATOS DEL DISPLAY", displayDataBits);
    }

    void tellBus(int bus, const PortBits &lines, Cell logic) {
        const QString number = decimal(bus);
        m_plan.tell(u"displayPort"_s + number, lines.port);
        m_plan.tell(u"displayMask"_s + number, lines.mask());
        m_plan.tell(u"displayNegates"_s + number, negates(logic) ? 0xFF : 0);
        m_plan.tell(u"displayHolds"_s + number,
                    !m_display.isLcd() && m_lines.isScanned(lines.port));
    }

    void takeBus(int bus, const PortBits &lines, Cell logic, const QStringList &released = {}) {
        tellBus(bus, lines, logic);
        for (const QString &pin : lines.pins()) {
            m_lines.claim(pin, PinUse::Line);
            if (!released.contains(pin))
                m_lines.drive(pin, negates(logic));
        }
    }

    // --- LCD

    int lcd() {
        constexpr int mostCharacters = 80, longestOfFourLines = 20;
        const int lines = int(m_display.type);
        if (m_display.length > mostCharacters
            || (lines > 2 && m_display.length / lines > longestOfFourLines))
            m_plan.refuse(tooManyCharacters);
        m_lines.output(u"displaySelect"_s, pinAt(cell::displaySelectBit),
                       u"EL PIN DE SELECCION DEL DISPLAY");
        m_lines.output(u"displayMode"_s, pinAt(cell::displayModeBit),
                       u"EL PIN DE MODO DEL DISPLAY");
        const bool wide = lcdBus();

        // Without a sampler a turn is only as long as the service makes it.
        const bool paced = presentSampler(m_sistema) != Sampler::None;
        const double fast = std::max(1.0, number(m_sistema[cell::scanFrequency]));
        const LcdScript script = lcdScript({.lines = lines,
                                            .length = m_display.length,
                                            .wide = wide,
                                            .refreshes = m_sistema[cell::displayRefresh] == u"1",
                                            .switches = !m_sistema[cell::displayOffFlag].isEmpty(),
                                            .frequency = paced ? m_frequency : fast});
        m_plan.tell(u"lcdScript"_s, byteList(script.bytes));
        m_plan.tell(u"lcdLoop"_s, script.loop);
        m_plan.tell(u"lcdEnd"_s, int(script.bytes.size()));
        m_plan.tell(u"lcdTurn"_s, paced ? 0 : delayPasses(m_bus / fast));
        constexpr double betweenSteps = 50e-6, cyclesOfShortestStep = 80;
        m_plan.tell(u"lcdPause"_s, delayPasses(betweenSteps * m_bus - cyclesOfShortestStep));
        return script.turnsOfFrame;
    }

    /// Answers whether it has eight lines.
    bool lcdBus() {
        constexpr int nibble = 4, byte = 8;
        const PortBits data = dataLines();
        const int width = int(data.bits.size()), lowest = data.bits.value(0);
        const QString stated = m_sistema[cell::displayBusWidth];
        if ((width != nibble && width != byte) || !std::ranges::is_sorted(data.bits)
            || data.bits.last() != lowest + width - 1
            || (!stated.isEmpty() && wholeNumber(stated) != width))
            m_lines.refuseBits(displayDataBits);

        const QStringList released = releasedKeyRows(m_sistema);
        takeBus(0, data, cell::displayDataLogic, released);
        QList<int> shared = data.bits;
        shared.removeIf([&](int bit) { return !released.contains(data.port + decimal(bit)); });
        m_plan.tell(u"lcdShared"_s, bitMask(shared));
        m_plan.tell(u"lcdShift"_s, width == byte ? -1 : nibble - lowest);
        return width == byte;
    }

    // --- One character behind the other

    int stream() {
        constexpr int mostCharacters = 254;
        if (m_display.length > mostCharacters)
            m_plan.refuse(tooManyCharacters);
        const int places = m_display.length + 1;
        m_plan.tell(u"displayPlaces"_s, places);
        if (m_display.type == DisplayType::Variable)
            m_lines.needName(cell::displayVariable, u"LA VARIABLE DE SALIDA DEL DISPLAY");
        if (m_display.type == DisplayType::Spi)
            clockedLines(negates(cell::displayDataLogic), negates(cell::displayScanLogic));
        if (m_display.type != DisplayType::Sci)
            return places;
        return pinAt(cell::displaySerialBit) == u"E0" ? chipsSerialPort(places) : bitByBit(places);
    }

    void clockedLines(bool negatesData, bool negatesClock) {
        m_lines.output(u"displayData"_s, pinAt(cell::displaySerialBit), displayDataPin,
                       negatesData);
        m_lines.output(u"displayClock"_s, pinAt(cell::displayClockBit), displayClockPin,
                       negatesClock);
    }

    static constexpr int bitsOfCharacter = 10;

    /// The line is "off" at rest, and "on" for a start bit.
    int bitByBit(int places) {
        constexpr int slowestRate = 300;
        m_lines.output(u"displayData"_s, pinAt(cell::displaySerialBit), displayDataPin,
                       !negates(cell::displayDataLogic), ServiceLines::Line::Held);
        needFrequency(slowestRate);
        return (places + 1) * bitsOfCharacter;
    }

    int chipsSerialPort(int places) {
        if (!ofAllGroups(m_sistema, group::serialPort).isEmpty())
            m_plan.refuse(u"EL PIN E0 TIENE DOS USOS");
        for (const QString &pin : {u"E0"_s, u"E1"_s})
            m_lines.claim(pin, PinUse::Analog);
        m_plan.tell(u"displayOnSci"_s, 1);
        const double rate = std::max(1.0, number(m_sistema[cell::serialRate]));
        return places * std::max(1, int(std::ceil(m_frequency * bitsOfCharacter / rate)));
    }

    // --- Seven segments

    int digits() {
        constexpr int leastRefresh = 50;
        if (m_display.length > ChosenDisplay::mostDigits)
            m_plan.refuse(tooManyCharacters);
        if (m_display.type >= DisplayType::SerialSegments)
            shiftedSegments();
        else
            parallelSegments();
        digitLines();
        needFrequency(leastRefresh * m_display.length);
        return m_display.length;
    }

    void parallelSegments() {
        const bool decodes = m_display.type == DisplayType::Decoder;
        PortBits lines = dataLines();
        if (lines.bits.size() != (decodes ? decoderInputs : segmentCount))
            return m_lines.refuseBits(displayDataBits);
        const SegmentPatterns patterns =
            decodes ? decoderPatterns(lines.bits) : segmentPatterns(m_sistema, lines.bits);
        if (const std::optional<int> point = tellPatterns(patterns)) {
            if (lines.bits.contains(*point) || !m_plan.hasPin(lines.port + decimal(*point)))
                return m_lines.refuseBits(displayPointBits);
            lines.bits += *point;
        }
        takeBus(0, lines, cell::displayDataLogic);
    }

    void shiftedSegments() {
        clockedLines(false, false);
        const QString latch = pinAt(cell::displayEnableBit);
        m_plan.tell(u"displayLatchOn"_s, QString());
        if (!latch.isEmpty())
            m_lines.output(u"displayLatch"_s, latch, u"EL PIN DE ACTIVACION DEL DISPLAY");
        const std::optional<int> point =
            tellPatterns(segmentPatterns(m_sistema, {0, 1, 2, 3, 4, 5, 6}));
        if (point && *point < segmentCount && m_sistema[cell::segmentTable].isEmpty())
            m_lines.refuseBits(displayPointBits);
    }

    /// Answers the bit of the point. It takes no pin unless something can light it.
    std::optional<int> tellPatterns(const SegmentPatterns &table) {
        m_plan.tell(u"displayPatterns"_s, byteList(table.patterns));
        m_plan.tell(u"displayPatternCount"_s, int(table.patterns.size()));
        m_plan.tell(u"displayFirstPattern"_s, table.first);
        const int bit = wholeNumber(m_sistema[cell::displayPointBit]) & 7;
        const bool written =
            !m_sistema[cell::segmentTable].isEmpty() && m_display.type == DisplayType::Segments
            && !listedDigits(m_sistema[cell::displayDataBits]).contains(bit)
            && std::ranges::any_of(table.patterns, [bit](int each) { return each >> bit & 1; });
        const bool lit = written || usesPoints();
        m_plan.tell(u"displayPoint"_s, lit ? 1 << bit : 0);
        return lit ? std::optional(bit) : std::nullopt;
    }

    bool usesPoints() const {
        for (int point = 0; point < ChosenDisplay::mostDigits; ++point)
            if (!m_sistema[inPairs(cell::displayPoints, point)].isEmpty())
                return true;
        for (int format = 0; format < formatCount; ++format)
            if (hasFormat(m_sistema, format) && m_sistema[formatCell(format)].contains(u'.'))
                return true;
        return wholeNumber(m_sistema[cell::routinesUsed]) & usesDecimalPoints;
    }

    void digitLines() {
        QList<int> bits;
        if (m_display.type == DisplayType::DoubleSerialSegments) {
            bits = distinctBits(m_sistema[cell::displayScanBits]);
        } else {
            const PortBits lines =
                m_lines.bits(cell::displayScanPort, cell::displayScanBits,
                             u"EL PUERTO DE BARRIDO DEL DISPLAY", displayDigitBits);
            takeBus(1, lines, cell::displayScanLogic);
            bits = lines.bits;
        }
        if (bits.size() != m_display.length)
            m_lines.refuseBits(displayDigitBits);
        for (int &bit : bits)
            bit = 1 << bit;
        m_plan.tell(u"displayDigitBits"_s, byteList(bits));
    }

    ServicePlan &m_plan;
    ServiceLines &m_lines;
    const Sistema61 &m_sistema;
    ChosenDisplay m_display;
    double m_frequency, m_bus;
};

} // namespace

int planDisplayDriver(ServicePlan &plan, ServiceLines &lines, const ChosenDisplay &display,
                      double frequency) {
    return DriverPlanner(plan, lines, display, frequency).run();
}

QStringList lcdDataPins(const Sistema61 &sistema) {
    if (!someGroupServes(sistema, group::display) || !ChosenDisplay::of(sistema).isLcd())
        return {};
    return PortBits{sistema[cell::displayDataPort], distinctBits(sistema[cell::displayDataBits])}
        .pins();
}
