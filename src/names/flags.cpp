#include "names/flags.h"

#include <algorithm>

namespace {

QStringList flagsAt(const Sistema61 &sistema, int byte) {
    QStringList flags;
    for (int bit = 0; bit < flagsInByte; ++bit)
        flags += sistema[flagCell(byte, bit)];
    return flags;
}

} // namespace

QStringList Listabanderas(const Sistema61 &sistema) {
    QStringList flags;
    for (int byte = 0, count = int(flagBytes(sistema).size()); byte < count; ++byte)
        flags += flagsAt(sistema, byte);
    flags.removeAll(QString());
    return flags;
}

QStringList flagBytes(const Sistema61 &sistema) {
    QStringList bytes;
    for (int i = 0; i < flagByteCount && !sistema[flagByteCell(i)].isEmpty(); ++i)
        bytes += sistema[flagByteCell(i)];
    return bytes;
}

bool closeFlagGaps(Sistema61 &sistema) {
    using Group = std::pair<QString, QStringList>;
    QList<Group> groups;
    for (int byte = 0; byte < flagByteCount; ++byte)
        groups.append({sistema[flagByteCell(byte)], flagsAt(sistema, byte)});
    const auto hasVariable = [](const Group &group) { return !group.first.isEmpty(); };
    if (std::ranges::is_partitioned(groups, hasVariable))
        return false;
    std::ranges::stable_partition(groups, hasVariable);
    for (int byte = 0; byte < flagByteCount; ++byte) {
        sistema.set(flagByteCell(byte), groups[byte].first);
        for (int bit = 0; bit < flagsInByte; ++bit)
            sistema.set(flagCell(byte, bit), groups[byte].second[bit]);
    }
    return true;
}

QStringList flagsOf(const Sistema61 &sistema, const QString &byte) {
    const int index = int(flagBytes(sistema).indexOf(byte));
    return index < 0 ? QStringList() : flagsAt(sistema, index);
}

QList<QStringList> flagsWithOneBit(const Sistema61 &sistema) {
    QList<QStringList> pairs;
    const QStringList bytes = flagBytes(sistema);
    for (int second = 1; second < bytes.size(); ++second) {
        const int first = int(bytes.indexOf(bytes[second]));
        for (int bit = 0; first < second && bit < flagsInByte; ++bit) {
            const QString &flag = sistema[flagCell(first, bit)],
                          &other = sistema[flagCell(second, bit)];
            if (!flag.isEmpty() && !other.isEmpty() && flag != other) {
                pairs += {flag, other, bytes[second]};
                break;
            }
        }
    }
    return pairs;
}

bool addFlagByte(Sistema61 &sistema, const QString &byte) {
    const QStringList bytes = flagBytes(sistema);
    if (bytes.contains(byte))
        return true;
    if (bytes.size() == flagByteCount)
        return false;
    sistema.set(flagByteCell(int(bytes.size())), byte);
    return true;
}

bool storeFlags(Sistema61 &sistema, const QString &byte, const QStringList &flags) {
    if (byte.isEmpty() || !addFlagByte(sistema, byte))
        return false;
    const int index = int(flagBytes(sistema).indexOf(byte));
    for (int bit = 0; bit < flagsInByte; ++bit)
        sistema.set(flagCell(index, bit), flags.value(bit));
    return true;
}
