#include "chip/parts/programmer_board.h"

#include "platform/text.h"

#include <cmath>
#include <utility>

namespace gp32 {

namespace {

constexpr char commandDone = 0x51, notUnderstood = '\xE1';
constexpr int boardClock = 40; ///< in 100 kHz
constexpr ChipTime boardCount = 250ns, tracePeriodUnit = 25us;
constexpr ChipTime commandDropped = 20ms, bridgeSilence = 2s;

int wordIn(const QByteArray &command) {
    return quint8(command[1]) << 8 | quint8(command[2]);
}

bool isPiece(const QByteArray &command, bool isNew) {
    return command.size() > 1 && quint8(command[0]) >> 4 == (isNew ? 3 : 5);
}

} // namespace

ProgrammerBoard::ProgrammerBoard(TestChip &chip, Pin &pin, Generation generation)
    : Part(chip.circuit()),
      m_chip(chip),
      m_isNew(generation == Generation::New),
      m_fromComputer(circuit(), u"TXD"_s),
      m_toComputer(circuit(), u"RXD"_s),
      m_computer(m_toComputer, m_fromComputer),
      m_host(m_fromComputer, m_toComputer),
      m_pin(pin, 9600, SerialLine::Echo::Dropped),
      m_monitor(chip.pin("A0"), 9600, SerialLine::Echo::Dropped) {
    m_pin.format.stopBits = m_monitor.format.stopBits = 2;
    m_host.onReceived = [this](int byte) { takeFromComputer(byte); };
    m_pin.onReceived = [this](int byte) { takeFromChip(byte); };
    m_monitor.onReceived = [this](int byte) {
        if (m_bridged)
            m_host.sendFrame(byte);
    };
    watch(pin);
}

void ProgrammerBoard::takeFromComputer(int byte) {
    constexpr int monitorCyclesOfBit = 256, countBits = 0x0F;
    if (m_bridged) {
        m_monitor.format.baud = m_chip.busFrequency() / monitorCyclesOfBit;
        m_monitor.sendFrame(byte);
        return wakeIn(bridgeSilence);
    }
    if (slow && m_pin.isSending())
        return;
    if (now() - std::exchange(m_lastByte, now()) > commandDropped)
        m_command.clear();
    if (echoes)
        m_host.sendFrame(byte);
    m_passesUntil = {};
    m_frameWanted = false;
    m_command += char(byte);
    if (isPassing())
        passToChip(m_command.last(1));
    if (m_command.size() >= (m_command[0] & countBits))
        isPassing() ? m_command.clear() : obey(std::exchange(m_command, {}));
}

/// The bytes of this command go on to the chip as they come.
bool ProgrammerBoard::isPassing() const {
    return !slow && !m_tracing && isPiece(m_command, m_isNew);
}

void ProgrammerBoard::obey(const QByteArray &command) {
    const int code = quint8(command[0]);
    if (code == 0x01)
        return;
    if (command == "\x22\xFF" && knowsStatus) {
        m_host.send(QByteArray("\x53") + char(m_isNew ? 0x11 : 0) + char(boardClock));
    } else if (m_tracing && (m_isNew ? code == 0x83 : command == "\x52\xFE")) {
        m_traceBit =
            m_isNew ? wordIn(command) * tracePeriodUnit : fromSeconds(1 / m_pin.format.baud);
        m_frameWanted = true;
    } else if (isPiece(command, m_isNew)) {
        passToChip(command.sliced(1));
    } else {
        m_host.send(
            QByteArray(1, command.size() == 3 && obeyOwn(command) ? commandDone : notUnderstood));
    }
}

/// The commands of three bytes that only concern the board.
bool ProgrammerBoard::obeyOwn(const QByteArray &command) {
    enum { TraceOff = 0x0000, TraceOn = 0x0004, On = 0x0006, Off = 0x027F, Bridge = 0x0300 };
    const int word = wordIn(command);
    if (command[0] == 0x63 && !m_isNew && word > 0) {
        m_pin.format.baud = 1 / inSeconds(word * boardCount);
        return true;
    }
    if (command[0] != 0x43)
        return false;
    if (word == TraceOn || word == TraceOff) {
        m_tracing = word == TraceOn;
        m_frameBegun = false;
        m_traceBit = {};
    } else if (word == On) {
        m_chip.powerOn();
    } else if (word == Off) {
        m_chip.powerOff();
    } else if (word == Bridge && !m_isNew) {
        openBridge();
    } else {
        return false;
    }
    return true;
}

void ProgrammerBoard::passToChip(const QByteArray &bytes) {
    m_pin.send(bytes);
    m_passesUntil = now() + 2s;
}

/// Only an answer is passed on, not what a program does with its pin.
void ProgrammerBoard::takeFromChip(int byte) {
    if (now() > m_passesUntil)
        return;
    m_host.sendFrame(byte);
    m_passesUntil = now() + 5ms;
}

void ProgrammerBoard::openBridge() {
    m_chip.setTestVoltage(true);
    m_chip.powerOn();
    m_bridged = true;
    wakeIn(bridgeSilence);
}

void ProgrammerBoard::wake() {
    m_chip.setTestVoltage(false);
    m_bridged = false;
    m_host.send(QByteArray(1, commandDone));
}

/// The time of a bit is known only roughly, so it is counted from edge to edge.
void ProgrammerBoard::pinChanged(Pin &pin) {
    constexpr int bitsBetweenFrames = 11; // within a frame at most nine ones follow each other
    const ChipTime length = now() - std::exchange(m_lastEdge, now());
    if (!m_tracing || m_traceBit == 0s)
        return;
    const auto bits = std::size_t(
        std::min<long>(std::lround(inSeconds(length) / inSeconds(m_traceBit)), bitsBetweenFrames));
    m_frameBits.insert(m_frameBits.end(), bits, !pin.level());
    if (pin.level() || bits < bitsBetweenFrames)
        return;
    if (std::exchange(m_frameBegun, true) && std::exchange(m_frameWanted, false))
        answerWithFrame();
    m_frameBits.clear();
}

void ProgrammerBoard::answerWithFrame() {
    constexpr std::size_t bitsOfByte = 10;
    constexpr char overrunStatus = 4;
    const bool overrun = overruns > 0;
    overruns -= overrun;
    QByteArray reply(m_isNew, overrun ? overrunStatus : 0);
    for (std::size_t start = 0; start + bitsOfByte <= m_frameBits.size() && !m_frameBits[start];
         start += bitsOfByte) {
        int byte = 0;
        for (std::size_t bit = 0; bit < 8; ++bit)
            byte |= m_frameBits[start + 1 + bit] << bit;
        reply += char(overrun && !m_isNew ? 0xFF : byte);
    }
    m_host.send(reply);
}

} // namespace gp32
