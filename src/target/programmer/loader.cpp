#include "target/programmer/loader.h"

#include "target/programmer/board_language.h"
#include "target/programmer/burn_texts.h"
#include "target/programmer/grabacion61.h"

#include <numeric>

using namespace std::chrono_literals;

namespace {

constexpr int frameMark = 0xA5, startMark = 0x55;
constexpr int replyDone = 0x17, replyDamaged = 0x11, replyRefused = 0x12;
constexpr int loaderVersion = 1;
constexpr qsizetype identityLength = 8;

constexpr auto frameTimeout = 100ms;
constexpr auto sumTimeOfByte = 500us, blankTimeOfByte = 15us;
/// After so long a silence the chip has dropped a frame of which it got only a part.
constexpr auto frameDropped = 350ms;
/// A byte on the pin between board and chip: 11 bits at 9600 baud.
constexpr auto pinTimeOfByte = 1146us;

std::optional<Identity> identityIn(const QByteArray &reply) {
    if (reply.size() != identityLength || byteAt(reply, 0) != loaderVersion
        || byteAt(reply, 1) != Image::pageLength)
        return {};
    return Identity{.firstPage = byteAt(reply, 2) << 8,
                    .statePage = byteAt(reply, 3) << 8,
                    .fingerprint = wordAt(reply, 4),
                    .key = wordAt(reply, 6)};
}

} // namespace

bool Loader::knock() {
    constexpr auto interval = 40ms;
    // Not the longer time of slow links: a late answer is still there for the next knock.
    if (!m_link.hasInput()) {
        send(Operation::Identify, 0, {});
        m_link.Retardo(interval);
    }
    return m_link.hasInput();
}

std::optional<Identity> Loader::identify() {
    m_link.awaitSilence(20ms); // the answers to knocks
    std::optional<Identity> previous;
    for (int failures = 0; failures < mostAttempts;) {
        const auto identity =
            identityIn(exchange(Operation::Identify, 0, {}, identityLength, frameTimeout).data);
        if (identity && identity == previous)
            return identity;
        failures += !identity || previous;
        previous = identity;
    }
    return {};
}

void Loader::tryBoardsPace() {
    // A board that misses the start of a piece takes the rest for commands: these do nothing.
    constexpr char synchronize = 0x01;
    const QByteArray filling(Image::pageLength, synchronize);
    m_piecesInARow = true;
    m_piecesInARow =
        exchange(Operation::Identify, 0, filling, identityLength, frameTimeout).kind == Reply::Done;
    if (!m_piecesInARow)
        m_link.log(u"EL PROGRAMADOR NO SIGUE EL RITMO. SE GRABA MAS DESPACIO"_s);
}

Loader::Outcome Loader::write(int address, const QByteArray &bytes) {
    qsizetype first = 0, end = bytes.size();
    while (end > 0 && bytes[end - 1] == Image::blank)
        --end;
    while (first < end && bytes[first] == Image::blank)
        ++first;

    Outcome outcome = Outcome::Silent;
    for (int attempt = 0; attempt < mostAttempts; ++attempt) {
        if (attempt > 0)
            m_link.log(u"SE REPITE LA PAGINA "_s + burnText::address(address));
        const Reply reply = exchange(Operation::Write, address + int(first),
                                     bytes.sliced(first, end - first), 0, frameTimeout);
        // Without an answer nobody knows whether the frame was lost, or only the answer.
        outcome = reply.kind == Reply::Done      ? Outcome::Done
                  : reply.kind == Reply::Refused ? Outcome::Differs
                                                 : compareOnce(address, bytes);
        if (outcome == Outcome::Done || !m_link.canSend())
            break;
    }
    return outcome;
}

Loader::Outcome Loader::compare(int address, const QByteArray &bytes) {
    Outcome outcome = compareOnce(address, bytes);
    for (int attempt = 1; attempt < mostAttempts && outcome != Outcome::Done && m_link.canSend();
         ++attempt) {
        m_link.log(u"SE REPITE LA VERIFICACION DE "_s + burnText::address(address));
        if (const Outcome next = compareOnce(address, bytes); next != Outcome::Silent)
            outcome = next;
    }
    return outcome;
}

std::optional<int> Loader::sumOfPage(int address) {
    const Reply reply = sum(address, Image::pageLength);
    return reply.kind == Reply::Done ? std::optional(wordAt(reply.data, 0)) : std::nullopt;
}

bool Loader::isBlank(int address, qsizetype length) {
    const Reply reply = exchange(Operation::Blank, address, wordBytes(address + int(length)), 2,
                                 frameTimeout + length * blankTimeOfByte);
    return reply.data == QByteArray(2, Image::blank);
}

bool Loader::sendCode(int address, QByteArray code, int last) {
    code = code.leftJustified(last - address, '\0');
    code += char(-std::accumulate(code.cbegin(), code.cend(), 0));
    m_link.Purgapuerto();
    // A bridge to a slow chip need not hold more than it does of a frame.
    for (qsizetype first = 0; first < code.size(); first += Image::pageLength) {
        const QByteArray piece = code.mid(first, Image::pageLength);
        m_link.Retardo({});
        if (!m_link.send(piece, countedBytes(piece, 0)))
            return false;
    }
    return receive(0, frameTimeout).kind == Reply::Done;
}

bool Loader::start() {
    const QByteArray mark = bytesOf({startMark});
    for (int attempt = 0; attempt < mostAttempts; ++attempt) {
        m_link.Purgapuerto();
        if (m_pipe == Pipe::Board ? !m_link.sendCommand(boardCommand::pass(mark))
                                  : !m_link.send(mark, listedBytes(mark)))
            return false;
        if (const auto reply = m_link.ComReceiver(1, frameDropped); reply == bytesOf({replyDone}))
            return true;
    }
    return false;
}

bool Loader::send(Operation operation, int address, const QByteArray &data) {
    const QByteArray head = bytesOf({frameMark, int(operation)});
    QByteArray frame = head + wordBytes(address) + bytesOf({int(data.size())}) + data;
    frame += wordBytes(crc16(frame.sliced(1)));
    if (m_pipe == Pipe::Straight) // the bytes of a program are never shown
        return m_link.send(frame,
                           u"%1 %2 (%3 bytes)"_s.arg(listedBytes(head), hexadecimal(address, 4),
                                                     decimal(int(data.size()))));
    return passThroughBoard(frame);
}

bool Loader::passThroughBoard(const QByteArray &frame) {
    QList<QByteArray> pieces;
    for (qsizetype first = 0; first < frame.size(); first += boardCommand::longestPassed)
        pieces += boardCommand::pass(frame.mid(first, boardCommand::longestPassed));
    while (!m_piecesInARow && pieces.size() > 1) {
        if (!m_link.sendCommands({pieces.takeFirst()}, 1))
            return false;
        m_link.Retardo(boardCommand::longestPassed * pinTimeOfByte + 1ms);
    }
    return m_link.sendCommands(pieces, 1);
}

Loader::Reply Loader::receive(qsizetype length, Time timeout, bool secret) {
    const std::optional<QByteArray> first = m_link.ComReceiver(1, timeout);
    if (!first)
        return {};
    const int code = byteAt(*first, 0);
    if (code != replyDone)
        return {code == replyDamaged || code == replyRefused ? Reply::Refused : Reply::None};
    const auto data =
        length > 0 ? m_link.ComReceiver(length, frameTimeout, secret ? 0 : length) : QByteArray();
    return data && !m_link.hasInput() ? Reply{Reply::Done, *data} : Reply{};
}

Loader::Reply Loader::exchange(Operation operation, int address, const QByteArray &data,
                               qsizetype replyLength, Time timeout) {
    m_link.Purgapuerto();
    if (!send(operation, address, data))
        return {};
    const Reply reply = receive(replyLength, timeout, operation == Operation::Identify);
    if (reply.kind != Reply::Done)
        m_link.awaitSilence(frameDropped);
    return reply;
}

Loader::Reply Loader::sum(int address, int length) {
    const int block = std::min(length, Image::pageLength);
    return exchange(Operation::Sum, address, bytesOf({length / block, block}), 2,
                    frameTimeout + length * sumTimeOfByte);
}

Loader::Outcome Loader::compareOnce(int address, const QByteArray &bytes) {
    const Reply reply = sum(address, int(bytes.size()));
    if (reply.kind == Reply::None)
        return Outcome::Silent;
    return reply.data == wordBytes(crc16(bytes)) ? Outcome::Done : Outcome::Differs;
}
