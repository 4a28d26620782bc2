#pragma once

#include <QElapsedTimer>
#include <QObject>
#include <QPointer>

/// One long command at a time: a build, a burn, a load. While a scope is held, a second
/// such command, a request to close and the timers wait or are refused.
class Busy : public QObject {
    Q_OBJECT
public:
    /// What a command tells the user when it cannot begin.
    inline static const QString refusal = QStringLiteral("Espere a que termine la orden en curso");

    /// Held until it goes away; false when another command holds it already.
    class [[nodiscard]] Scope {
    public:
        Scope(Scope &&other) noexcept;
        Scope &operator=(Scope &&) = delete;
        ~Scope();
        explicit operator bool() const { return m_busy; }

    private:
        friend class Busy;
        explicit Scope(Busy *busy) : m_busy(busy) {}
        QPointer<Busy> m_busy;
    };

    Scope begin();
    bool held() const { return m_held; }

    /// Tells how far the work is and lets the windows repaint, at most every 30 ms, with the user's
    /// input kept back.
    void progress(int done, int total);
    /// Tells what the command does now.
    void announce(const QString &step) { emit announced(step); }

signals:
    void changed(bool held); ///< the last one tells what holds, whatever the receivers do
    void progressed(int done, int total);
    void announced(const QString &step);

private:
    void hold(bool held);

    bool m_held = false;
    QElapsedTimer m_sinceRepaint; ///< not valid while the windows repaint
};
