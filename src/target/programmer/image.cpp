#include "target/programmer/image.h"

#include "target/programmer/bytes.h"

#include <QStringList>

#include <numeric>

namespace {

enum class Record { Damaged, Other, Closing };

/// The bytes behind "S1": count, address, data and check sum. Empty when they do not agree.
QByteArray checkedBytes(const QString &digits) {
    const QByteArray text = digits.toLatin1().toUpper();
    const QByteArray bytes = QByteArray::fromHex(text);
    const bool sound = !bytes.isEmpty() && bytes.toHex().toUpper() == text
                       && byteAt(bytes, 0) == bytes.size() - 1
                       && quint8(std::accumulate(bytes.begin(), bytes.end(), 0)) == 0xFF;
    return sound ? bytes : QByteArray();
}

bool putData(Image &image, const QByteArray &record, qsizetype addressLength) {
    const qsizetype data = 1 + addressLength, checkSum = record.size() - 1;
    if (data > checkSum)
        return false;
    qint64 address = 0;
    for (qsizetype i = 1; i < data; ++i)
        address = address << 8 | byteAt(record, i);
    for (qsizetype i = data; i < checkSum; ++i, ++address)
        if (address > Image::lastAddress || !image.put(int(address), record[i]))
            return false;
    return true;
}

Record readRecord(Image &image, const QString &line) {
    const QByteArray bytes = checkedBytes(line.mid(2));
    if (!line.startsWith(u'S') || bytes.isEmpty())
        return Record::Damaged;
    const int type = line[1].digitValue();
    if (type >= 1 && type <= 3)
        return putData(image, bytes, type + 1) ? Record::Other : Record::Damaged;
    constexpr int firstClosing = 7;
    return type < 0 ? Record::Damaged : type >= firstClosing ? Record::Closing : Record::Other;
}

} // namespace

bool Image::put(int address, char value) {
    return address >= 0 && address <= lastAddress
           && m_bytes.try_emplace(address, value).first->second == value;
}

void Image::add(const Image &other, int first, int last) {
    if (first <= last)
        m_bytes.insert(other.m_bytes.lower_bound(first), other.m_bytes.upper_bound(last));
}

std::optional<int> Image::firstFilled(int first, int last) const {
    const auto byte = m_bytes.lower_bound(first);
    return byte != m_bytes.end() && byte->first <= last ? std::optional(byte->first) : std::nullopt;
}

QList<int> Image::pages(int first, int last) const {
    QList<int> pages;
    while (const std::optional<int> address = firstFilled(first, last)) {
        pages += pageOf(*address);
        first = pages.last() + pageLength;
    }
    return pages;
}

QByteArray Image::bytes(int first, int last) const {
    QByteArray bytes(last - first + 1, blank);
    for (auto byte = m_bytes.lower_bound(first); byte != m_bytes.upper_bound(last); ++byte)
        bytes[byte->first - first] = byte->second;
    return bytes;
}

Image Image::from(int first) const {
    Image rest;
    rest.add(*this, first, lastAddress);
    return rest;
}

int Image::fingerprint(int statePage) const {
    QByteArray all;
    for (const int first : pages(0, statePage - 1))
        all += wordBytes(first) + page(first);
    return std::min(crc16(all), noFingerprint - 1);
}

ReadRecords readRecords(const QString &text) {
    ReadRecords result;
    Record last = Record::Other;
    int number = 0;
    for (const QString &line : text.split(u'\n')) {
        ++number;
        if (line.trimmed().isEmpty())
            continue;
        last = readRecord(result.image, line.trimmed());
        if (last == Record::Damaged)
            break;
    }
    return last == Record::Closing ? result : ReadRecords{.image = {}, .damagedLine = number};
}
