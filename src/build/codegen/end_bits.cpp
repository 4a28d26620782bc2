#include "build/codegen/end_bits.h"

#include "platform/numbers.h"
#include "platform/text.h"

#include <algorithm>
#include <functional>

namespace {

constexpr int mostGroups = 7; ///< in a byte: the service never switches off its bit 6

bool haveCommonTransfer(const QList<int> &one, const QList<int> &other) {
    return std::ranges::any_of(one, [&](int transfer) { return other.contains(transfer); });
}

} // namespace

EndBits::EndBits(QList<QList<int>> groups) {
    // The others find their byte by the largest ones.
    std::ranges::stable_sort(groups, std::greater(), &QList<int>::size);
    for (const QList<int> &group : std::as_const(groups)) {
        const int byte = byteFor(group, groups);
        if (m_free[byte] == 0 || std::ranges::any_of(group, [&](int transfer) {
                return m_places.value(transfer, {byte}).byte != byte;
            }))
            continue;
        const int place = mostGroups - m_free[byte]--, bit = place < staying ? place : place + 1;
        m_groups.insert(group, u"%1,I2CUNADE%2_"_s.arg(bit).arg(byte));
        for (const int transfer : group)
            m_places[transfer] = {byte, m_places.value(transfer).mask | 1 << bit};
    }
}

int EndBits::byteFor(const QList<int> &group, const QList<QList<int>> &groups) {
    for (const int transfer : group)
        if (const auto place = m_places.constFind(transfer); place != m_places.cend())
            return place->byte;
    const auto needed = std::ranges::count_if(
        groups, [&](const QList<int> &other) { return haveCommonTransfer(group, other); });
    if (m_free.isEmpty() || m_free.last() < needed)
        m_free += mostGroups;
    return groupByteCount() - 1;
}

QString EndBits::of(const QList<int> &transfers, bool stays) {
    return transfers.size() == 1 ? own(transfers.first(), stays) : m_groups.value(transfers);
}

QHash<int, QString> EndBits::all() {
    for (const auto &[transfer, place] : m_places.asKeyValueRange())
        own(transfer, false) += u'+' + decimal(place.byte << 8 | place.mask);
    return m_own;
}

int EndBits::ownByteCount() const {
    return std::max((m_count + staying - 1) / staying, m_stayingCount);
}

QString &EndBits::own(int transfer, bool stays) {
    constexpr int first = 10; // all names have the same length
    QString &bit = m_own[transfer];
    if (bit.isEmpty()) {
        const int place = stays ? m_stayingCount++ : m_count++;
        bit = u"%1,FIN%2_"_s.arg(stays ? staying : place % staying)
                  .arg(first + (stays ? place : place / staying));
    }
    return bit;
}
