#include "target/trace/terminal_frames.h"

#include "platform/codepage.h"
#include "platform/numbers.h"
#include "platform/text.h"

#include <QDateTime>

#include <functional>
#include <numeric>
#include <optional>

namespace {

int packedDecimal(int value) {
    return value / 10 % 10 << 4 | value % 10;
}

/// The byte that the first letter of an escape stands for.
std::optional<int> escapedValue(QChar letter, const QByteArray &sent, const QDateTime &now) {
    switch (letter.unicode()) {
    case u'S':
        return -std::accumulate(sent.begin(), sent.end(), 0);
    case u'X':
        return std::accumulate(sent.begin(), sent.end(), 0, std::bit_xor());
    case u'Y':
        return packedDecimal(now.date().year());
    case u'M':
        return packedDecimal(now.date().month());
    case u'I':
        return packedDecimal(now.date().day());
    case u'R':
        return packedDecimal(now.time().hour());
    case u'N':
        return packedDecimal(now.time().minute());
    case u'G':
        return packedDecimal(now.time().second());
    default:
        return {};
    }
}

QByteArray escapedBytes(QStringView pair, const QByteArray &sent, const QDateTime &now) {
    const std::optional<int> value = escapedValue(pair[0], sent, now);
    if (value && pair[1] == u'A')
        return hexadecimal(*value, 2).toLatin1();
    if (value && pair[1] == u'H')
        return {1, char(*value)};
    return {1, char(pair[0].isSpace() ? 0 : hexadecimalNumber(pair))};
}

QString shownByte(quint8 byte, ReceiveView view) {
    constexpr int firstPrinted = 32, lastPrinted = 127, bits = 8;
    const bool prints = byte >= firstPrinted && byte <= lastPrinted;
    if (view == ReceiveView::Binary)
        return u'{' + QString::number(byte, 2).rightJustified(bits, u'0') + u'}';
    if (view == ReceiveView::Hexadecimal || (view == ReceiveView::Mixed && !prints))
        return u'{' + hexadecimal(byte, 2) + u'}';
    if (prints)
        return characterOf(char(byte));
    return byte == '\r' ? lineEnd : QString();
}

} // namespace

QByteArray Tramaserial(const QString &frame, const QDateTime &now) {
    constexpr int pairLength = 2;
    QByteArray bytes;
    for (qsizetype i = 0; i < frame.size(); ++i) {
        if (frame[i] != u'\\') {
            bytes += byteOf(frame[i]);
        } else if (i + pairLength < frame.size()) {
            bytes += escapedBytes(QStringView(frame).sliced(i + 1, pairLength), bytes, now);
            i += pairLength;
        }
    }
    return bytes;
}

QStringList receiveViewNames() {
    return {u"ASCII"_s, u"COMBINADO"_s, u"BINARIO"_s, u"HEXADECIMAL"_s};
}

ReceiveView receiveViewOf(const QString &name) {
    return ReceiveView(std::max<qsizetype>(0, receiveViewNames().indexOf(upper(name))));
}

QString receivedText(const QByteArray &bytes, ReceiveView view) {
    QString text;
    for (const char byte : bytes)
        text += shownByte(quint8(byte), view);
    return text;
}
