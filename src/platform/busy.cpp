#include "platform/busy.h"

#include <QCoreApplication>

#include <utility>

namespace {
constexpr int repaintInterval = 30;
}

Busy::Scope::Scope(Scope &&other) noexcept : m_busy(std::exchange(other.m_busy, nullptr)) {}

Busy::Scope::~Scope() {
    if (!m_busy)
        return;
    m_busy->m_held = false;
    emit m_busy->changed(false);
}

Busy::Scope Busy::begin() {
    if (m_held)
        return Scope(nullptr);
    m_held = true;
    m_sinceRepaint.start();
    emit changed(true);
    return Scope(this);
}

void Busy::progress(int done, int total) {
    if (!m_held || m_sinceRepaint.elapsed() < repaintInterval)
        return;
    emit progressed(done, total);
    QCoreApplication::processEvents(QEventLoop::ExcludeUserInputEvents);
    m_sinceRepaint.restart();
}
