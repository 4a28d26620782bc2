#include "target/programmer/monitor_wire.h"

#include "target/programmer/bytes.h"
#include "target/programmer/grabacion61.h"

using namespace std::chrono_literals;

namespace {

namespace monitorCommand {
constexpr int read = 0x4A, write = 0x49, writeNext = 0x19, readStack = 0x0C, run = 0x28;
} // namespace monitorCommand

// The monitor is deaf for one bit behind an echo, and for eleven behind a command. An echo is
// received in the middle of its stop bit, hence one more.
constexpr int bitsBehindEcho = 2, bitsBehindCommand = 12;

} // namespace

bool MonitorWire::enter() {
    constexpr int codeLength = 8;
    m_link.peer.echoes = false;
    m_link.Purgapuerto();
    if (!sendEchoed(Image::blank))
        return false;
    m_link.peer.echoes = hearsSecondEcho();
    for (int sent = 1; sent < codeLength; ++sent) {
        pause(bitsBehindEcho);
        if (!sendEchoed(Image::blank))
            return false;
    }
    m_link.ComReceiver(1, 100ms); // a break, which not every driver hands on as a byte
    pause(bitsBehindCommand);
    return answersReading();
}

/// Most cables return what they send. A bridge should not, and would not outlast a long wait.
bool MonitorWire::hearsSecondEcho() {
    if (isBridged())
        m_link.Retardo(m_link.lineTime(3));
    return (isBridged() ? m_link.takeReply(1) : m_link.ComReceiver(1, 100ms)).has_value();
}

/// A cable echoes without any chip, too. And where an echo was miscounted, each cell seems to hold
/// its own address.
bool MonitorWire::answersReading() {
    for (const int ram : {0x40, 0x41, 0x42})
        if (const std::optional<int> value = read(ram); value != ram)
            return value.has_value();
    return false;
}

std::optional<int> MonitorWire::read(int address) {
    const auto reply = command(bytesOf({monitorCommand::read}) + wordBytes(address), 1);
    return reply ? std::optional(byteAt(*reply, 0)) : std::nullopt;
}

bool MonitorWire::write(int address, const QByteArray &bytes) {
    for (qsizetype i = 0; i < bytes.size(); ++i) {
        const QByteArray head = i == 0 ? bytesOf({monitorCommand::write}) + wordBytes(address)
                                       : bytesOf({monitorCommand::writeNext});
        if (!command(head + bytes[i]))
            return false;
    }
    return true;
}

bool MonitorWire::run(int address) {
    constexpr int stackedCounter = 4; // behind H, the flags, A and X
    const auto readStack = [this] { return command(bytesOf({monitorCommand::readStack}), 2); };
    const auto stack = readStack(); // twice, for nothing else would show that it came damaged
    return stack && stack == readStack()
           && write(wordAt(*stack, 0) + stackedCounter, wordBytes(address))
           && command(bytesOf({monitorCommand::run}));
}

bool MonitorWire::sendEchoed(char value) {
    const QByteArray byte(1, value);
    return m_link.send(byte, listedBytes(byte)) && m_link.ComReceiver(1) == byte;
}

std::optional<QByteArray> MonitorWire::command(const QByteArray &bytes, qsizetype replyLength) {
    m_link.Purgapuerto();
    for (qsizetype i = 0; i < bytes.size(); ++i) {
        if (i > 0)
            pause(bitsBehindEcho);
        if (!sendEchoed(bytes[i]))
            return {};
    }
    const auto reply = replyLength > 0 ? m_link.ComReceiver(replyLength) : QByteArray();
    pause(bitsBehindCommand);
    return reply;
}

void MonitorWire::pause(int bits) {
    // A bridge hands a byte on once it has all of it: the echo is that old, and the next that late.
    constexpr int bitsInBridge = 2 * 9;
    const Timer1::Time second = 1s;
    const auto spent = isBridged() ? second * bitsInBridge / Peer::usualBaud : 0us;
    m_link.Retardo(second * bits / m_baud - spent);
}

bool MonitorWire::isBridged() const {
    return m_link.peer.bridgedBaud > 0;
}
