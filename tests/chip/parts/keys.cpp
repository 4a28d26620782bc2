#include "chip/parts/keys.h"

#include "platform/text.h"

namespace gp32 {

Keys::Keys(std::vector<Pin *> rows, std::vector<Pin *> columns)
    : Part(rows.front()->circuit()), m_rows(std::move(rows)), m_columns(std::move(columns)) {
    for (Pin *row : m_rows)
        watch(*row);
}

void Keys::move(int key, bool down) {
    m_down.set(std::size_t(key), down);
    m_bouncing.set(std::size_t(key));
    m_bounces = 5;
    wake();
}

void Keys::wake() {
    if (--m_bounces > 0)
        wakeIn(1300us);
    else
        m_bouncing.reset();
    connect();
}

void Keys::connect() {
    const std::bitset<32> closed = m_bounces % 2 != 0 ? m_down ^ m_bouncing : m_down;
    for (std::size_t column = 0; column < m_columns.size(); ++column) {
        Drive joined = Drive::Open;
        for (std::size_t row = 0; row < m_rows.size(); ++row) {
            const Pin &pin = *m_rows[row];
            const Drive level = driveOf(pin.level() != invertedRows);
            if (!closed[row * std::size_t(keysInRow()) + column] || pin.drive() < Drive::High
                || level != diodes.value_or(level))
                continue;
            if (joined != Drive::Open && joined != level)
                report(u"two keys join a high row and a low one"_s, Fault::Contention);
            joined = level;
        }
        drive(*m_columns[column], joined);
    }
}

} // namespace gp32
