#pragma once

#include <QList>
#include <QString>

#include <optional>

/// The places that the user has jumped away from, the oldest dropped first.
class WindowHistory {
public:
    static constexpr qsizetype depth = 8;
    struct Origin {
        QString key;
        int segment = 0;
        bool operator==(const Origin &) const = default;
    };

    /// A place without a key is none, and the latest one is not taken twice.
    void push(const Origin &origin);
    std::optional<Origin> pop();
    bool empty() const { return m_origins.isEmpty(); }

private:
    QList<Origin> m_origins; ///< latest last
};
