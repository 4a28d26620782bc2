#pragma once

#include <QByteArray>
#include <QString>

#include <initializer_list>

/// The low eight bits of each value.
QByteArray bytesOf(std::initializer_list<int> values);
/// High byte first.
QByteArray wordBytes(int word);

inline int byteAt(const QByteArray &bytes, qsizetype index) {
    return quint8(bytes[index]);
}
inline int wordAt(const QByteArray &bytes, qsizetype index) {
    return byteAt(bytes, index) << 8 | byteAt(bytes, index + 1);
}

/// "43 00 06"
QString listedBytes(const QByteArray &bytes);
/// The first `shown` bytes, and how many follow: "5F (14 bytes)".
QString countedBytes(const QByteArray &bytes, qsizetype shown);

/// CRC-16 with the polynomial 1021, from FFFF, not reflected.
int crc16(const QByteArray &bytes);
