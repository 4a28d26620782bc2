#pragma once

#include "chip/parts/cable.h"

namespace gp32 {

/// What goes wrong on a cable. Bytes are counted from now, both ways together; 1 is the next.
class LineFaults {
public:
    explicit LineFaults(Cable &cable);
    Q_DISABLE_COPY_MOVE(LineFaults)

    void lose(int byte) { m_lost = m_count + byte; }
    void flip(int byte) { m_flipped = m_count + byte; }
    void silenceAfter(int bytes) { m_last = m_count + bytes; }
    void cutRepliesShort() { m_short = true; } ///< each lacks its last byte
    void mend();

    int count() const { return m_count; } ///< of all bytes so far

private:
    QByteArray damaged(const QByteArray &bytes);

    static constexpr int none = std::numeric_limits<int>::max();
    int m_count = 0, m_lost = none, m_flipped = none, m_last = none;
    bool m_short = false;
    QByteArray m_heldBack; ///< until it is known not to be the last one
};

} // namespace gp32
