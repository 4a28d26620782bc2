#include "platform/busy.h"

#include <QCoreApplication>

#include <utility>

namespace {
constexpr int repaintInterval = 30;
}

// A receiver of the signals may begin or end a command, ask for progress, or delete the object.

Busy::Scope::Scope(Scope &&other) noexcept : m_busy(std::exchange(other.m_busy, nullptr)) {}

Busy::Scope::~Scope() {
    if (m_busy)
        m_busy->hold(false);
}

Busy::Scope Busy::begin() {
    if (m_held)
        return Scope(nullptr);
    Scope scope(this);
    m_sinceRepaint.start();
    hold(true);
    return scope;
}

void Busy::hold(bool held) {
    m_held = held;
    const QPointer<Busy> alive(this);
    emit changed(held);
    while (alive && m_held != held) {
        held = m_held;
        emit changed(held);
    }
}

void Busy::progress(int done, int total) {
    if (!m_held || !m_sinceRepaint.isValid() || m_sinceRepaint.elapsed() < repaintInterval)
        return;
    const QPointer<Busy> alive(this);
    m_sinceRepaint.invalidate();
    emit progressed(done, total);
    QCoreApplication::processEvents(QEventLoop::ExcludeUserInputEvents);
    if (alive)
        m_sinceRepaint.start();
}
