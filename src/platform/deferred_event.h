#pragma once

#include <QTimer>

#include <chrono>
#include <functional>

class Busy;

/// One thing to be done a moment later, when the menu or the start-up that asks for it is over.
class DeferredEvent {
public:
    explicit DeferredEvent(const Busy &busy);

    /// Takes the place of the event that is pending. It waits for the end of a long command.
    void Lanzaeventos(std::chrono::milliseconds delay, std::function<void()> action);

private:
    void fire();

    const Busy &m_busy;
    QTimer Timerevent;
    std::function<void()> m_action;
};
