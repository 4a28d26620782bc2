#include "target/programmer/grabacion61.h"

#include "platform/numbers.h"
#include "target/programmer/board_language.h"

#include <QFileInfo>

using namespace std::chrono_literals;

namespace {

bool lacksRight(const QString &device) {
    const QFileInfo file(device);
    return file.exists() && !(file.isReadable() && file.isWritable());
}

} // namespace

Grabacion61::Grabacion61(const LinkContext &linkContext) : context(linkContext) {}

bool Grabacion61::isOnUsb() const {
    return peer.usb || context.sistema[cell::forcedDelay] == u"1";
}

QString Grabacion61::openPort(int baud) {
    SerialPort &port = context.port;
    const QString &lines = context.sistema[cell::modemSignals];
    port.setDtr(lines.contains(u'D'));
    port.setRts(lines.contains(u'R'));
    m_baud = baud > 0 ? baud : peer.baud;
    const QString error = port.setSettings(decimal(m_baud) + u",n,8,2"_s);
    return error.isEmpty() ? port.open() : error;
}

bool Grabacion61::Controlpuerto(bool open, int baud) {
    if (!open) {
        if (context.sistema[cell::dedicatedPort] == u"0")
            context.port.close();
        return true;
    }
    const QString error = openPort(baud);
    if (error.isEmpty())
        return true;
    const QString device = context.ports.device(context.port.number());
    QString text = u"Puerto Serial No Disponible\r\n%1: %2"_s.arg(device, error);
    if (lacksRight(device))
        text += u"\r\nAgregue su Usuario al Grupo dialout y Vuelva a Entrar"_s;
    context.prompts.message(
        {.text = text, .icon = Prompts::Icon::Information, .caption = Aplicacion::Aplicacion});
    return false;
}

std::optional<QByteArray> Grabacion61::Comando(const QByteArray &command, qsizetype replyLength,
                                               Time timeout) {
    Purgapuerto();
    if (!sendCommand(command))
        return {};
    return replyLength == 0 ? QByteArray() : ComReceiver(replyLength, timeout);
}

bool Grabacion61::accepts(const QByteArray &command, Time timeout) {
    return Comando(command, 1, timeout) == bytesOf({boardReply::done});
}

bool Grabacion61::sendCommands(QList<QByteArray> commands, qsizetype shown) {
    constexpr int commandBits = 0xF0;
    constexpr qsizetype longest = 15;
    Time pause{};
    for (QByteArray &command : commands) {
        if (command.isEmpty() || command.size() > longest)
            return false;
        int code = byteAt(command, 0) & commandBits;
        if (code == boardCommand::passOld && peer.Newprog) {
            pause = 2ms;
            code = boardCommand::passNew;
        }
        command[0] = char(code | command.size());
    }
    if (pause > 0ms) // the time in which the last reply came counts
        Retardo(pause - std::max(silentFor(), Time()));
    if (!transmit(commands.join()))
        return false;
    for (const QByteArray &command : std::as_const(commands))
        logTraffic(u'>', countedBytes(command, shown));
    return true;
}

bool Grabacion61::send(const QByteArray &bytes, const QString &shownAs) {
    if (!transmit(bytes))
        return false;
    logTraffic(u'>', shownAs);
    return true;
}

bool Grabacion61::canSend() const {
    const bool bridgeEnds =
        silentFor() > boardCommand::bridgeSilence - boardCommand::bridgeTolerance;
    return context.port.isOpen() && !(peer.bridgedBaud > 0 && bridgeEnds);
}

bool Grabacion61::transmit(const QByteArray &bytes) {
    if (!canSend() || !context.port.send(bytes).isEmpty())
        return false;
    m_sentAt = std::max(m_sentAt, timer->now()) + lineTime(bytes.size());
    if (peer.echoes)
        m_echo += bytes;
    return true;
}

std::optional<QByteArray> Grabacion61::ComReceiver(qsizetype count, Time timeout, qsizetype shown) {
    const Time end = deadline(count, timeout);
    for (;; timer->pass()) {
        // The time is taken first: a computer that was busy elsewhere still looks once more.
        const bool overdue = timer->now() >= end;
        if (const std::optional<QByteArray> reply = takeReply(count, shown))
            return reply;
        if (overdue || m_garbled || !context.port.isOpen())
            return {};
    }
}

std::optional<QByteArray> Grabacion61::takeReply(qsizetype count, qsizetype shown) {
    collect();
    if (m_garbled || m_received.size() < count)
        return {};
    const QByteArray reply = m_received.first(count);
    m_received.remove(0, count);
    logTraffic(u'<', countedBytes(reply, shown));
    return reply;
}

Grabacion61::Time Grabacion61::deadline(qsizetype count, Time timeout) const {
    return std::max(m_sentAt, timer->now()) + lineTime(count) + allowed(timeout);
}

QByteArray Grabacion61::awaitSilence(Time silence) {
    const Time end = deadline(0, silence) + 1s; // some devices never fall silent
    Time quietAt = deadline(0, silence);
    QByteArray input;
    for (;; timer->pass()) {
        const Time now = timer->now();
        collect();
        if (!m_received.isEmpty())
            quietAt = deadline(0, silence);
        input += std::exchange(m_received, {});
        if (now >= std::min(quietAt, end) || !context.port.isOpen())
            return input;
    }
}

bool Grabacion61::hasInput() {
    collect();
    return !m_received.isEmpty();
}

void Grabacion61::Purgapuerto() {
    Retardo({});
    context.port.purge();
    m_received.clear();
    m_echo.clear();
    m_garbled = false;
}

void Grabacion61::Retardo(Time time) {
    const Time end = std::max(m_sentAt, timer->now()) + time;
    while (timer->now() < end)
        timer->pass();
}

Grabacion61::Time Grabacion61::lineTime(qsizetype bytes) const {
    constexpr int bitsOfByte = 11;
    const int baud = peer.bridgedBaud > 0 ? std::min(m_baud, peer.bridgedBaud) : m_baud;
    return Time(1s) * bytes * bitsOfByte / baud;
}

void Grabacion61::collect() {
    QByteArray bytes = context.port.takeAll();
    const qsizetype echoed = std::min(bytes.size(), m_echo.size());
    m_garbled = m_garbled || !m_echo.startsWith(bytes.first(echoed));
    m_echo.remove(0, echoed);
    m_received += bytes.remove(0, echoed);
}

Grabacion61::Time Grabacion61::allowed(Time timeout) const {
    constexpr int wirelessFactor = 3;
    const Sistema61 &sistema = context.sistema;
    if (isOnUsb())
        timeout += std::chrono::milliseconds(wholeNumber(sistema[cell::usbDelay]));
    return sistema[cell::wirelessProgramming] == u"1" ? timeout * wirelessFactor : timeout;
}

void Grabacion61::logTraffic(QChar direction, const QString &text) {
    if (context.sistema[monitorMode ? cell::showMonitorLink : cell::showLink] == u"1")
        log(direction + u" "_s + text);
}
