#include "target/programmer/bytes.h"

#include "platform/text.h"

QByteArray bytesOf(std::initializer_list<int> values) {
    QByteArray bytes;
    for (const int value : values)
        bytes += char(value);
    return bytes;
}

QByteArray wordBytes(int word) {
    return bytesOf({word >> 8, word});
}

QString listedBytes(const QByteArray &bytes) {
    return QString::fromLatin1(bytes.toHex(' ').toUpper());
}

QString countedBytes(const QByteArray &bytes, qsizetype shown) {
    if (bytes.size() <= shown)
        return listedBytes(bytes);
    return trim(listedBytes(bytes.first(shown)) + u" (%1 bytes)"_s.arg(bytes.size() - shown));
}

int crc16(const QByteArray &bytes) {
    constexpr int polynomial = 0x1021, highestBit = 0x8000, allBits = 0xFFFF;
    int sum = allBits;
    for (const char byte : bytes) {
        sum ^= quint8(byte) << 8;
        for (int bit = 0; bit < 8; ++bit)
            sum = (sum << 1 ^ (sum & highestBit ? polynomial : 0)) & allBits;
    }
    return sum;
}
