#include "chip/parts/line_faults.h"

#ifdef Q_OS_LINUX

namespace gp32 {

LineFaults::LineFaults(Cable &cable) {
    cable.towardsChip = [this](const QByteArray &bytes) {
        m_heldBack.clear();
        return damaged(bytes);
    };
    cable.fromChip = [this](const QByteArray &bytes) {
        QByteArray reply = m_heldBack + damaged(bytes);
        m_heldBack = reply.right(m_short);
        reply.chop(m_heldBack.size());
        return reply;
    };
}

void LineFaults::mend() {
    m_lost = m_flipped = m_last = none;
    m_short = false;
}

QByteArray LineFaults::damaged(const QByteArray &bytes) {
    QByteArray passed;
    for (const char byte : bytes)
        if (++m_count != m_lost && m_count <= m_last)
            passed += m_count == m_flipped ? char(byte ^ 1 << m_count % 8) : byte;
    return passed;
}

} // namespace gp32

#endif
