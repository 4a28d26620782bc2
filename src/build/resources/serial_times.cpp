#include "build/resources/serial_times.h"

#include "build/resources/port_settings.h"
#include "build/resources/scan_tasks.h"
#include "build/resources/serial.h"
#include "platform/numbers.h"

#include <algorithm>
#include <cmath>

namespace {

constexpr int mostTurns = 255;           ///< a byte counts them
constexpr double silentCharacters = 3.5; ///< end a frame, unless the user chooses another silence
constexpr int charactersOutOfStep = 2;   ///< in the middle of one, another seems to begin
constexpr int silencesBehindXon = 3;     ///< a computer may notice one four characters late

class SerialTimes {
public:
    SerialTimes(ServicePlan &plan, const SerialTraffic &traffic, double characterTime)
        : m_plan(plan),
          m_settings(plan, {}),
          m_traffic(traffic),
          m_characterTime(characterTime),
          m_turnsInSecond(turnsInSecond(plan.sistema, traffic.groupRow)),
          m_fastTurnsInSecond(turnsInSecond(plan.sistema, row::fastGroup)),
          m_chosenSilence(m_settings.value(cell::serialRestoreCycles, 0, mostTurns)) {}

    void run() {
        planEndOfFrame();
        m_plan.tell(u"serialTurnaround"_s, std::max(turnsOfLastBit(), turnsUntilNextLine()));
        m_plan.tell(u"serialSentSilence"_s, turnsBetweenFrames());
        planLongWaits();
        lengthenBreak();
    }

private:
    void planEndOfFrame() {
        // The fast group measures the usual silence better than a slower one.
        const bool isApart =
            m_chosenSilence == 0 && m_traffic.receives && m_traffic.groupRow != row::fastGroup;
        const double turnsInCharacter =
            m_characterTime * (isApart ? m_fastTurnsInSecond : m_turnsInSecond);
        const int silence = m_chosenSilence > 0
                                ? m_chosenSilence
                                : counted(std::ceil(silentCharacters * turnsInCharacter));
        const bool mayLastAsLong =
            silence < 2 * turnsInCharacter || m_settings.isSet(cell::serialRateRegister);
        m_plan.tell(u"serialSilence"_s, silence);
        m_plan.tell(u"serialFirstSilence"_s,
                    counted(std::ceil(charactersOutOfStep * turnsInCharacter) + 1));
        m_plan.tell(u"serialResumedSilence"_s, counted(silencesBehindXon * silence));
        m_plan.tell(u"serialSilenceApart"_s, isApart);
        m_plan.tell(u"serialWatchesLine"_s, mayLastAsLong);
    }

    /// A frame is complete in the middle of its last bit, which the peer still drives.
    int turnsOfLastBit() const {
        if (!m_traffic.hasTransceiver || !m_traffic.takesTurns() || m_traffic.asks())
            return 0; // one that asks waits longer anyway
        const double turnsInHalfBit =
            m_turnsInSecond * m_characterTime / m_traffic.bitsOfCharacter() / 2;
        // No program answers faster. The steps of a slower group take a turn of the fast one each.
        const double passAnyway = std::min(0.1, 2 * m_turnsInSecond / m_fastTurnsInSecond);
        return int(std::ceil(std::max(turnsInHalfBit - passAnyway, 0.0)));
    }

    /// The answer to a hexadecimal line must not begin over the next one, which may follow at once.
    int turnsUntilNextLine() const {
        constexpr int charactersUntilSeen = 2; // a line feed and the first one
        if (!m_traffic.isHexadecimal || !m_traffic.takesTurns() || m_traffic.controlsFlow
            || m_traffic.asks())
            return 0; // one that asks waits longer anyway
        return counted(std::ceil(charactersUntilSeen * m_characterTime * m_turnsInSecond));
    }

    /// Stations take a question for the rest of another's answer unless they have noticed its end.
    int turnsBetweenFrames() const {
        const auto fastTurnsOf = [this](double characters) {
            return std::ceil(characters * m_characterTime * m_fastTurnsInSecond);
        };
        // One like this looks once a turn. Its XOFF comes behind two characters that it is sending.
        constexpr int charactersWithXoff = 3;
        const double fastTurns = fastTurnsOf(silentCharacters) + 1
                                 + (m_traffic.controlsFlow ? fastTurnsOf(charactersWithXoff) : 0);
        const double turns = std::ceil(fastTurns * m_turnsInSecond / m_fastTurnsInSecond);
        // The tasks of a slower group find the frame, and free the buffer, in their next turn.
        const int untilFreed = m_traffic.groupRow == row::fastGroup ? 0 : 1;
        return counted(std::max(turns, m_chosenSilence + 1.0) + untilFreed);
    }

    void planLongWaits() {
        constexpr double loan = 0.2, longestPause = 10; // seconds
        m_plan.tell(u"serialLoanTurns"_s, int(std::ceil(loan * m_turnsInSecond)) + 1);
        m_plan.tell(u"serialPauseTurns"_s,
                    std::clamp(int(longestPause * m_turnsInSecond), 1, 0xFFFF));
    }

    /// Only a break gets the PC past this program to its bootloader.
    void lengthenBreak() {
        constexpr int usual = 20, charactersInIt = 2; // milliseconds
        const int shortest = std::max(usual, int(charactersInIt * 1000 * m_characterTime));
        Sistema61 &sistema = m_plan.sistema;
        if (number(sistema[cell::onlineProgramming]) == serial::programsTheChip
            && number(sistema[cell::breakTime]) < shortest)
            sistema.set(cell::breakTime, decimal(shortest));
    }

    static int counted(double turns) { return int(std::min<double>(turns, mostTurns)); }

    ServicePlan &m_plan;
    PortSettings m_settings;
    const SerialTraffic &m_traffic;
    double m_characterTime;
    double m_turnsInSecond, m_fastTurnsInSecond;
    int m_chosenSilence; ///< 0: none
};

} // namespace

void planSerialTimes(ServicePlan &plan, const SerialTraffic &traffic, double characterTime) {
    SerialTimes(plan, traffic, characterTime).run();
}
