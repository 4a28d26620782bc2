#include "tree/window_history.h"

void WindowHistory::push(const Origin &origin) {
    if (origin.key.isEmpty() || m_origins.endsWith(origin))
        return;
    if (m_origins.size() == depth)
        m_origins.removeFirst();
    m_origins.append(origin);
}

std::optional<WindowHistory::Origin> WindowHistory::pop() {
    if (empty())
        return {};
    return m_origins.takeLast();
}
