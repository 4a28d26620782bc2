#include "platform/deferred_event.h"

#include "platform/busy.h"

#include <utility>

DeferredEvent::DeferredEvent(const Busy &busy) : m_busy(busy) {
    Timerevent.callOnTimeout([this] { fire(); });
}

void DeferredEvent::Lanzaeventos(std::chrono::milliseconds delay, std::function<void()> action) {
    if (delay.count() <= 0 || !action)
        return;
    m_action = std::move(action);
    Timerevent.start(delay);
}

void DeferredEvent::fire() {
    if (m_busy.held())
        return;
    Timerevent.stop();
    std::exchange(m_action, {})(); // it may ask for the next one
}
