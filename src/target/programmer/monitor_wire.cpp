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
    constexpr int codeLength = 8, firstRam = 0x40;
    const QByteArray blankByte(1, Image::blank);
    m_link.peer.echoes = false;
    m_link.Purgapuerto();
    QByteArray echoes;
    for (int i = 0; i < codeLength; ++i) {
        const std::optional<QByteArray> echo =
            m_link.send(blankByte, listedBytes(blankByte)) ? m_link.ComReceiver(1) : std::nullopt;
        if (!echo)
            return false;
        echoes += *echo + m_link.awaitSilence(15ms);
    }
    m_link.peer.echoes = echoes.count(Image::blank) >= 2 * codeLength;
    return read(firstRam).has_value(); // a cable echoes without any chip, too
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
    const auto stack = command(bytesOf({monitorCommand::readStack}), 2);
    return stack && write(wordAt(*stack, 0) + stackedCounter, wordBytes(address))
           && command(bytesOf({monitorCommand::run}));
}

std::optional<QByteArray> MonitorWire::command(const QByteArray &bytes, qsizetype replyLength) {
    m_link.Purgapuerto();
    for (qsizetype i = 0; i < bytes.size(); ++i) {
        const QByteArray byte = bytes.sliced(i, 1);
        if (i > 0)
            pause(bitsBehindEcho);
        if (!m_link.send(byte, listedBytes(byte)) || m_link.ComReceiver(1) != byte)
            return {};
    }
    const auto reply = replyLength > 0 ? m_link.ComReceiver(replyLength) : QByteArray();
    pause(bitsBehindCommand);
    return reply;
}

void MonitorWire::pause(int bits) {
    m_link.Retardo(Timer1::Time(1s) * bits / m_baud);
}
