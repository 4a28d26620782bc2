#pragma once

#include <QHash>
#include <QList>
#include <QMap>
#include <QString>

/// Gives bits to I2C transfers: one of its own to each, and one to each group of which somebody
/// waits for any end. The transfers are known by their rows.
class EndBits {
public:
    static constexpr int staying = 6; ///< of a byte: it stays until it is switched off

    explicit EndBits(QList<QList<int>> groups);

    /// The bit that tells the ends of these, in the order of their rows, and of no others. Empty:
    /// there is none.
    QString of(const QList<int> &transfers, bool stays);
    /// What the code of each one gets to know: its bit, and those of its groups. It ends the
    /// giving.
    QHash<int, QString> all();

    int ownByteCount() const;
    int groupByteCount() const { return int(m_free.size()); }

private:
    struct Place {
        int byte = 0, mask = 0;
    };

    /// The byte of the groups that have a transfer in common with that one, or a new one.
    int byteFor(const QList<int> &group, const QList<QList<int>> &groups);
    QString &own(int transfer, bool stays);

    int m_count = 0, m_stayingCount = 0;
    QHash<int, QString> m_own;
    QHash<QList<int>, QString> m_groups;
    QMap<int, Place> m_places; ///< of the groups, by their transfers: own() gives in that order
    QList<int> m_free;         ///< places in each byte of groups
};
